import { Children, type CSSProperties, type ReactNode } from 'react';
import { useColumns } from '../ui/columns.ts';
import css from './MenuGrid.module.css';

interface MenuGridProps {
  useWiderColumns?: boolean;
  children: ReactNode[];
}

/** Cards of different heights beside each other; each goes into the column that is the shortest so far. */
export function MenuGrid({ useWiderColumns, children }: MenuGridProps) {
  const { ref, columns } = useColumns<HTMLDivElement>({ useWiderColumns });
  return (
    <div ref={ref} className={css.grid} style={{ '--columns': columns } as CSSProperties}>
      {Children.map(children, (card) => (
        <div ref={takeRowsByHeight}>{card}</div>
      ))}
    </div>
  );
}

/** The grid's rows are one pixel high, so that the next card finds the first place that is free. */
function takeRowsByHeight(cell: HTMLDivElement) {
  const observer = new ResizeObserver(() => {
    cell.style.gridRowEnd = `span ${Math.ceil(cell.getBoundingClientRect().height)}`;
  });
  observer.observe(cell);
  return () => observer.disconnect();
}
