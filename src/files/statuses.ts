import { codesIn } from '../text/strings.ts';

/** The statuses that a document type lists, such as "1, 2, D"; nothing when it names none, which means all. */
export function readStatuses(list: string | null | undefined): string[] | undefined {
  const statuses = codesIn(list);
  return statuses.length ? statuses : undefined;
}
