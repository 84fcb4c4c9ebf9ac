/*
 * Shows the service categories of one location and, beside them, the services of the selected
 * category with their prices. Both panes are built from Entries, which loads the list of the whole
 * port, shows loading and failure, and leaves it to a filter from the pane to narrow the list.
 * Pressing a service closes the page with it as the answer, unless the page was opened for reading
 * only.
 */
import LinearProgress from '@mui/material/LinearProgress';
import type { ReactNode } from 'react';
import type { BerthLine } from '../../documents/drafts/berthDraft.ts';
import { failureText } from '../../server/failure.ts';
import type { Operation } from '../../server/operation.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { formatNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { MasterDetail } from '../../ui/frames/MasterDetail.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { VOPSetItemCategsQuery, VOPSetItemsQuery } from '../codebooks.generated.ts';
import { feeText } from '../fee.ts';
import css from './BerthPricesPage.module.css';

/**
 * A line may lack a service, but an answer of this page is a full one, so null and undefined are
 * taken out of the type.
 */
export type Service = NonNullable<BerthLine['service']>;

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** The services of a location, with their prices. Answers the one that was chosen, unless the page is opened only to be read. */
    berthPrices: PageProps<{ location: string; isReadOnly?: boolean }, Service>;
  }
}

/**
 * Can still be null, as the server's list allows empty entries. Entries removes them, which is why
 * the pages below work with the non-null form.
 */
type Category = NonNullable<VOPSetItemCategsQuery['vOPSetItemCategs']>[number];

/**
 * The location must be passed exactly as the server writes it, blanks included, since both filters
 * compare with ===. Until a category is selected its acClassif is undefined here, so a service
 * whose acClassif is a text or null does not pass the second filter. For reading only, the
 * services get no click handler at all.
 */
export default function BerthPricesPage({ location, isReadOnly, close }: PageTable['berthPrices']) {
  return (
    <MasterDetail<NonNullable<Category>>
      memoryCacheKey="qoj-article-picker-master-detail-page"
      master={(select, selected) => (
        <Entries
          title={byKey('classification_selection')}
          operation={VOPSetItemCategsQuery}
          items={({ vOPSetItemCategs }) => vOPSetItemCategs}
          narrow={({ acdept }) => acdept === location}
          className={css.categories}
        >
          {(categories) =>
            categories.map((category) => (
              <ListItem
                key={category.acClassif}
                data-testid={`berth-category-${category.acClassif}`}
                selected={category.acClassif === selected?.acClassif}
                onClick={() => select(category)}
                header={<ListItemHeaderText text={category.acClassif} big />}
              />
            ))
          }
        </Entries>
      )}
      detail={(category) => (
        <Entries
          title={byKey('picking_article')}
          operation={VOPSetItemsQuery}
          items={({ vOPSetItems }) => vOPSetItems}
          narrow={({ acdept, acClassif }) => acdept === location && acClassif === category?.acClassif}
          className={css.services}
        >
          {(services) =>
            services.map((service) => (
              <ListItem
                key={service.acIdent}
                data-testid={`berth-service-${service.acIdent?.trim()}`}
                onClick={isReadOnly ? undefined : () => close(service)}
                header={<ListItemHeaderText text={service.acName?.trim()} />}
                body={<Prices service={service} />}
              />
            ))
          }
        </Entries>
      )}
    />
  );
}

/**
 * A service without a price shows 0, and the fee appears only if feeText finds one.
 */
function Prices({ service }: { service: Service }) {
  const fee = feeText(service);
  return (
    <div className={css.prices}>
      <ListItemBodyText text={service.acIdent} label={byKey('code')} />
      {fee && <ListItemBodyText text={fee.value} label={fee.label} />}
      <ListItemBodyText text={formatNumber(service.anRtprice ?? 0)} label="EUR" textAlign="end" bold />
    </div>
  );
}

/**
 * Answer is the whole result of the query, Item one entry of the list inside it.
 */
interface EntriesProps<Answer, Item> {
  title: string;
  /**
   * Only queries without variables fit, because Entries sends an empty object.
   */
  operation: Operation<Answer, Record<string, never>>;
  /**
   * Picks the list out of the answer. It may be null or contain nulls, so callers need not clean
   * it up.
   */
  items: (answer: Answer) => readonly (Item | null)[] | null;
  /** Whether this page shows the entry: the server answers those of the whole port. */
  narrow: (item: Item) => boolean;
  className?: string;
  /**
   * Gets all narrowed entries at once, not one by one, so the caller maps them and sets the keys
   * itself.
   */
  children: (items: Item[]) => ReactNode;
}

/**
 * Shows one of three states. While there are entries they stay on the screen, even during a
 * refresh or beside an error. Without any, a progress bar shows as long as the query runs, and
 * after that a box with a retry: the failure if there was one, otherwise a mere warning that there
 * is no data.
 */
function Entries<Answer, Item>({ title, operation, items, narrow, className, children }: EntriesProps<Answer, Item>) {
  const { data, error, isFetching, refetch } = useAnswer(operation, {});
  // Counted before narrowing, so the box for no data speaks of the whole port. If 40 services
  // arrive and none belongs to the selected category, the pane is simply empty, without the box.
  const all = withoutNulls(data && items(data));
  return (
    <PageFrame title={title}>
      {all.length > 0 && (
        <PullToRefresh onRefresh={refetch}>
          <div className={className}>{children(all.filter(narrow))}</div>
        </PullToRefresh>
      )}
      {!all.length && isFetching && <LinearProgress aria-label={byKey('loading')} />}
      {!all.length && !isFetching && <ErrorBox text={error ? failureText(error) : byKey('no_data')} warning={!error} onRetry={refetch} />}
    </PageFrame>
  );
}
