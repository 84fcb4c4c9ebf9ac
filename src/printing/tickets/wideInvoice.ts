/*
 * Lays out an invoice or delivery note as tables that span the 92 letters of a line on 112 mm
 * paper. One receipt is made from the saved move and handed to the heading, goods, amounts, taxes
 * and codes, so that they agree on currency, way of paying and number. The company's texts and the
 * signature come straight from the settings. The fixed widths fit this paper alone; on another one
 * they would be refused.
 */
import { isBill, isCreditNote, sumTitle } from '../../documents/documentTypes.ts';
import { formatQuantity } from '../../documents/formatQuantity.ts';
import { rebateWords } from '../../documents/prices/rebateWords.ts';
import { lineTotal } from '../../documents/prices/savedLines.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { formatDate, formatDateTime, formatNumber } from '../../text/format.ts';
import { documentTitle, kindTitle } from '../papers/documentTitle.ts';
import { onPaper } from '../papers/onPaper.ts';
import { type Content, columns, enlarged, feed, line, row, rule, type Ticket, title } from '../ticket.ts';
import { moveTotals } from './moveTotals.ts';
import {
  bottomText,
  companyFoot,
  companyHead,
  correction,
  halves,
  labelled,
  lineDetails,
  noteOf,
  partiesSideBySide,
  signedAtRight,
  type TicketSettings,
} from './parts.ts';
import { fiscalPart, paidBy, paymentCode, type Receipt, receiptOf, taxes } from './receipt.ts';

/** An invoice or a delivery note on paper of 112 mm, which leaves room for a table. */
export const wideInvoice =
  (saved: THeMovePDFQuery, settings: TicketSettings): Ticket =>
  (paper) => {
    const receipt = receiptOf(saved, settings, paper);
    // Made ahead of the list so that the rule below the codes is printed only if there are codes.
    const codes = fiscalPart(receipt);
    return [
      companyHead(settings, paper),
      heading(receipt),
      goodsPart(receipt),
      amounts(receipt),
      taxes(receipt),
      noteOf(receipt.move),
      codes && [codes, rule],
      signedAtRight(settings),
      paymentCode(receipt),
      companyFoot(settings),
      bottomText(settings),
      feed(3),
    ];
  };

/**
 * The parties come in pairs of code and record, as the code stands in for a missing name. A credit
 * note has no due date, but its row stays, with the left half empty, because the clerk stands on
 * the right.
 */
function heading(receipt: Receipt): Content {
  const { move, type, number, internalNumber, issuedOnPaper, clerk } = receipt;
  return [
    title(`${documentTitle(type)} ${number}`),
    correction(receipt, type),
    partiesSideBySide([move.acReceiver, move.acReceiverNavigation], [move.acPrsn3, move.acPrsn3Navigation]),
    halves(labelled('date', formatDate(move.adDate)), `${isBill(type) ? onPaper('invoice') : kindTitle(type)}: ${number}`),
    halves(labelled('date_of_issue', formatDateTime(issuedOnPaper)), labelled('internal_number', internalNumber)),
    halves(isCreditNote(type) ? '' : labelled('currencyDate', formatDate(move.adDateDue)), labelled('clerk', clerk)),
    rule,
  ];
}

/**
 * The widths add up to 87, and the five blanks between them make 92, the whole line. Widening one
 * column means narrowing another, or the row is refused for not matching the paper.
 */
const lineTable = columns(
  [{ width: 48 }, { width: 12, align: 'right' }, { width: 3, align: 'right' }, { width: 7 }, { width: 7 }, { width: 10, align: 'right' }],
  ' ',
);

/**
 * Retail documents show the price with VAT: 40 at 25 % prints as 50. Barcode, note and serial
 * numbers follow below the row, each only if present.
 */
const goodsPart = ({ lines, type }: Receipt): Content => [
  lineTable(
    onPaper('name'),
    onPaper('quantity'),
    onPaper('unit_of_measure_short'),
    onPaper(rebateWords(type).rebate),
    onPaper('price'),
    onPaper('total'),
  ),
  lines.map((goods, index) => [
    lineTable(
      `${index + 1}. ${goods.acName?.trim() ?? ''}`,
      formatQuantity(goods.anQty, type),
      goods.acUm,
      `${formatNumber(goods.anRebate)}%`,
      formatNumber(type.isRetail ? goods.anPrice * (1 + goods.anVat / 100) : goods.anPrice),
      formatNumber(lineTotal(goods, type)),
    ),
    goods.acIdentNavigation?.acCode?.trim() && line(labelled('barcode', goods.acIdentNavigation.acCode)),
    lineDetails(goods.acNote, goods.tHeMoveItemSerialNo, type),
  ]),
];

/**
 * These add up to 92 without blanks between them. The first three only push the label to the 57th
 * letter, and the label has 22 letters before the amount.
 */
const totalTable = columns([{ width: 19 }, { width: 19 }, { width: 18 }, { width: 22 }, { width: 14, align: 'right' }]);
const total = (label: string, amount: number) => totalTable('', '', '', label, formatNumber(amount));

/**
 * The large sum is doubled in height only, since a greater width would halve the letters in a line
 * and the table would no longer fit. A move without a fiscal group counts as a transfer on this
 * paper, so it also gets the row with the payment data if its type asks for money.
 */
function amounts(receipt: Receipt): Content {
  const { move, type, currency, money, number, isPaid, isTransfer } = receipt;
  return [
    moveTotals(receipt, type, receipt.paper).map(([label, amount]) => total(onPaper(label), amount)),
    enlarged({ height: 1 }, total(`${onPaper(sumTitle(type))} (${currency})`, move.anForPay)),
    rule,
    isPaid && [row(onPaper('pay_method'), paidBy(receipt), money(move.anForPay)), rule],
    isTransfer && [row(onPaper('data_for_payment'), labelled('model', '00'), labelled('call_to_number', number)), rule],
  ];
}
