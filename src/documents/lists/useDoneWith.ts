import { useQueries } from '@tanstack/react-query';
import type { DocumentType } from '../../session/user.ts';
import { doneWith } from '../editor/doneBefore.ts';

/**
 * What was done already with the documents that are checked to make one of this type of them, by their keys: before anybody enters anything, and has
 * to check them all once more.
 */
export function useDoneWith(acKeys: readonly string[], to: DocumentType | undefined): ReadonlyMap<string | null, string[]> {
  const answers = useQueries({
    queries: acKeys.map((acKey) => ({
      queryKey: ['done with a document', acKey, to?.id],
      queryFn: () => (to ? doneWith(acKey, { type: to, now: () => ({ items: [] }) }, { hideLoading: true }) : []),
      gcTime: 0,
    })),
  });
  // What one of them has done is done on the new document too.
  const told = (index: number) => answers[index]?.data?.flatMap(({ by, sentence }) => (acKeys.includes(by ?? '') ? [] : sentence)) ?? [];
  return new Map(acKeys.map((acKey, index) => [acKey, told(index)]));
}
