import type { PriceSettings } from '../../articles/prices.ts';
import type { DocumentType } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { showsTotals } from '../documentTypes.ts';
import type { Draft } from '../drafts/draft.ts';
import { type DraftLine, termsOf } from '../drafts/draftLine.ts';
import { quantityOf } from '../drafts/lines.ts';
import { mergeLines } from '../drafts/mergedLine.ts';
import { isInactiveSource, shadowsWithoutLines } from '../drafts/shadowLines.ts';
import { lineAmounts } from '../prices/lineAmounts.ts';

type Settings = Pick<DocumentType, 'showArticlesGroupedByCodeButSeparate' | 'functionality' | 'articleDontShowPriceAnyWhere'> &
  PriceSettings;

/**
 * The lines of a document as the ERP gets them. Several lines of an article become one only if each unit costs the same in all of them, and if they
 * lie on the same pallet. What is exchanged for the same stays apart, where one line would have 0 pieces.
 */
export function sentLines({ items, customer }: Draft, type: Settings): readonly DraftLine[] {
  const price = (line: DraftLine) => lineAmounts(line, customer, type).unit.priceBeforeRebate;
  // The ERP's price list may say something else by the time it gets the document. What nobody was shown, it prices itself.
  const priced = showsTotals(type) ? items.map((line) => ({ ...line, entered: { ...line.entered, price: price(line) } })) : items;
  if (!type.showArticlesGroupedByCodeButSeparate) return priced;
  const same = [...groupBy(priced, (line) => [termsOf(line, price(line)), ...palletsOf(line)].join('\n')).values()];
  return same
    .flatMap((lines) => (quantityOf(lines) ? [lines] : [...groupBy(lines, ({ entered }) => entered.quantity < 0).values()]))
    .map(mergeLines);
}

const palletsOf = ({ serials }: DraftLine) => new Set(serials?.serials.flatMap(({ relatedPallet }) => relatedPallet?.shortCode ?? []));

/** Expected lines that nobody took up. With quantity 0 they tell the ERP that they were seen. */
export function leftovers(draft: Draft, { sendLeftoverShadowsWithZero }: Pick<DocumentType, 'sendLeftoverShadowsWithZero'>): DraftLine[] {
  if (!sendLeftoverShadowsWithZero) return [];
  const open = shadowsWithoutLines(draft).filter((shadow) => !isInactiveSource(shadow));
  return open.map((shadow) => ({ ...shadow, entered: { ...shadow.entered, quantity: 0, packQuantity: 0 } }));
}
