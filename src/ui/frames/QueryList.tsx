import LinearProgress from '@mui/material/LinearProgress';
import { Fragment, type Key, type ReactNode } from 'react';
import { failureText } from '../../server/failure.ts';
import type { Operation } from '../../server/operation.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { byKey } from '../../text/texts.ts';
import { showSnackBar } from '../dialogs/messages.tsx';
import { ErrorBox } from './ErrorBox.tsx';
import { PullToRefresh } from './PullToRefresh.tsx';

interface QueryListProps<Result, Variables, Item> {
  operation: Operation<Result, Variables>;
  variables: Variables;
  /** Finds the rows in the answer. */
  items: (answer: Result) => readonly Item[] | null | undefined;
  keyOf: (item: Item) => Key;
  children: (item: Item, refetch: () => Promise<unknown>) => ReactNode;
  /** It is a part of a longer page, and has no scrolling of its own. */
  scrollsWithPage?: boolean;
}

/** The server's answer to a query, row by row, with all that can happen instead. */
export function QueryList<Result, Variables, Item>(props: QueryListProps<Result, Variables, Item>) {
  const { operation, variables, items, keyOf, children, scrollsWithPage } = props;
  const { data, error, isFetching, refetch } = useAnswer(operation, variables);
  const refresh = async () => {
    const { error } = await refetch();
    if (error) showSnackBar(failureText(error), { danger: true });
  };
  const rows = data && items(data);
  if (rows?.length) {
    const list = rows.map((item) => <Fragment key={keyOf(item)}>{children(item, refetch)}</Fragment>);
    return scrollsWithPage ? list : <PullToRefresh onRefresh={refresh}>{list}</PullToRefresh>;
  }
  if (isFetching) return <LinearProgress aria-label={byKey('loading')} />;
  if (!data && error) return <ErrorBox text={failureText(error)} onRetry={refetch} />;
  return <ErrorBox text={byKey('no_data')} warning onRetry={refetch} />;
}
