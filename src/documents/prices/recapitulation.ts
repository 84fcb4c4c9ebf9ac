import type { Article } from '../../articles/article.ts';
import { exciseRates } from '../../articles/taxes.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import type { Amounts } from './lineAmounts.ts';

export interface VatEntry {
  code: string;
  /** In percent. */
  rate: number;
  tax: Article['acVatCodeNavigation'];
  base: number;
  amount: number;
}

export interface ExciseEntry {
  /** The set of duties. */
  code: string;
  tariff: Article['acCustTariffNavigation'];
  amount: number;
}

/** An article with what its whole line costs. */
export interface PricedLine extends Amounts {
  article: Article | undefined;
  quantity: number;
}

/** Stands for a missing VAT code or set of duties. */
const noCode = ' - ';

/** The tax of each VAT code; lines without tax have none. */
export function vatEntries(lines: readonly PricedLine[]): VatEntry[] {
  const taxed = lines.filter(({ article }) => article?.anVat);
  return [...groupBy(taxed, ({ article }) => article?.acVatcode ?? noCode)].map(([code, group]) => ({
    code,
    rate: group[0].article?.anVat ?? 0,
    tax: group[0].article?.acVatCodeNavigation ?? null,
    base: sum(group.map(({ basePrice }) => basePrice)),
    amount: sum(group.map(({ vat }) => vat)),
  }));
}

/** The excise that is a sum for each unit, by set of duties. */
export const fixedExcise = (lines: readonly PricedLine[]) =>
  exciseEntries(lines, ({ article, quantity }) => exciseRates(article).perUnit * quantity);

/** The excise that is a share of the price, by set of duties. */
export const percentExcise = (lines: readonly PricedLine[]) =>
  exciseEntries(lines, ({ article, basePrice }) => (basePrice * exciseRates(article).percent) / 100);

function exciseEntries(lines: readonly PricedLine[], amountOf: (line: PricedLine) => number): ExciseEntry[] {
  const charged = lines.filter(amountOf);
  return [...groupBy(charged, ({ article }) => article?.acCustTariffNavigation?.acSetOfTaxNavigation?.acSetOfTax ?? noCode)].map(
    ([code, group]) => ({ code, tariff: group[0].article?.acCustTariffNavigation ?? null, amount: sum(group.map(amountOf)) }),
  );
}
