import { useQueries } from '@tanstack/react-query';
import type { DocumentType } from '../../session/user.ts';
import { doneByOthers, doneWith } from '../editor/doneBefore.ts';

/**
 * What was done already with each of the documents that are checked, to make one of this type of them. Whoever reads it only when the new one is
 * entered would have to begin again without the wrong ones.
 */
export function useDoneWith(acKeys: readonly string[], to: DocumentType | undefined): ReadonlyMap<string | null, string[]> {
  const answers = useQueries({
    queries: acKeys.map((acKey) => ({
      queryKey: ['done with a document', acKey, to?.id],
      queryFn: () => (to ? doneWith(acKey, { type: to, now: () => ({ items: [] }) }, { hideLoading: true }) : []),
      gcTime: 0,
    })),
  });
  return new Map(acKeys.map((acKey, index) => [acKey, doneByOthers(answers[index]?.data ?? [], acKeys)]));
}
