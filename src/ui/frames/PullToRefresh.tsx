import CircularProgress from '@mui/material/CircularProgress';
import { type ReactNode, type Ref, type TouchEvent, useRef, useState } from 'react';
import css from './PullToRefresh.module.css';

/** So far must the finger pull before letting go refreshes. */
const enough = 72;

interface PullToRefreshProps {
  onRefresh: () => Promise<unknown>;
  children: ReactNode;
  /** The element that scrolls. */
  ref?: Ref<HTMLDivElement>;
  'data-testid'?: string;
}

/** Scrolls its content; pulling it down from the top refreshes it. */
export function PullToRefresh({ onRefresh, children, ref, 'data-testid': testId }: PullToRefreshProps) {
  const [pulled, setPulled] = useState(0);
  const [refreshing, setRefreshing] = useState(false);
  const start = useRef<number>(undefined);

  const move = (event: TouchEvent) => {
    const { clientY } = event.touches[0] as Touch;
    if (refreshing || event.currentTarget.scrollTop > 0) start.current = undefined;
    else start.current ??= clientY;
    setPulled(start.current === undefined ? 0 : Math.min(Math.max(0, (clientY - start.current) / 2), enough * 1.25));
  };
  const release = async () => {
    start.current = undefined;
    setPulled(0);
    if (pulled < enough) return;
    setRefreshing(true);
    await onRefresh().finally(() => setRefreshing(false));
  };

  const shown = refreshing ? enough : pulled;
  return (
    <div ref={ref} className={css.scroller} data-testid={testId} onTouchMove={move} onTouchEnd={release} onTouchCancel={() => setPulled(0)}>
      {shown > 0 && (
        <span className={css.sign} style={{ transform: `translateY(${shown}px)`, opacity: shown / enough }}>
          <CircularProgress size={24} variant={refreshing ? 'indeterminate' : 'determinate'} value={Math.min(1, shown / enough) * 100} />
        </span>
      )}
      {children}
    </div>
  );
}
