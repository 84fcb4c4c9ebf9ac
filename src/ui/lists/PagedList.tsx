import LinearProgress from '@mui/material/LinearProgress';
import { memo, type ReactNode, type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { failureText, StaleAnswer } from '../../server/failure.ts';
import type { Rows } from '../../server/rows.ts';
import { type Codebook, onCodebookChange } from '../../storage/erp/codebookEvents.ts';
import { byKey } from '../../text/texts.ts';
import { useAppearance } from '../appearance.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { classes } from '../classes.ts';
import { useColumns } from '../columns.ts';
import { showSnackBar } from '../dialogs/messages.tsx';
import { Drawable } from '../frames/Drawable.tsx';
import { ErrorBox } from '../frames/ErrorBox.tsx';
import { PullToRefresh } from '../frames/PullToRefresh.tsx';
import { useDisplayTime } from '../frames/useDisplayTime.ts';
import { CardGrid } from './CardGrid.tsx';
import type { ChosenFilters } from './filters.ts';
import css from './PagedList.module.css';
import { useRows } from './useRows.ts';

export interface PagedListController<Row> {
  /** Asks again for what the list shows, and answers it. */
  refetch: () => Promise<readonly Row[] | undefined>;
  /** The rows that are there already. */
  shown: () => readonly Row[];
}

/** `search` is what was searched for. */
type DrawRow<Row> = (row: Row, index: number, search: string) => ReactNode;

interface PagedListProps<Row> {
  rows: Rows<Row>;
  search?: string;
  /** When it changes on the server by the user's own doing, the list asks again. */
  codebook?: Codebook;
  children: DrawRow<Row>;
  /** Square tiles of equal size, in place of rows as high as what they hold. */
  tiles?: boolean;
  /** The filters that narrow the list beside the search. */
  filters?: ChosenFilters;
  ref?: Ref<PagedListController<Row>>;
}

/** A list of any length: its pages load as the user scrolls, and only rows in sight are drawn. */
export function PagedList<Row>(props: PagedListProps<Row>) {
  const { ref, width, columns } = useColumns<HTMLDivElement>();
  return (
    <div ref={ref} className={css.place}>
      {width > 0 && <Pages {...props} width={width} columns={columns} />}
    </div>
  );
}

interface PagesProps<Row> extends PagedListProps<Row> {
  width: number;
  columns: number;
}

function Pages<Row>({ rows: given, search = '', codebook, children, tiles, filters, width, columns, ref }: PagesProps<Row>) {
  const [isElsewhere, setElsewhere] = useState(false);
  const source = (isElsewhere && given.elsewhere?.rows) || given;
  const { elsewhere } = source;
  const oneColumn = useAppearance((state) => state.useListViewOnPickers);
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);
  const { list, rows, isOutdated, error, isRefetchError, refetch, ...query } = useRows(source, search, 16 * columns);

  useDisplayTime(String(given.key[0]), !!rows?.length);
  useImperativeHandle(ref, () => ({ refetch, shown: () => rows ?? [] }));
  const latestRefetch = useEffectEvent(() => void refetch());
  useEffect(() => (codebook ? onCodebookChange(codebook, () => latestRefetch()) : undefined), [codebook]);
  useEffect(() => {
    if (isRefetchError && !(error instanceof StaleAnswer)) showSnackBar(failureText(error), { danger: true });
  }, [isRefetchError, error]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list is read from its top.
  useEffect(() => void scroller?.scrollTo(0, 0), [list]);

  if (!rows?.length) {
    if (query.isFetching || (!rows && !error)) return <Progress />;
    const found = rows ? { text: byKey('no_data'), warning: true } : { text: failureText(error) };
    const { limits, widen } = narrowing(rows ? search : '', rows && filters);
    const widening = widen && <BigMaterialButton text={byKey('clear_filter')} onClick={widen} />;
    if (!elsewhere) {
      const back = isElsewhere && error && <BigMaterialButton text={byKey('search_on_device')} onClick={() => setElsewhere(false)} />;
      return <ErrorBox {...found} details={limits} onRetry={refetch} button={back || widening} />;
    }
    const openSettings = () => elsewhere.openSettings().then(() => refetch());
    return (
      <ErrorBox
        {...found}
        details={limits}
        subtitle={byKey('no_data_offline_click_for_online')}
        onRetry={() => setElsewhere(true)}
        button={
          <>
            {widening}
            <BigMaterialButton text={byKey('offline_codebooks_settings')} onClick={openSettings} />
          </>
        }
      />
    );
  }
  return (
    <>
      {query.isFetching && !query.isFetchingNextPage && <Progress />}
      <div inert={isOutdated} className={classes(css.rows, isOutdated && css.outdated)} data-testid={elsewhere && 'offline-data-widget'}>
        <PullToRefresh ref={setScroller} data-testid="picker-search-results-refresh" onRefresh={() => refetch('top')}>
          <CardGrid
            count={rows.length}
            columns={tiles ? Math.ceil(width / 300) : oneColumn ? 1 : columns}
            tiles={tiles}
            scroller={scroller}
            data-testid="picker-search-results"
          >
            {(index) => (
              <Drawable subject={rows[index]} instead={null}>
                <Drawn row={rows[index]} index={index} search={search} draw={children} />
              </Drawable>
            )}
          </CardGrid>
          {query.hasNextPage && (
            <NextPage
              key={`${list} ${rows.length} ${query.isFetchNextPageError}`}
              isListAsked={query.isFetching && !query.isFetchingNextPage}
              failure={query.isFetchNextPageError ? error : undefined}
              // Who taps the failure twice doesn't begin it anew, nor lose its answer.
              load={() => query.fetchNextPage({ cancelRefetch: false })}
            />
          )}
          {elsewhere && !query.hasNextPage && <p className={css.end}>{byKey('end_of_results')}</p>}
        </PullToRefresh>
      </div>
    </>
  );
}

/** Why nothing may have been found: what was searched for and which filters are on, and a way to take back those that can be. */
function narrowing(search: string, filters: ChosenFilters | undefined) {
  const on = filters?.rows.filter(({ isOn }) => isOn) ?? [];
  const removable = on.flatMap(({ clear }) => clear ?? []);
  return {
    limits: [
      ...(search ? [[byKey('search'), search] as const] : []),
      ...on.map(({ label, text }) => [label, text] as const),
      ...(filters?.limit ? [[filters.limit] as const] : []),
    ],
    widen: removable.length ? () => void removable.map((clear) => clear()) : undefined,
  };
}

const Progress = () => <LinearProgress className={css.progress} aria-label={byKey('loading')} />;

interface DrawnProps {
  row: unknown;
  index: number;
  search: string;
  draw: DrawRow<never>;
}

/** Scrolling draws the rows that come into sight, and leaves the others alone. */
const Drawn = memo(({ row, index, search, draw }: DrawnProps) => draw(row as never, index, search));

interface NextPageProps {
  /** What is there already is being asked for again: of that and the next page, one would end the other. */
  isListAsked: boolean;
  failure: unknown;
  load: () => unknown;
}

/** Below the last row: loads the next page when the user gets there. */
function NextPage({ isListAsked, failure, load }: NextPageProps) {
  const sign = useRef<HTMLDivElement>(null);
  const [timesReached, setTimesReached] = useState(0);
  const latestLoad = useEffectEvent(load);
  useEffect(() => {
    if (!sign.current) return;
    // The End key may bring it in sight for a moment only: rows that are drawn then are higher than expected, and push it down again.
    const notice = (changes: IntersectionObserverEntry[]) =>
      changes.some(({ isIntersecting }) => isIntersecting) && setTimesReached((times) => times + 1);
    const observer = new IntersectionObserver(notice, { threshold: 1 });
    observer.observe(sign.current);
    return () => observer.disconnect();
  }, []);
  useEffect(() => {
    if (timesReached && !isListAsked) latestLoad();
  }, [timesReached, isListAsked]);
  if (failure) return <ErrorBox text={failureText(failure)} onRetry={load} />;
  return (
    <div ref={sign} className={css.next}>
      <LinearProgress aria-label={byKey('loading')} />
    </div>
  );
}
