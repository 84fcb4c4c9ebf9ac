import type { DocumentType } from '../../session/user.ts';
import { sum } from '../../text/round.ts';
import { withActivityTime } from './activityTime.ts';
import type { Draft } from './draft.ts';
import { articleCode, type DraftLine, type EditedLine, isSameArticle, type NewLine, packagesOf, termsOf } from './draftLine.ts';
import { expectedParts } from './expectedLines.ts';
import { mergeSerials } from './mergedLine.ts';
import { comesBack, isFrom, returnedParts, withReturnedQuantity } from './returnedLines.ts';
import { isActiveArticle, isInactiveSource } from './shadowLines.ts';

/** A draft after a line was entered, and the line as it stands there. */
export interface LineChange {
  draft: Draft;
  line: DraftLine;
  isNew: boolean;
}

/**
 * An article that isn't sold any more can't get into a document, and nothing is changed where it stands already. But what was sold comes back, and a
 * saved document that is changed has had it since then.
 */
export const isBlocked = (draft: Draft, line: EditedLine) =>
  isInactiveSource(line) || !(isActiveArticle(line) || comesBack(draft, line) || wasSaved(draft, line));

const wasSaved = ({ updateExisting, items }: Draft, line: EditedLine) =>
  !!updateExisting && items.some((other) => other.number === line.number && isSameArticle(other, line));

/** Puts a line at the end, whatever the document has already. Nothing when the line is blocked. */
export function appendLine(draft: Draft, entered: NewLine, now: Date): LineChange | undefined {
  if (isBlocked(draft, entered)) return;
  const number = Math.max(0, ...draft.items.map((line) => line.number)) + 1;
  const line = withActivityTime({ ...entered, number }, now);
  return { draft: { ...draft, items: [...draft.items, line] }, line, isNew: true };
}

/**
 * Takes over what was entered: a line with a number replaces the one in the draft. A new one is added, or, where the document type wants each
 * article once, its quantity goes to the line that is there. Nothing when the line is blocked.
 */
export function saveLine(
  draft: Draft,
  entered: EditedLine,
  { appendToItemIfExists }: Pick<DocumentType, 'appendToItemIfExists'>,
  now: Date,
): LineChange | undefined {
  const line = withReturnedQuantity(draft, entered);
  const { number } = line;
  if (number !== undefined) return replaceLine(draft, { ...line, number }, now);
  if (isBlocked(draft, line)) return;
  /** Adds it to the first line that takes it, or else puts it at the end. */
  const add = (before: Draft, added: NewLine, takesIt: (line: DraftLine) => unknown) => {
    const same = before.items.find(takesIt);
    return same ? replaceLine(before, withMore(same, added), now) : appendLine(before, added, now);
  };
  const addAll = (parts: readonly NewLine[], takesIt: (line: DraftLine, part: NewLine) => unknown) =>
    parts.reduce<LineChange | undefined>((change, part) => add(change?.draft ?? draft, part, (other) => takesIt(other, part)), undefined);
  const returned = returnedParts(draft, line);
  if (returned) return addAll(returned, (other, part) => isFrom(other, part) && (appendToItemIfExists || termsOf(other) === termsOf(part)));
  const expected = expectedParts(draft, line);
  if (expected)
    return addAll(expected, (other, part) => appendToItemIfExists && isFrom(other, part) && !isOnOtherPallet(other, part, draft));
  const goesTheSameWay = ({ entered }: DraftLine) => entered.quantity < 0 === line.entered.quantity < 0;
  const takesMore = (other: DraftLine) =>
    !isBlocked(draft, other) && isSameArticle(other, line) && goesTheSameWay(other) && !isOnOtherPallet(other, line, draft);
  return add(draft, line, (other) => appendToItemIfExists && articleCode(line) && takesMore(other));
}

/** In a line each batch lies on one pallet. More of it, on the next pallet, becomes a line of its own. */
const isOnOtherPallet = ({ serials }: DraftLine, more: NewLine, { pallet }: Draft) =>
  serials?.serials.some(
    ({ serialNumber, relatedPallet: other }) =>
      other &&
      pallet &&
      (other.shortCode !== pallet.shortCode || other.ssccCode !== pallet.ssccCode) &&
      more.serials?.serials.some((serial) => serial.serialNumber === serialNumber),
  );

function replaceLine(draft: Draft, entered: DraftLine, now: Date): LineChange | undefined {
  const stored = draft.items.find(({ number }) => number === entered.number);
  if (!stored || isBlocked(draft, stored) || isBlocked(draft, entered)) return;
  // What is marked on a line is true of its article.
  const extra = isSameArticle(stored, entered) ? { ...stored.extra, ...entered.extra } : entered.extra;
  const line = withActivityTime({ ...entered, extra }, now);
  return { draft: { ...draft, items: draft.items.map((other) => (other === stored ? line : other)) }, line, isNew: false };
}

/** Only quantity, scans and serial numbers: what was agreed for the line stays. Packages that told the old quantity tell the new one. */
function withMore(line: DraftLine, { entered: more, serials }: NewLine): DraftLine {
  const { entered } = line;
  const quantity = sum([entered.quantity, more.quantity]);
  const isInStep = entered.packQuantity !== 0 && entered.packQuantity === packagesOf(line);
  return {
    ...line,
    entered: {
      ...entered,
      quantity,
      packQuantity: isInStep ? packagesOf(line, quantity) : entered.packQuantity,
      scans: [...(entered.scans ?? []), ...(more.scans ?? [])],
    },
    serials: mergeSerials([line.serials, serials]),
  };
}

export function withoutLines(draft: Draft, removed: readonly DraftLine[]): Draft {
  const numbers = new Set(removed.map(({ number }) => number));
  return { ...draft, items: draft.items.filter(({ number }) => !numbers.has(number)) };
}

export const linesWithSameArticle = ({ items }: Pick<Draft, 'items'>, line: EditedLine) =>
  items.filter((other) => other.number !== line.number && isSameArticle(other, line));

export const quantityOf = (lines: readonly NewLine[]) => sum(lines.map(({ entered }) => entered.quantity));
