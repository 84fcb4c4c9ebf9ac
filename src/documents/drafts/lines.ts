import { withSamePallets } from '../../pallets/pallets.ts';
import type { DocumentType } from '../../session/user.ts';
import { sum } from '../../text/round.ts';
import { copiedTermsOf } from '../prices/offeredTerms.ts';
import { withActivityTime } from './activityTime.ts';
import type { Draft } from './draft.ts';
import {
  articleCode,
  type DraftLine,
  type EditedLine,
  isOfSameSource,
  isSameArticle,
  type NewLine,
  originOf,
  packagesOf,
  sourceOf,
  termsOf,
} from './draftLine.ts';
import { expectedParts, isExpected } from './expectedLines.ts';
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
  const { parts, takesMore } = divided(draft, line, { appendToItemIfExists });
  return parts.reduce<LineChange | undefined>((change, part) => {
    const before = change?.draft ?? draft;
    const same = before.items.find((other) => takesMore(other, part));
    return same ? replaceLine(before, withMore(same, part), now) : appendLine(before, part, now);
  }, undefined);
}

interface Divided {
  parts: readonly NewLine[];
  /** Whether a line of the document takes this part too. Otherwise the part becomes a line of its own. */
  takesMore: (other: DraftLine, part: NewLine) => boolean;
}

/** A new line in the parts in which the document gets it: goods that come back or are expected belong to lines of other documents. */
function divided(draft: Draft, line: NewLine, { appendToItemIfExists }: Pick<DocumentType, 'appendToItemIfExists'>): Divided {
  const returned = returnedParts(draft, line);
  if (returned)
    return {
      parts: returned,
      takesMore: (other, part) => isFrom(other, part) && (!!appendToItemIfExists || termsOf(other) === termsOf(part)),
    };
  // Of deleted lines that are entered again only the sources count.
  const again = (deleted: DraftLine): DraftLine => ({
    ...deleted,
    extra: line.extra,
    entered: { ...line.entered, ...originOf(deleted), quantity: deleted.entered.quantity, scans: [] },
  });
  const shadowItems = deletedLike(draft, line).map(again);
  const expected = expectedParts(draft, line) ?? expectedParts({ items: draft.items, shadowItems }, line);
  const isSame = expected ? isFrom : isSameSale;
  return {
    parts: expected ?? [line],
    takesMore: (other, part) =>
      !!appendToItemIfExists && isSame(other, part) && !isBlocked(draft, other) && !isOnOtherPallet(other, part, draft),
  };
}

/**
 * The deleted lines of an article: those that had it in the end, and those that were copied with it. Entered again, the goods are from these. A line can
 * have been deleted more than once.
 */
export function deletedLike({ deletedItems = [] }: Pick<Draft, 'deletedItems'>, { article }: Pick<DraftLine, 'article'>): DraftLine[] {
  const lines = deletedItems.filter(
    (line) => isSameArticle(line, { article }) || copiedTermsOf(line)?.article === articleCode({ article }),
  );
  const isFirst = (line: DraftLine) => lines.find((other) => isOfSameSource(other, line)) === line;
  return lines.filter(isFirst).map((line) => ({ ...line, article }));
}

/** Whether both lines sell the same article, or both take it back. One that goes in the place of an expected line is there for that one alone. */
const isSameSale = (one: NewLine, more: NewLine) =>
  !!articleCode(one) &&
  isSameArticle(one, more) &&
  one.entered.quantity < 0 === more.entered.quantity < 0 &&
  (!sourceOf(more) || isOfSameSource(one, more));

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
  const line = withActivityTime(withSamePallets({ ...entered, extra }, stored), now);
  return { draft: { ...draft, items: draft.items.map((other) => (other === stored ? line : other)) }, line, isNew: false };
}

/** Only quantity, scans and serial numbers: what was agreed for the line stays. Packages that told the old quantity tell the new one. */
export function withMore(line: DraftLine, { entered: more, serials }: NewLine): DraftLine {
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

/** Whether the goods of a line came into the document with it, from another one. */
export const isCopied = (draft: Draft, line: DraftLine) => !!sourceOf(line) && line.entered.quantity >= 0 && !isExpected(draft, line);

export function withoutLines(draft: Draft, removed: readonly DraftLine[]): Draft {
  const numbers = new Set(removed.map(({ number }) => number));
  const copied = removed.filter((line) => isCopied(draft, line));
  return {
    ...draft,
    deletedItems: [...(draft.deletedItems ?? []), ...copied],
    items: draft.items.filter(({ number }) => !numbers.has(number)),
  };
}

export const linesWithSameArticle = ({ items }: Pick<Draft, 'items'>, line: Pick<EditedLine, 'article' | 'number'>) =>
  items.filter((other) => other.number !== line.number && isSameArticle(other, line));

export const quantityOf = (lines: readonly NewLine[]) => sum(lines.map(({ entered }) => entered.quantity));
