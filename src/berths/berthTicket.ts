/*
 * Lays out the receipt of a berth invoice, both the bill handed over on concluding and a later
 * copy. Either kind goes through the same layout, which takes what differs, such as prices, totals
 * and the grouping of taxes, from a Form. A ticket is a function of the paper, so nothing is laid
 * out before the paper is known. Amounts come from the saved invoice and are at most summed or
 * subtracted; the exception is the copy's unit price, which is computed here.
 */
import { formatQuantity } from '../documents/formatQuantity.ts';
import { onFiscalClock } from '../fiscal/fiscalTime.ts';
import { fiscalGroupName } from '../fiscal/paymentNames.ts';
import type { Paper } from '../printing/columns.ts';
import { existing } from '../printing/papers/existing.ts';
import { onPaper } from '../printing/papers/onPaper.ts';
import { issueTime } from '../printing/papers/printedMove.ts';
import { bold, type Content, columns, enlarged, feed, line, row, rule, spacedRow, type Ticket } from '../printing/ticket.ts';
import { issuerHead } from '../printing/tickets/issuerHead.ts';
import { dateTimeOn, joined, largeSum } from '../printing/tickets/parts.ts';
import type { QOJInvoicePDFQuery, THeMovePDFQuery } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import type { DocumentType, User } from '../session/user.ts';
import { readDateTime } from '../text/dates.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { formatMoney, formatNumber } from '../text/format.ts';
import { groupBy } from '../text/records/groupBy.ts';
import { roundToCents, sum } from '../text/round.ts';
import { truthy } from '../text/strings.ts';
import { endCustomer } from './issuedInvoice.ts';

interface Settings {
  type: DocumentType;
  user: Pick<User, 'companySettings'>;
}

/**
 * What the layout reads of a line; the answers of both queries must fit it. The optional acVatcode
 * and acDescr are read by the copy's form alone.
 */
interface Line {
  acName: string | null;
  acNote: string | null;
  acVatcode?: string | null;
  anQty: number;
  anPrice: number;
  anRebate: number;
  anPvforPay: number;
  anPvocvat: number;
  anPvexcise: number;
  acIdentNavigation: { acClassif: string | null; acDescr?: string | null } | null;
  acVatcodeNavigation: { anVat: number } | null;
}

type Shared =
  'acKey' | 'acReceiver' | 'acNote' | 'adDateTimePrint' | 'adTimeIns' | 'acDept' | 'acDoc1' | 'acCurrency' | 'anValue' | 'anDiscount';
type Saved = NonNullable<QOJInvoicePDFQuery['qOJInvoicePDF']>;

/**
 * The common shape of the invoice in both answers. A required field added here has to be asked for
 * in both queries.
 */
interface Invoice extends Pick<Saved, Shared | 'anVat' | 'anForPay' | 'anNoteClerkNavigation' | 'acPayMethodNavigation'> {
  /** Which copy it is. */
  anFieldNB?: number | null;
  acReceiverNavigation: Pick<NonNullable<Saved['acReceiverNavigation']>, 'acPin' | 'acAddress' | 'acPostNavigation'> | null;
  tHeMoveItem: readonly (Line | null)[] | null;
}

/** The differences between the bill that the customer gets at once and a later copy of it. */
interface Form {
  /**
   * Without this the ticket has no row for the number of the copy.
   */
  copy?: (invoice: Invoice) => number;
  name: (line: Line) => string | null;
  /**
   * For one unit: the issued bill shows it as saved, the copy with the rebate taken off and VAT
   * added.
   */
  price: (line: Line) => number;
  totals: (invoice: Invoice, excise: number) => Content;
  toPay: (invoice: Invoice, paper: Paper) => Content;
  /** Lines of one group are one row of the taxes. */
  taxOf: (line: Line) => unknown;
  money: (amount: number) => string;
}

const issuedForm: Form = {
  name: ({ acName }) => acName,
  price: ({ anPrice }) => anPrice,
  totals: ({ anDiscount, anVat }) => [
    !!anDiscount && row(onPaper('rebate'), formatNumber(anDiscount)),
    !!anVat && row(onPaper('VAT'), formatNumber(anVat)),
  ],
  toPay: ({ anForPay }) => enlarged({ height: 1 }, row(onPaper('to_pay'), formatMoney(anForPay))),
  // The rate itself is the key. Lines without a VAT record share the key undefined, and their row
  // shows 0%.
  taxOf: ({ acVatcodeNavigation }) => acVatcodeNavigation?.anVat,
  money: (amount) => formatMoney(amount),
};

