import type { PriceSettings } from '../../articles/prices.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import { type DraftItem, termsOf } from '../drafts/draftItem.ts';
import { mergeItems } from '../drafts/mergedItem.ts';
import { isInactiveSource, shadowsWithoutItems } from '../drafts/shadowItems.ts';
import { groupBy } from '../groupBy.ts';
import { itemPrice } from '../prices/itemAmounts.ts';

type Settings = Pick<DocumentType, 'showArticlesGroupedByCodeButSeparate'> & PriceSettings;

/**
 * The lines of a document as the ERP gets them. Several lines of an article become one only if each unit costs the same in all of them, and if they
 * lie on the same pallet.
 */
export function sentItems({ items, customer }: Draft, type: Settings): readonly DraftItem[] {
  if (!type.showArticlesGroupedByCodeButSeparate) return items;
  return [...groupBy(items, (item) => [termsOf(item, itemPrice(item, customer, type)), ...palletsOf(item)].join('\n')).values()].map(
    mergeItems,
  );
}

const palletsOf = ({ serials }: DraftItem) => new Set(serials?.serials.flatMap(({ relatedPallet }) => relatedPallet?.shortCode ?? []));

/** Expected lines that nobody took up. With quantity 0 they tell the ERP that they were seen. */
export function leftovers(draft: Draft, { sendLeftoverShadowsWithZero }: Pick<DocumentType, 'sendLeftoverShadowsWithZero'>): DraftItem[] {
  if (!sendLeftoverShadowsWithZero) return [];
  const open = shadowsWithoutItems(draft).filter((shadow) => !isInactiveSource(shadow));
  return open.map((shadow) => ({ ...shadow, entered: { ...shadow.entered, quantity: 0, packQuantity: 0 } }));
}
