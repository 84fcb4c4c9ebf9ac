import FilterIcon from '@mui/icons-material/FilterAltOutlined';
import SortIcon from '@mui/icons-material/SwapVert';
import IconButton from '@mui/material/IconButton';
import { type ReactNode, useState } from 'react';
import { byKey, type TextKey } from '../../text/texts.ts';
import { PageFrame } from '../frames/PageFrame.tsx';
import { HasWayBack, InSight, useWayBack } from '../frames/wayBack.tsx';
import { FilterPanel } from './FilterPanel.tsx';
import type { ChosenFilters } from './filters.ts';
import { SearchList, type SearchListProps } from './SearchList.tsx';
import css from './SearchPage.module.css';
import { SortPanel } from './SortPanel.tsx';
import type { ChosenOrder } from './sorting.ts';

interface SearchPageProps<Row> extends SearchListProps<Row> {
  title: string;
  subtitle?: string | null;
  /** Under the page's bar. */
  strip?: ReactNode;
  filters?: ChosenFilters;
  order?: ChosenOrder;
  /** Icon buttons in the page's bar, after those for order and filters. */
  actions?: ReactNode;
  /** The page's main buttons, below the list. */
  bottom?: ReactNode;
  'data-testid'?: string;
}

/**
 * The page on which people look for something in a long list: customers, articles, documents. It knows none of them; what it shows, and what a
 * tap on a row does, is the caller's. It fills its place, be that the screen or a pane beside something else.
 */
export function SearchPage<Row>({
  title,
  subtitle,
  strip,
  filters,
  order,
  actions,
  bottom,
  'data-testid': testId,
  ...list
}: SearchPageProps<Row>) {
  const [panel, setPanel] = useState<'filters' | 'order'>();
  const close = () => setPanel(undefined);
  const shown = {
    filters: filters && <FilterPanel filters={filters} close={close} />,
    order: order && <SortPanel order={order} />,
  };
  return (
    <PanelOver panel={panel && shown[panel]} close={close}>
      <PageFrame
        wide
        data-testid={testId}
        title={title}
        subtitle={subtitle}
        strip={strip}
        bottom={bottom}
        actions={
          <>
            {order && (
              <PanelButton label="sort" active={!!order.clear} onClick={() => setPanel('order')}>
                <SortIcon />
              </PanelButton>
            )}
            {filters && (
              <PanelButton label="filter" active={filters.isFiltered} onClick={() => setPanel('filters')}>
                <FilterIcon />
              </PanelButton>
            )}
            {actions}
          </>
        }
      >
        <SearchList {...list} filters={filters} memoryKey={[title, list.hint, subtitle].join(' ')} />
      </PageFrame>
    </PanelOver>
  );
}

interface PanelOverProps {
  /** The panel that covers the page now. The way back closes it first. */
  panel: ReactNode;
  close: () => void;
  children: ReactNode;
}

/** A page that its own filters can cover. */
export function PanelOver({ panel, close, children }: PanelOverProps) {
  const isCovered = !!panel;
  useWayBack(isCovered, close);
  return (
    <div className={css.place}>
      <div inert={isCovered} className={css.layer}>
        <InSight when={!isCovered}>{children}</InSight>
      </div>
      {panel && (
        <div className={css.layer}>
          <HasWayBack value>{panel}</HasWayBack>
        </div>
      )}
    </div>
  );
}

interface PanelButtonProps {
  label: TextKey;
  /** The list isn't as it would be by itself. */
  active: boolean;
  onClick: () => void;
  children: ReactNode;
}

export const PanelButton = ({ label, active, onClick, children }: PanelButtonProps) => (
  <IconButton
    color="inherit"
    className={active ? css.active : undefined}
    aria-label={byKey(label)}
    data-testid={`${label}_button`}
    onClick={onClick}
  >
    {children}
  </IconButton>
);