const copyForm: Form = {
  // Falls back to 0, so a copy has this row even when no number was saved.
  copy: ({ anFieldNB }) => anFieldNB ?? 0,
  name: ({ acName, acIdentNavigation }) => acIdentNavigation?.acDescr?.trim() || acName,
  // Takes off the rebate first and then adds VAT: 100 less 10% is 90, and with 25% VAT it is
  // 112.5. A line without a VAT record counts as 0%.
  price: ({ anPrice, anRebate, acVatcodeNavigation }) => anPrice * (1 - anRebate / 100) * (1 + (acVatcodeNavigation?.anVat ?? 0) / 100),
  // The saved VAT is treated as including the excise, which has a row of its own further down, so
  // it is subtracted here. The difference is rounded before the test for zero; otherwise a tiny
  // remainder of the subtraction would print a VAT row of 0.
  totals: ({ anValue, anDiscount, anVat }, excise) => [
    !!anDiscount && row(onPaper('with_rebate'), formatNumber(anValue - anDiscount)),
    !!roundToCents(anVat - excise) && row(onPaper('VAT'), formatNumber(anVat - excise)),
  ],
  toPay: ({ anForPay, acCurrency }, paper) => largeSum('to_pay', anForPay, acCurrency ?? '', paper),
  // The code is the key, so two codes with the same rate get a row each.
  taxOf: ({ acVatcode }) => acVatcode,
  money: (amount) => formatNumber(amount),
};

/** The bill that the customer gets when the invoice is concluded. */
export const issuedTicket =
  (saved: THeMovePDFQuery, settings: Settings): Ticket =>
  (paper) =>
    written(existing(saved.singleTHeMove), saved, issuedForm, settings, paper);

/** Another one, of an invoice that the server has. */
export const copyTicket =
  (saved: QOJInvoicePDFQuery, settings: Settings): Ticket =>
  (paper) =>
    written(existing(saved.qOJInvoicePDF), saved, copyForm, settings, paper);

/**
 * What both answers carry beside the invoice. The fiscal record can be null, and then there is no
 * fiscal number to show.
 */
type Rest = Pick<THeMovePDFQuery | QOJInvoicePDFQuery, 'tHeMoveItemExciseOuts'> & {
  singleVHeMoveFiscalisation: { acHrfiskalNumber: string | null } | null;
};

/**
 * Builds the content from top to bottom. A part that doesn't apply stays in the list as false, and
 * groups of rows are nested lists, so the order of this array is the order on paper.
 */
function written(
  invoice: Invoice,
  { singleVHeMoveFiscalisation: fiscal, tHeMoveItemExciseOuts: exciseEntries }: Rest,
  form: Form,
  { type, user }: Settings,
  paper: Paper,
): Content {
  const lines = withoutNulls(invoice.tHeMoveItem);
  // Rounded before it decides about the excise row: 0.1 + 0.2 - 0.3 isn't exactly zero in floating
  // point and would print a row without an amount.
  const excise = roundToCents(sum(lines.map(({ anPvexcise }) => anPvexcise)));
  // A group's row shows the rate of its first line, so the key has to keep different rates apart.
  const taxes = groupBy(lines, form.taxOf);
  // Entries without a tax code are dropped here. That way each group has a code to fall back on
  // when its tax has no name.
  const duties = groupBy(
    (exciseEntries ?? []).flatMap((entry) => (entry?.acSetOfTaxNavigation?.acSetOfTax ? entry : [])),
    ({ acSetOfTaxNavigation: duty }) => duty?.acSetOfTax,
  );
  const dutyRow = columns([{}, { width: 13, align: 'right' }]);
  // adDate is blanked so that issueTime can't answer with it. If it finds no time, the moment of
  // printing is shown instead.
  const issuedAt = issueTime({ ...invoice, adDate: null });
  const { acName: firstName, acSurname } = invoice.anNoteClerkNavigation ?? {};
  return [
    issuerHead(user),
    rule,
    bold(row(onPaper('invoice'), fiscal?.acHrfiskalNumber)),
    row(onPaper('internal_number'), asReadableKey(invoice.acKey, user.companySettings)),
    !!form.copy && bold(row(onPaper('copy_number'), String(form.copy(invoice)))),
    row(onPaper('date_of_issue'), dateTimeOn(paper, onFiscalClock(issuedAt ? readDateTime(issuedAt) : new Date()))),
    row(onPaper('port'), invoice.acDept),
    customer(invoice),
    row(onPaper('vessel'), invoice.acDoc1),
    rule,
    line(onPaper('name')),
    spacedRow(onPaper('quantity'), onPaper('price'), onPaper('VAT'), onPaper('total')),
    line(onPaper('note')),
    rule,
    lines.map((entry, index) => [
      line(`${index + 1}. ${form.name(entry)?.trim() ?? ''}`),
      spacedRow(
        formatQuantity(entry.anQty, type),
        formatNumber(form.price(entry)),
        formatNumber(entry.acVatcodeNavigation?.anVat ?? 0, { suffix: '%' }),
        formatNumber(entry.anPvforPay),
      ),
      truthy(entry.acNote) && line(entry.acNote),
    ]),
    rule,
    row(onPaper('total'), formatNumber(invoice.anValue)),
    form.totals(invoice, excise),
    !!excise && row(onPaper('excises_and_special_taxes_short'), formatNumber(excise)),
    form.toPay(invoice, paper),
    rule,
    line(onPaper('pay_method')),
    row(fiscalGroupName(invoice.acPayMethodNavigation?.acFiscalGroup?.trim() || 'T', { text: onPaper }), form.money(invoice.anForPay)),
    rule,
    row(onPaper('tax'), onPaper('base_for_vat'), onPaper('VAT')),
    [...taxes.values()].map((group) => {
      const vat = sum(group.map(({ anPvocvat }) => anPvocvat));
      // What is paid includes VAT and excise, so both come off: 13.00 with 0.50 excise and 2.50
      // VAT leaves a base of 10.00.
      const base = sum(group.map(({ anPvforPay, anPvexcise }) => anPvforPay - anPvexcise)) - vat;
      return row(formatNumber(group[0]?.acVatcodeNavigation?.anVat ?? 0, { suffix: '%' }), form.money(base), form.money(vat));
    }),
    rule,
    duties.size > 0 && [
      [...duties].map(([code, entries]) =>
        dutyRow(entries[0].acSetOfTaxNavigation?.acName ?? code, formatMoney(sum(entries.map(({ anPvvalue }) => anPvvalue)))),
      ),
      rule,
    ],
    row(onPaper('clerk'), joined(firstName, acSurname)),
    line(''),
    closing(lines),
    feed(3),
  ];
}

