import { combinedRebate } from '../../src/documents/prices/lineAmounts.ts';
import { roundToCents, roundToSensible, sum } from '../../src/text/round.ts';

export interface LineTerms {
  anQty: number;
  /** Net, for one unit. */
  anPrice: number;
  anRebate1?: number;
  anRebate2?: number;
  anRebate3?: number;
}

interface TaxedArticle {
  acVatcode: string | null;
  anVat: number;
  anExcise: number;
  anExciseP: number;
}

type LineAmounts = ReturnType<typeof lineAmounts>;

/** The amounts of a line. Its tax isn't rounded to cents: that happens once, in the document's sum for each rate. */
export function lineAmounts({ anQty, anPrice, anRebate1 = 0, anRebate2 = 0, anRebate3 = 0 }: LineTerms, article: TaxedArticle) {
  const { acVatcode, anVat, anExcise, anExciseP } = article;
  const anRebate = roundToSensible(combinedRebate(anRebate1, anRebate2, anRebate3), 2);
  const net = anQty * anPrice * (1 - anRebate / 100);
  const tax = (net * anVat) / 100;
  const excise = anQty * anExcise + (net * anExciseP) / 100;
  return {
    anQty,
    anPrice,
    anRtprice: exact(anPrice * (1 + (anVat + anExciseP) / 100) + anExcise),
    anRebate,
    anRebate1,
    anRebate2,
    anRebate3,
    acVatcode,
    anVat,
    anPvforPay: exact(net + tax + excise),
    anPvvat: exact(tax),
    anPvocvat: exact(tax),
    anPvexcise: exact(excise),
  };
}

type SummedLine = Pick<LineAmounts, 'anQty' | 'anPrice' | 'anRebate' | 'anVat'> & {
  anPvforPay: number | null;
  anPvvat: number | null;
  anPvexcise: number | null;
};

export function documentAmounts(lines: SummedLine[], type?: { isRetail: boolean | null }) {
  const taxes = new Map<number, number>();
  let [value, discount, excise] = [0, 0, 0];
  for (const line of lines) {
    const gross = line.anQty * line.anPrice;
    value += gross;
    discount += (gross * line.anRebate) / 100;
    excise += line.anPvexcise ?? 0;
    taxes.set(line.anVat, (taxes.get(line.anVat) ?? 0) + (line.anPvvat ?? 0));
  }
  const anVat = sum([...taxes.values()].map(roundToCents));
  const [anValue, base] = [roundToCents(value), roundToCents(value - discount)];
  return {
    anValue,
    // For companies, the discount is the difference of two rounded amounts that stand below one another on paper.
    anDiscount: roundToCents(type?.isRetail ? discount : anValue - base),
    anVat,
    // Prices on the shelf include taxes: their sum is what consumers pay.
    anForPay: type?.isRetail
      ? roundToCents(sum(lines.map(({ anPvforPay }) => anPvforPay ?? 0)))
      : roundToCents(anVat + base + roundToCents(excise)),
  };
}

/** So many decimals that rounding to cents later on gives what it would have given at once. */
const exact = (amount: number) => roundToSensible(amount, 8);
