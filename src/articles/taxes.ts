import { firstNonZero } from '../text/round.ts';
import type { Article } from './article.ts';

export type Taxed = Pick<Article, 'anVat' | 'anExcise' | 'anExciseP'> & Partial<Pick<Article, 'acCustTariffNavigation'>>;

/** A sum for each unit and a share of its price in percent. The customs tariff sets them; where it doesn't, the article itself. */
export function exciseRates(article: Taxed | undefined) {
  const tariff = article?.acCustTariffNavigation;
  return {
    perUnit: firstNonZero(tariff?.anExciseValue, article?.anExcise),
    percent: firstNonZero(tariff?.anExcisePercent, article?.anExciseP),
  };
}

/** The factor by which VAT and the excise in percent raise a price. */
export const taxFactor = (article: Taxed | undefined): number => 1 + ((article?.anVat ?? 0) + exciseRates(article).percent) / 100;

/** Adds VAT and excise to a price. */
export const withTaxes = (net: number, article: Taxed | undefined): number => net * taxFactor(article) + exciseRates(article).perUnit;

/** Takes VAT and excise out of a price that includes them. */
export function withoutTaxes(gross: number, article: Taxed | undefined): number {
  const factor = taxFactor(article);
  return factor > 0 ? (gross - exciseRates(article).perUnit) / factor : gross;
}
