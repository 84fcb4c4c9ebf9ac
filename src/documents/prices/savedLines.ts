import type { DocumentType } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { roundToCents, sum } from '../../text/round.ts';

// The lines of documents that the server has, in lists and on paper. All of a line's amounts are for the whole line.

/** Orders can lack their amounts. */
interface Line {
  /** With VAT and excise. */
  anPvforPay: number | null;
  anPvvat: number | null;
  anPvexcise: number | null;
}

interface PricedLine extends Line {
  anQty: number;
  /** The price of one unit, without taxes. */
  anPrice: number;
  /** In percent. */
  anRebate: number;
}

type Kind = Pick<DocumentType, 'isRetail'>;

/** What a line comes to: consumers see it with taxes, companies without. */
export const lineTotal = ({ anPvforPay, anPvvat, anPvexcise }: Line, { isRetail }: Kind): number =>
  isRetail ? (anPvforPay ?? 0) : (anPvforPay ?? 0) - (anPvvat ?? 0) - (anPvexcise ?? 0);

/** What one unit comes to; none when there is no unit to divide by. */
export const unitPrice = (line: PricedLine, { isRetail }: Kind) => (isRetail ? perUnit(line, line.anPvforPay) : line.anPrice);

/** What consumers would pay for one unit without the rebate; none for a line without quantity or one that is given away. */
export const unitPriceBeforeRebate = (line: PricedLine) =>
  line.anRebate === 100 ? undefined : perUnit(line, (line.anPvforPay ?? 0) / (1 - line.anRebate / 100));

const perUnit = ({ anQty }: PricedLine, amount: number | null) => (anQty ? (amount ?? 0) / anQty : undefined);

interface TaxedLine<Tax> {
  acVatcode: string | null;
  acVatcodeNavigation: Tax;
  anPvforPay: number;
  anPvocvat: number;
  anPvexcise: number;
}

/** The recapitulation on receipts and invoices: what each VAT code's lines come to. */
export const vatByCode = <Tax>(lines: readonly TaxedLine<Tax>[]) =>
  [...groupBy(lines, ({ acVatcode }) => acVatcode)].map(([code, group]) => {
    const add = (amountOf: (line: TaxedLine<Tax>) => number) => roundToCents(sum(group.map(amountOf)));
    return {
      code,
      tax: group[0].acVatcodeNavigation,
      base: add(({ anPvforPay, anPvocvat, anPvexcise }) => anPvforPay - anPvocvat - anPvexcise),
      vat: add(({ anPvocvat }) => anPvocvat),
      total: add(({ anPvforPay }) => anPvforPay),
    };
  });
