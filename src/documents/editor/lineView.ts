import type { DocumentType } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { articleCode, type DraftLine } from '../drafts/draftLine.ts';

/** How the lines of a document are shown where its type lets several lines of one article stand on one card. */
export interface LineView {
  isGrouped: boolean;
  /** Only the lines of this article. */
  codeFilter?: string;
}

/** The lines for which one card stands. */
export type CardLines = readonly [DraftLine, ...DraftLine[]];

export function lineCards(
  lines: readonly DraftLine[],
  { showArticlesGroupedByCodeButSeparate }: Pick<DocumentType, 'showArticlesGroupedByCodeButSeparate'>,
  { isGrouped, codeFilter }: LineView,
): CardLines[] {
  if (showArticlesGroupedByCodeButSeparate && isGrouped) return [...groupBy(lines, articleCode).values()];
  const isFiltered = showArticlesGroupedByCodeButSeparate && codeFilter !== undefined;
  const shown = isFiltered ? lines.filter((line) => articleCode(line) === codeFilter.trim()) : lines;
  return shown.map((line) => [line]);
}

export const toggleGrouping = ({ isGrouped }: LineView): LineView => ({ isGrouped: !isGrouped });

/** Shows the lines of one article only. Choosing the same one again shows all. */
export function toggleCodeFilter({ isGrouped, codeFilter }: LineView, code: string): LineView {
  const isChosen = code.trim() && codeFilter?.trim() === code.trim();
  return isChosen ? { isGrouped } : { isGrouped: false, codeFilter: code };
}
