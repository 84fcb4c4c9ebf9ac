import { keepPreviousData, useQuery } from '@tanstack/react-query';
import type { DocumentType } from '../../session/user.ts';
import { warningsBySource } from '../editor/warningsBefore.ts';

/**
 * What was done already with each of the documents that are checked, to make one of this type of them. Whoever reads it only when the new one is
 * entered would have to begin again without the wrong ones.
 */
export function useWarnings(acKeys: readonly string[], to: DocumentType | undefined): ReadonlyMap<string | null, string[]> {
  const { data } = useQuery({
    queryKey: ['warnings by source', acKeys, to?.id],
    queryFn: () =>
      to
        ? warningsBySource(acKeys, { type: to, now: () => ({ items: [], sources: [] }) }, { hideLoading: true })
        : new Map<string, string[]>(),
    placeholderData: keepPreviousData,
    gcTime: 0,
  });
  return new Map(acKeys.map((acKey) => [acKey, data?.get(acKey) ?? []]));
}