/** The customer. A guest without a record in the ERP stands in the note, as the clerk wrote them down. */
function customer({ acReceiver, acNote, acReceiverNavigation: record }: Invoice): Content {
  // The end customer is nobody in particular and counts as unnamed, just like an empty receiver.
  const isNamed = truthy(acReceiver) && acReceiver !== endCustomer;
  // A missing note becomes an empty list, and then even the heading is left out.
  const note = acNote?.split('\n').filter(truthy) ?? [];
  if (!isNamed) return note.length > 0 && [bold(line(onPaper('customer'))), note.map((text) => line(text.trim()))];
  const { acPostNavigation: post, acAddress, acPin } = record ?? {};
  // The address hangs on the post record: without one the row is left out, even if acAddress is
  // filled.
  const address = post && joined(acAddress, post.acPost, post.acName);
  return [
    bold(line(onPaper('customer'))),
    line(acReceiver.trim()),
    !!address && line(address),
    truthy(acPin) && line(`${onPaper('pin')}: ${acPin.trim()}`),
  ];
}

/**
 * Just the stem, so that different endings match: Sidrište and Sidrišta both contain it. Upper and
 * lower case matter.
 */
const anchorage = 'Sidrišt';

/** Warnings at the end, in the languages of the guests. */
function closing(lines: readonly Line[]): Content {
  // One matching line is enough for either notice. The VAT exemption needs a rate of exactly 0: a
  // line without a VAT record doesn't bring it, although its tax row shows 0%.
  return [
    line('VAŽNO! MOLIMO ČUVAJTE RAČUN'),
    line('IMPORTANT! PLEASE, KEEP THIS RECEIPT'),
    lines.some(({ acIdentNavigation }) => acIdentNavigation?.acClassif?.includes(anchorage)) && [
      line(''),
      line('VAŽNO / IMPORTANTE / IMPORTANT'),
      line('Siguran privez za vjetrove < 15 m/s i visnu vala < 1m. U slučaju jačih vjetrova i valova, napustite vez!'),
      line("Ormeggio sicuro per venti <15 m / se altezza delle onde <1 m. In caso di forte vento e onde, lasciare l'ormeggio!"),
      line('Safe berth for winds <15 m / s and wave height <1m. In case of strong winds and waves, leave the berth!'),
    ],
    lines.some(({ acVatcodeNavigation }) => acVatcodeNavigation?.anVat === 0) && [line(''), line(onPaper('qoj_invoice_VAT_exemption'))],
  ];
}
