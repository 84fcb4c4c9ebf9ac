import type { PriceSettings } from '../../articles/prices.ts';
import type { Customer } from '../../customers/customer.ts';
import { roundToCents, sum } from '../../text/round.ts';
import type { NewLine } from '../drafts/draftLine.ts';
import { type LineAmounts, lineAmounts } from './lineAmounts.ts';

/**
 * What the card of a line shows, or a card that stands for several lines of one article: their total, and of one unit only what is the same
 * for all of them. Consumers see prices with taxes, companies without.
 */
export function cardAmounts(lines: readonly NewLine[], customer: Customer | undefined, type: PriceSettings | undefined) {
  const amounts = lines.map((line) => lineAmounts(line, customer, type));
  const common = (amountOf: (line: LineAmounts) => number) => {
    const [value, ...others] = new Set(amounts.map(amountOf));
    return others.length ? undefined : value;
  };
  return {
    price: common(({ unit }) => (type?.isRetail ? unit.fullTotal : unit.priceBeforeRebate)),
    rebate: common(({ rebate }) => rebate),
    excise: common(({ unit }) => unit.excise),
    total: roundToCents(sum(amounts.map(({ line }) => (type?.isRetail ? line.total : line.basePrice)))),
  };
}
