import type { DocumentType } from '../../session/user.ts';
import { sum } from '../../text/round.ts';
import { withActivityTime } from './activityTime.ts';
import type { Draft } from './draft.ts';
import { articleCode, type DraftItem, isSameArticle, type NewItem } from './draftItem.ts';
import { mergeSerials } from './mergedItem.ts';
import { isActiveArticle, isInactiveSource } from './shadowItems.ts';

/** What came of entering an item: the draft with it, and the item as it stands there. */
export interface ItemChange {
  draft: Draft;
  item: DraftItem;
  isNew: boolean;
}

/** An article that isn't sold any more can't get into a document, and nothing is changed where it stands already. */
export const isBlocked = (item: NewItem) => !isActiveArticle(item) || isInactiveSource(item);

/** Puts an item at the end, whatever the document has already. Nothing when the item is blocked. */
export function addItem(draft: Draft, entered: NewItem, now: Date): ItemChange | undefined {
  if (isBlocked(entered)) return;
  const number = Math.max(0, ...draft.items.map((item) => item.number)) + 1;
  const item = withActivityTime({ ...entered, number }, now);
  return { draft: { ...draft, items: [...draft.items, item] }, item, isNew: true };
}

/**
 * Takes over what was entered: an item with a number replaces the one in the draft. A new one is added, or, where the document type wants each
 * article once, its quantity goes to the item that is there. Nothing when the item is blocked.
 */
export function saveItem(
  draft: Draft,
  entered: NewItem & { number?: number },
  { appendToItemIfExists }: Pick<DocumentType, 'appendToItemIfExists'>,
  now: Date,
): ItemChange | undefined {
  const { number } = entered;
  if (number !== undefined) return replaceItem(draft, { ...entered, number }, now);
  if (isBlocked(entered)) return;
  const takesMore = (item: DraftItem) => !isBlocked(item) && isSameArticle(item, entered) && !isOnOtherPallet(item, entered, draft);
  const same = appendToItemIfExists && articleCode(entered) && draft.items.find(takesMore);
  return same ? replaceItem(draft, withMore(same, entered), now) : addItem(draft, entered, now);
}

/** In a line each batch lies on one pallet. More of it, on the next pallet, becomes a line of its own. */
const isOnOtherPallet = ({ serials }: DraftItem, more: NewItem, { pallet }: Draft) =>
  serials?.serials.some(
    ({ serialNumber, relatedPallet: other }) =>
      other &&
      pallet &&
      (other.shortCode !== pallet.shortCode || other.ssccCode !== pallet.ssccCode) &&
      more.serials?.serials.some((serial) => serial.serialNumber === serialNumber),
  );

function replaceItem(draft: Draft, entered: DraftItem, now: Date): ItemChange | undefined {
  const stored = draft.items.find(({ number }) => number === entered.number);
  if (!stored || isBlocked(stored) || isBlocked(entered)) return;
  const item = withActivityTime({ ...entered, extra: { ...stored.extra, ...entered.extra } }, now);
  return { draft: { ...draft, items: draft.items.map((other) => (other === stored ? item : other)) }, item, isNew: false };
}

/** Only quantity, scans and serial numbers: what was agreed for the item stays. */
const withMore = (item: DraftItem, { entered, serials }: NewItem): DraftItem => ({
  ...item,
  entered: {
    ...item.entered,
    quantity: sum([item.entered.quantity, entered.quantity]),
    scans: [...(item.entered.scans ?? []), ...(entered.scans ?? [])],
  },
  serials: mergeSerials([item.serials, serials]),
});

export function removeItems(draft: Draft, removed: readonly DraftItem[]): Draft {
  const numbers = new Set(removed.map(({ number }) => number));
  return { ...draft, items: draft.items.filter(({ number }) => !numbers.has(number)) };
}

export const itemsWithSameArticle = ({ items }: Pick<Draft, 'items'>, item: NewItem & { number?: number }) =>
  items.filter((other) => other.number !== item.number && isSameArticle(other, item));

export const quantityOf = (items: readonly NewItem[]) => sum(items.map(({ entered }) => entered.quantity));

/** How many barcodes were scanned for the document, matching or not. */
export function barcodeCounter({ additionalFields }: Pick<Draft, 'additionalFields'>): number {
  const counted = additionalFields?.barcodeCounter;
  return typeof counted === 'number' ? counted : 0;
}

export const countBarcode = (draft: Draft): Draft => ({
  ...draft,
  additionalFields: { ...draft.additionalFields, barcodeCounter: barcodeCounter(draft) + 1 },
});
