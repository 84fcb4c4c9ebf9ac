import LinearProgress from '@mui/material/LinearProgress';
import { type ReactNode, useEffect, useState } from 'react';
import { failureText, StaleAnswer } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { showSnackBar } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import { CardGrid } from '../../ui/lists/CardGrid.tsx';
import css from './AccountsPage.module.css';
import { useRefresh } from './useRefresh.ts';

interface FigureListProps<Row> {
  /** As `useAnswer` tells it. */
  answer: { data: unknown; error: unknown; isFetching: boolean; refetch: () => unknown };
  rows: readonly Row[];
  /** Scrolls with the cards. */
  header?: ReactNode;
  children: (row: Row) => ReactNode;
}

/** Cards of one level of the analysis, with all that can happen while the server is asked. */
export function FigureList<Row>({ answer: { data, error, isFetching, refetch }, rows, header, children }: FigureListProps<Row>) {
  const refresh = useRefresh();
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);
  const failure = !!data && !isFetching && error;
  useEffect(() => {
    // The old figures stay, and must not pass for new ones.
    if (failure && !(failure instanceof StaleAnswer)) showSnackBar(failureText(failure), { danger: true });
  }, [failure]);
  if (!data) return error ? <ErrorBox text={failureText(error)} onRetry={refetch} /> : <LinearProgress aria-label={byKey('loading')} />;
  return (
    <div className={css.list}>
      {isFetching && <LinearProgress className={css.renewing} aria-label={byKey('loading')} />}
      <PullToRefresh ref={setScroller} onRefresh={refresh}>
        {rows.length > 0 && header}
        <CardGrid count={rows.length} columns={1} scroller={scroller}>
          {(index) => rows[index] && <div className={css.card}>{children(rows[index])}</div>}
        </CardGrid>
        {!rows.length && <ErrorBox warning text={byKey('no_data')} onRetry={refresh} />}
      </PullToRefresh>
    </div>
  );
}
