import { unitPriceBeforeRebate } from '../../documents/prices/savedLines.ts';
import type { DocumentType } from '../../session/user.ts';
import { sum } from '../../text/round.ts';
import type { TextKey } from '../../text/texts.ts';
import type { Paper } from '../columns.ts';
import type { PrintedMove } from '../papers/printedMove.ts';

type Total = [label: TextKey, amount: number];

/**
 * The totals above the amount to pay. For consumers, receipts on 58 and 80 mm count in another way than the others, and each is right: people
 * compare a receipt with earlier ones from the same printer.
 */
export function moveTotals(printed: PrintedMove, { isRetail }: Pick<DocumentType, 'isRetail'>, paper: Paper): Total[] {
  const { move, exciseTotal } = printed;
  return [
    ...(isRetail ? retailTotals(printed, paper) : wholesaleTotals(printed)),
    ['VAT', move.anVat - exciseTotal],
    ...when(exciseTotal, 'excises_and_special_taxes_short'),
  ];
}

const wholesaleTotals = ({ move }: PrintedMove): Total[] => [
  ['total', move.anValue],
  ['rebate', move.anDiscount],
  ['with_rebate', move.anValue - move.anDiscount],
];

function retailTotals({ move, lines, exciseTotal }: PrintedMove, paper: Paper): Total[] {
  if (countsExcise(paper)) {
    const discount =
      move.anDiscount && sum(lines.map((line) => ((unitPriceBeforeRebate(line) ?? line.anRtprice) * line.anQty * line.anRebate) / 100));
    return [['total', move.anValue + exciseTotal], ...when(discount, 'discount')];
  }
  const value = sum(lines.map(({ anQty, anPrice }) => anQty * anPrice));
  const discount = sum(lines.map(({ anQty, anPrice, anRebate, anVat }) => (anRebate / 100) * anQty * anPrice * (1 + anVat / 100)));
  return [['total', value], ...when(discount, 'discount')];
}

const countsExcise = (paper: Paper) => paper === '58 mm' || paper === '80 mm';

const when = (amount: number, label: TextKey): Total[] => (amount ? [[label, amount]] : []);
