import type { DocumentType } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import type { Draft } from '../drafts/draft.ts';
import { articleCode, type DraftLine } from '../drafts/draftLine.ts';
import { shadowsWithoutLines } from '../drafts/shadowLines.ts';

/** How the lines of a document are shown where its type lets several lines of one article stand on one card. */
export interface LineView {
  isGrouped: boolean;
  /** Only the lines of this article. */
  codeFilter?: string;
}

/** The lines for which one card stands. */
export type CardLines = readonly [DraftLine, ...DraftLine[]];

type Grouping = Pick<DocumentType, 'showArticlesGroupedByCodeButSeparate'>;

function lineCards(
  lines: readonly DraftLine[],
  { showArticlesGroupedByCodeButSeparate }: Grouping,
  { isGrouped, codeFilter }: LineView,
): CardLines[] {
  if (showArticlesGroupedByCodeButSeparate && isGrouped) return [...groupBy(lines, articleCode).values()];
  const isFiltered = showArticlesGroupedByCodeButSeparate && codeFilter !== undefined;
  const chosen = isFiltered ? lines.filter((line) => articleCode(line) === codeFilter.trim()) : [];
  // The last one may have been deleted, or have got another article.
  return (chosen.length ? chosen : lines).map((line) => [line]);
}

/** All cards of a document, in the order of the numbers that they bear. What its sources expect and nobody has entered stands first. */
export function documentCards(draft: Pick<Draft, 'items' | 'shadowItems'>, type: Grouping, view: LineView): CardLines[] {
  const expected = type.showArticlesGroupedByCodeButSeparate && !view.isGrouped ? [] : shadowsWithoutLines(draft);
  return [...expected.map((shadow): CardLines => [shadow]), ...lineCards(draft.items, type, view)];
}

/** The view in which a line that was entered is in sight, also while the lines of another article are shown. */
export const withLineInSight = (view: LineView, line: Pick<DraftLine, 'article'>): LineView =>
  view.codeFilter === undefined || view.codeFilter.trim() === articleCode(line) ? view : { isGrouped: view.isGrouped };

export const toggleGrouping = ({ isGrouped }: LineView): LineView => ({ isGrouped: !isGrouped });

/** Shows the lines of one article only. Choosing the same one again shows all. */
export function toggleCodeFilter({ isGrouped, codeFilter }: LineView, code: string): LineView {
  const isChosen = code.trim() && codeFilter?.trim() === code.trim();
  return isChosen ? { isGrouped } : { isGrouped: false, codeFilter: code };
}
