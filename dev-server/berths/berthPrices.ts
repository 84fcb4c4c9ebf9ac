import { roundToCents, sum } from '../../src/text/round.ts';
import type { THeMoveItem, THeSetItem, VOPSetItem } from '../core/rows.generated.ts';
import { moveAmounts, moveLine } from '../moves/moveLines.ts';

interface BerthLine {
  quantity: number;
  /** 0 stands for the price of the price list. */
  anPrice: number;
  rebate1?: number;
  rebate2?: number;
  rebate3?: number;
  numberOfDays?: number;
  boatLength?: number;
}

/** A line of a berth invoice. The port's fee comes on top of the amount with tax: so many percent of it, or a fixed sum for the line. */
export function berthLine(article: THeSetItem, { anExcisePercent, anExciseValue, anRtprice }: VOPSetItem, line: BerthLine) {
  const { quantity: anQty, rebate1: anRebate1, rebate2: anRebate2, rebate3: anRebate3 } = line;
  const priced = moveLine(article, { anQty, anPrice: line.anPrice || anRtprice, anRebate1, anRebate2, anRebate3 });
  const anPvexcise = anExcisePercent ? (priced.anPvforPay * anExcisePercent) / 100 : (anExciseValue ?? 0);
  const stay = { anWarrenty: line.numberOfDays ?? 0, anDimWeight: line.boatLength ?? 0 };
  return { ...priced, ...stay, anPvexcise, anPvforPay: priced.anPvforPay + anPvexcise };
}

/** Rounded where the guest's bill is: the fees, and what is to be paid. */
export function invoiceAmounts(lines: Parameters<typeof moveAmounts>[0]) {
  const amounts = moveAmounts(lines);
  const fees = sum(lines.map(({ anPvexcise }) => anPvexcise ?? 0));
  const anForPay = roundToCents(sum(lines.map(({ anPvforPay }) => anPvforPay ?? 0)) - fees + roundToCents(fees));
  return { ...amounts, anForPay, anVat: roundToCents(anForPay - amounts.anValue + amounts.anDiscount) };
}

/** The fee stands apart on the printed invoice. */
export const feeOf = (line: Partial<THeMoveItem>, { anExcisePercent, anExciseValue, dutyAcSetOfTax }: VOPSetItem) =>
  line.anPvexcise
    ? [
        {
          acKey: line.acKey,
          anNo: line.anNo,
          acSetOfTax: dutyAcSetOfTax,
          acBaseType: 'V',
          acCurrency: 'EUR',
          anValue: anExciseValue ?? 0,
          anValuePercent: anExcisePercent ?? 0,
          anPvvalue: line.anPvexcise,
          anPvocvalue: line.anPvexcise,
        },
      ]
    : [];
