import { isDeliveryNote, sumTitle } from '../../documents/documentTypes.ts';
import { formatQuantity } from '../../documents/formatQuantity.ts';
import { rebateWords } from '../../documents/prices/rebateWords.ts';
import { lineTotal } from '../../documents/prices/savedLines.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatDate, formatDateTime, formatNumber } from '../../text/format.ts';
import { documentTitle } from '../papers/documentTitle.ts';
import { onPaper } from '../papers/onPaper.ts';
import { bold, type Content, feed, line, row, rule, spacedRow, type Ticket } from '../ticket.ts';
import { moveTotals } from './moveTotals.ts';
import {
  bottomText,
  companyHead,
  correction,
  joined,
  labelled,
  largeSum,
  lineDetails,
  noteOf,
  signedBelow,
  type TicketSettings,
} from './parts.ts';
import { fiscalPart, paidBy, paymentCode, type Receipt, receiptOf, taxes } from './receipt.ts';

/** An invoice or a delivery note on paper of 58 and 80 mm. */
export const narrowInvoice =
  (saved: THeMovePDFQuery, settings: TicketSettings): Ticket =>
  (paper) => {
    const receipt = receiptOf(saved, settings, paper);
    return [
      companyHead(settings, paper),
      heading(receipt),
      parties(receipt),
      goodsPart(receipt),
      amounts(receipt),
      taxes(receipt),
      noteOf(receipt.move),
      fiscalPart(receipt),
      row(onPaper('clerk'), receipt.clerk),
      signedBelow(settings, paper),
      receipt.isTransfer && receipt.paymentSlip && [paymentCode(receipt), feed(2)],
      bottomText(settings),
      feed(3),
    ];
  };

function heading(receipt: Receipt): Content {
  const { move, type, number, internalNumber, issuedOnPaper, isTransfer, paper } = receipt;
  const titleNumber = isDeliveryNote(type) && !type.printDocumentTitleOverride?.trim() ? internalNumber : number;
  return [
    isTransfer && [bold(line(onPaper('data_for_payment'))), rule, row(onPaper('call_to_number'), number), row(onPaper('model'), '00')],
    rule,
    bold(paper === 'small 58 mm' ? line(`${documentTitle(type)}: ${titleNumber}`) : row(documentTitle(type), titleNumber)),
    row(onPaper('internal_number'), internalNumber),
    correction(receipt, type),
    move.adDate && row(onPaper('date'), formatDate(move.adDate)),
    move.adDateTimePrint && row(onPaper('date_of_issue_short'), formatDateTime(issuedOnPaper).replaceAll(' ', '')),
    (isTransfer || type.functionality === 'INVOICE_DELIVERY_NOTES') && row(onPaper('currencyDate'), formatDate(move.adDateDue)),
  ];
}

function parties({ move, type }: Receipt): Content {
  const { acReceiverNavigation: customer, acPrsn3Navigation: recipient } = move;
  // Consumers aren't named on their receipts.
  if (type.isRetail && customer?.acWayOfSale === 'K') return;
  const [customerCode = '', recipientCode = ''] = [move.acReceiver?.trim(), move.acPrsn3?.trim()];
  const place = customer?.acPostNavigation;
  return [
    customerCode && [
      bold(line(onPaper('customer'))),
      line(partyName(customerCode, customer?.acName2, type)),
      place && unlessEmpty(joined(customer.acAddress, place.acPost, place.acName)),
    ],
    customer?.acPin?.trim() && line(labelled('pin', customer.acPin.trim())),
    recipientCode !== customerCode && [
      recipientCode && [bold(line(onPaper('recipient'))), line(partyName(recipientCode, recipient?.acName2, type))],
      unlessEmpty(joined(recipient?.acAddress, recipient?.acPost, recipient?.acPostNavigation?.acName)),
    ],
  ];
}

const partyName = (code: string, name: string | null | undefined, { showCustomersAcName2OnThermalPrint }: DocumentType) =>
  showCustomersAcName2OnThermalPrint && name?.trim() ? `${name.trim()} (${code})` : code;

const unlessEmpty = (text: string) => text && line(text);

const goodsPart = ({ lines, type, paper }: Receipt): Content => [
  rule,
  line(onPaper('name')),
  spacedRow(
    onPaper('price'),
    onPaper(rebateWords(type).rebate),
    onPaper(paper === 'small 58 mm' ? 'quantity_short' : 'quantity'),
    onPaper('total'),
  ),
  line(onPaper('note')),
  line(onPaper('barcode')),
  rule,
  lines.map((goods, index) => [
    line(`${index + 1}. ${goods.acName?.trim() ?? ''}`),
    spacedRow(
      formatNumber(type.isRetail ? goods.anRtprice : goods.anPrice),
      `${formatNumber(goods.anRebate)}%`,
      formatQuantity(goods.anQty, type),
      formatNumber(lineTotal(goods, type)),
    ),
    type.functionality !== 'INVOICES' && unlessEmpty(joined(goods.acIdentNavigation?.acCode)),
    lineDetails(goods.acNote, goods.tHeMoveItemSerialNo, type),
  ]),
  rule,
];

const amounts = (receipt: Receipt): Content => [
  moveTotals(receipt, receipt.type, receipt.paper).map(([label, amount]) => row(onPaper(label), formatNumber(amount))),
  largeSum(sumTitle(receipt.type), receipt.move.anForPay, receipt.currency, receipt.paper),
  rule,
  receipt.isPaid && [line(onPaper('pay_method')), row(paidBy(receipt), receipt.money(receipt.move.anForPay)), rule],
];
