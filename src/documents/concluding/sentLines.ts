import type { PriceSettings } from '../../articles/prices.ts';
import type { DocumentType } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import type { Draft } from '../drafts/draft.ts';
import { type DraftLine, termsOf } from '../drafts/draftLine.ts';
import { mergeLines } from '../drafts/mergedLine.ts';
import { isInactiveSource, shadowsWithoutLines } from '../drafts/shadowLines.ts';
import { linePrice } from '../prices/lineAmounts.ts';

type Settings = Pick<DocumentType, 'showArticlesGroupedByCodeButSeparate'> & PriceSettings;

/**
 * The lines of a document as the ERP gets them. Several lines of an article become one only if each unit costs the same in all of them, and if they
 * lie on the same pallet.
 */
export function sentLines({ items, customer }: Draft, type: Settings): readonly DraftLine[] {
  if (!type.showArticlesGroupedByCodeButSeparate) return items;
  return [...groupBy(items, (line) => [termsOf(line, linePrice(line, customer, type)), ...palletsOf(line)].join('\n')).values()].map(
    mergeLines,
  );
}

const palletsOf = ({ serials }: DraftLine) => new Set(serials?.serials.flatMap(({ relatedPallet }) => relatedPallet?.shortCode ?? []));

/** Expected lines that nobody took up. With quantity 0 they tell the ERP that they were seen. */
export function leftovers(draft: Draft, { sendLeftoverShadowsWithZero }: Pick<DocumentType, 'sendLeftoverShadowsWithZero'>): DraftLine[] {
  if (!sendLeftoverShadowsWithZero) return [];
  const open = shadowsWithoutLines(draft).filter((shadow) => !isInactiveSource(shadow));
  return open.map((shadow) => ({ ...shadow, entered: { ...shadow.entered, quantity: 0, packQuantity: 0 } }));
}
