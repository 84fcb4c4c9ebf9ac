import type { Warehouse } from '../customers/customer.ts';
import type { Draft } from '../documents/drafts/draft.ts';
import { byTimeOfEntry, type DraftItem, type ItemSerials, type NewItem } from '../documents/drafts/draftItem.ts';
import { itemsWithSameArticle } from '../documents/drafts/items.ts';
import type { DocumentType } from '../session/user.ts';
import { freeQuantity, missingQuantity, noSerials, pickSerial, type SerialRules, serialRules } from './serialNumbers.ts';

type Line = NewItem & { number?: number };

/** Of one document's line: what its other lines take is no longer free. */
export const rulesInDraft = (draft: Pick<Draft, 'items'>, line: Line, type: DocumentType, warehouse?: Warehouse) => ({
  ...serialRules(line, type, warehouse),
  taken: serialsElsewhere(draft, line),
});

/** The serial numbers of the other lines with the same article. */
export const serialsElsewhere = (draft: Pick<Draft, 'items'>, line: Line) =>
  itemsWithSameArticle(draft, line).flatMap(({ serials }) => serials?.serials ?? []);

/**
 * The serial number that an item can take without asking: the only one in stock, or the one that was picked last for another item of the
 * same article. Nothing when there is none, or not enough of it.
 */
export function obviousSerial({ serials, entered: { quantity } }: NewItem, rules: SerialRules, now: Date): ItemSerials | undefined {
  if (serials?.serials.length) return;
  const [only, ...others] = rules.stock;
  const stock = others.length ? rules.taken?.toSorted(byTimeOfEntry).at(-1)?.stock : only;
  return stock && freeQuantity(stock, rules) >= quantity ? pickSerial(noSerials, stock, quantity, rules, now) : undefined;
}

type SerialSettings = Pick<DocumentType, 'adminSerialNumbersAreNotAutomated' | 'quantityDecimalPlaces'>;

/** Sees again for every item whether its serial numbers make up its quantity, which may have changed since. */
export function checkSerials(draft: Draft, { adminSerialNumbersAreNotAutomated, quantityDecimalPlaces: decimals }: SerialSettings): Draft {
  if (!adminSerialNumbersAreNotAutomated) return draft;
  const checked = (item: DraftItem): DraftItem => {
    const { article, entered, serials } = item;
    if (!serials) return item;
    if (article?.acSerialNo?.trim() === 'N') return { ...item, serials: undefined };
    const quantityReached = missingQuantity(serials, { quantity: entered.quantity, decimals }) === 0;
    return { ...item, serials: { ...serials, quantityReached } };
  };
  return { ...draft, items: draft.items.map(checked) };
}
