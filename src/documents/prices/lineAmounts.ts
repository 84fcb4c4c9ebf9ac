import { ownPrice, type PriceSettings } from '../../articles/prices.ts';
import { exciseRates, withTaxes } from '../../articles/taxes.ts';
import type { Customer } from '../../customers/customer.ts';
import { oncePer } from '../../text/records/oncePer.ts';
import { roundToCents, roundToSensible } from '../../text/round.ts';
import type { NewLine } from '../drafts/draftLine.ts';

export interface Amounts {
  /** Without taxes, like the next two. */
  priceBeforeRebate: number;
  rebateAmount: number;
  basePrice: number;
  vat: number;
  excise: number;
  /** To pay, with VAT and excise. */
  total: number;
  /** The price with taxes, if there were no rebate and nothing rounded. */
  fullTotal: number;
}

export interface LineAmounts {
  /** All rebates together, in percent. */
  rebate: number;
  unit: Amounts;
  line: Amounts;
}

/** What a line of a draft costs. Only the price before rebates is rounded; cents are counted when the document is added up. */
export const lineAmounts = oncePer((line: NewLine, customer: Customer | undefined, type: PriceSettings | undefined): LineAmounts => {
  const { article, entered } = line;
  const price = linePrice(line, customer, type);
  // Prices on the shelf include taxes: without them they have more than two decimals.
  const priceBeforeRebate = type?.isRetail ? price : roundToCents(price);
  const rebate = roundToSensible(combinedRebate(entered.rebate1, entered.rebate2, entered.rebate3), 2);
  const rebateAmount = (priceBeforeRebate * rebate) / 100;
  const basePrice = priceBeforeRebate - rebateAmount;
  const { perUnit, percent } = exciseRates(article);
  const unit: Amounts = {
    priceBeforeRebate,
    rebateAmount,
    basePrice,
    vat: (basePrice * (article?.anVat ?? 0)) / 100,
    excise: perUnit + (basePrice * percent) / 100,
    total: withTaxes(basePrice, article),
    fullTotal: withTaxes(price, article),
  };
  return { rebate, unit, line: times(unit, entered.quantity) };
});

/** The price that was entered, or copied: the ERP has deductions with one below 0. 0 stands for the article's own. */
function linePrice({ article, entered }: NewLine, customer: Customer | undefined, type: PriceSettings | undefined): number {
  const isCopied = !!entered.originPantheonDetails?.length;
  if (entered.price > 0 || (entered.price && isCopied)) return entered.price;
  return article ? ownPrice(article, customer, type) : 0;
}

/** Each rebate is taken from what the one before has left: 10 and 10 percent are 19. */
export const combinedRebate = (...rebates: number[]): number => (1 - rebates.reduce((left, rebate) => left * (1 - rebate / 100), 1)) * 100;

const times = (unit: Amounts, quantity: number): Amounts => ({
  priceBeforeRebate: unit.priceBeforeRebate * quantity,
  rebateAmount: unit.rebateAmount * quantity,
  basePrice: unit.basePrice * quantity,
  vat: unit.vat * quantity,
  excise: unit.excise * quantity,
  total: unit.total * quantity,
  fullTotal: unit.fullTotal * quantity,
});
