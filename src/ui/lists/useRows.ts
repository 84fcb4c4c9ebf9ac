import { hashKey, type InfiniteData, keepPreviousData, useInfiniteQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import type { Rows } from '../../server/rows.ts';

type Place = { first: number; after?: string };

/** The rows so far, page after page. While a new search is under way those of the last one stay, and `isOutdated` says so. */
export function useRows<Row>(source: Rows<Row>, search: string, pageSize: number) {
  const client = useQueryClient();
  const key = [...source.key, 'pages', search];
  const list = hashKey(key);
  const { data, isPlaceholderData, refetch, ...query } = useInfiniteQuery({
    queryKey: key,
    queryFn: ({ pageParam }) => source.load({ ...pageParam, search }),
    // All pages are as long as the first one, whatever becomes of the screen's width.
    initialPageParam: { first: pageSize } as Place,
    getNextPageParam: ({ end }, _, { first }) => (end ? { first, after: end } : undefined),
    placeholderData: keepPreviousData,
  });

  const forgetLaterPages = () =>
    client.setQueryData<InfiniteData<unknown, Place>>(
      key,
      (kept) => kept && { pages: kept.pages.slice(0, 1), pageParams: kept.pageParams.slice(0, 1) },
      { updatedAt: client.getQueryState(key)?.dataUpdatedAt },
    );

  // A user who comes back to the list begins at its top, and needn't wait for all that was once scrolled through.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when this list is left.
  useEffect(() => () => void forgetLaterPages(), [list]);

  return {
    ...query,
    /** Changes when it is another list. */
    list,
    rows: useMemo(() => rowsOf(data), [data]),
    isOutdated: isPlaceholderData,
    /** Asks again: for what the user has scrolled through, or only for the first page. Answers the new rows. */
    refetch: async (from: 'everything' | 'top' = 'everything') => {
      if (from === 'top') forgetLaterPages();
      return rowsOf((await refetch()).data);
    },
  };
}

const rowsOf = <Row>(data: InfiniteData<{ rows: readonly Row[] }> | undefined) => data?.pages.flatMap(({ rows }) => rows);
