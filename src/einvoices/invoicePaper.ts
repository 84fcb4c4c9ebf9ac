/*
 * Describes an e-invoice as a sheet of A4: heading and references beside the dates, then the cards
 * of both parties, the payment, the table of lines and the sums. `invoicePaper` only builds a
 * structure of nodes, with the small helpers at the end making the cards and rows. A missing fact
 * becomes either a dash or a falsy entry that stays in the content and prints nothing.
 */
import type { A4Paper, Content, Node } from '../pdf/a4.ts';
import { gap, inShares, lineTable, small } from '../pdf/elements.ts';
import { formatDate, formatNumber } from '../text/format.ts';
import { roundToSensible } from '../text/round.ts';
import { byKey, useLanguage } from '../text/texts.ts';
import { invoiceType, paymentMeans } from './codeNames.ts';
import type { EInvoiceData, EInvoiceParty } from './invoiceXml.ts';
import { payable } from './payable.ts';

type Text = string | undefined;

/**
 * An e-invoice on paper, for those that came without a PDF of their own. All its widths are fixed: a stranger's word without end would push the
 * amounts off the sheet.
 */
export function invoicePaper(invoice: EInvoiceData): A4Paper {
  // Taken once through `getState`, outside of any component: the paper keeps the language that was
  // chosen when it was built.
  const { language } = useLanguage.getState();
  // Gives `false` for a missing number, but a text for zero. So a prepaid amount of 0 is printed
  // as 0,00, while one that the file doesn't tell leaves no row.
  const amount = (value: number | undefined) => value !== undefined && formatNumber(value);
  // For quantities, prices and base quantities, which may have more decimals than a sum of money:
  // 0.4525 must not lose its last digits.
  const exactly = (value: number | undefined) => value !== undefined && formatNumber(value, { exact: true });
  const day = (value: Text) => (value ? formatDate(value, language) : undefined);
  const { payment, totals, lines, taxSubtotals, taxCurrency, currency } = invoice;

  const order = told([
    [byKey('order_reference'), invoice.orderReference],
    [byKey('buyer_reference'), invoice.buyerReference],
    [byKey('project_reference'), invoice.projectReference],
    [byKey('contract_reference'), invoice.contractReference],
  ]);
  const terms = told([
    [byKey('due_date'), day(invoice.dueDate)],
    [byKey('tax_point_date'), day(invoice.taxPointDate)],
    [byKey('tax_point_date_code'), invoice.taxPointDateCode],
    ['ProfileID', invoice.profileId],
    [byKey('currency'), currency],
    [byKey('tax_currency'), taxCurrency],
  ]);
  // `always` keeps a row whose value is missing, with a dash in its place; the other rows vanish.
  // The VAT in the tax currency appears only when that currency differs from the invoice's, or the
  // same amount would stand there twice.
  const sums: (readonly [label: string, value: string | false, always?: boolean])[] = [
    [byKey('line_net_amount'), amount(totals.lineExtensionAmount)],
    [byKey('vat_base'), amount(totals.taxExclusiveAmount), true],
    [byKey('vat_amount'), amount(totals.taxAmount), true],
    [`${byKey('vat_amount')} (${taxCurrency})`, !!taxCurrency && taxCurrency !== currency && amount(totals.taxAmountInTaxCurrency)],
    [byKey('total'), amount(totals.taxInclusiveAmount), true],
    [byKey('prepaid_amount'), amount(totals.prepaidAmount)],
    [byKey('rounding_amount'), amount(totals.roundingAmount)],
    [byKey('payable_amount'), amount(payable(totals)), true],
    [byKey('allowance_total'), amount(totals.allowanceTotalAmount)],
    [byKey('charge_total'), amount(totals.chargeTotalAmount)],
  ];

  // The number in front of each piece of `inShares` is its part of the width, so 49, 2 and 49
  // leave a narrow gap between the two parties. The payment's own due date goes before that of the
  // invoice.
  return {
    fontSize: 10,
    foot: { text: byKey('xml_pdf_footer'), fontSize: 9, margin: [0, 10, 0, 0] },
    content: [
      inShares(
        [
          3,
          [
            { text: invoiceType(invoice) ?? byKey('invoice_type_invoice'), bold: true, fontSize: 16 },
            invoice.invoiceNumber,
            ...order,
            invoice.note,
          ],
        ],
        [2, { stack: [day(invoice.issueDate), invoice.issueTime, ...terms], alignment: 'right' }],
      ),
      gap(12),
      inShares([49, partyCard(byKey('supplier'), invoice.supplier)], [2, ''], [49, partyCard(byKey('buyer'), invoice.buyer)]),
      gap(12),
      card(byKey('payment'), [
        row(byKey('payment_means'), paymentMeans(payment.meansCode)),
        row(
          `${byKey('payment_model')} / ${byKey('payment_call_number')}`,
          [payment.channelCode, payment.paymentId].filter(Boolean).join(' / '),
        ),
        row(byKey('iban'), payment.payeeAccount),
        !!invoice.paymentTermsNote && row(byKey('payment_terms_note'), invoice.paymentTermsNote),
        row(byKey('payment_due'), day(payment.dueDate ?? invoice.dueDate)),
        !!payment.instructionNote && row(byKey('note'), payment.instructionNote),
      ]),
      gap(12),
      lines.length
        ? lineTable(
            [
              { title: '#', width: 28, cell: (_, index) => `${index + 1}` },
              { title: byKey('description'), width: 186, cell: ({ name }) => name ?? '-' },
              { title: byKey('quantity_short'), width: 76, align: 'right', cell: ({ quantity }) => exactly(quantity) || '-' },
              {
                title: byKey('price'),
                width: 76,
                align: 'right',
                // A price may hold for more than one piece: 0.4525 with a base quantity of 100
                // gets a second, small line saying so. Without a base quantity it counts as 1 and
                // the line is left out. The six column widths add up to 505, so a wider column has
                // to take its room from another.
                cell: ({ price, baseQuantity = 1 }) => [
                  exactly(price) || '-',
                  baseQuantity !== 1 && small(byKey('price_for_x', formatNumber(baseQuantity, { exact: true }))),
                ],
              },
              { title: byKey('value'), width: 76, align: 'right', cell: ({ lineExtensionAmount }) => amount(lineExtensionAmount) || '-' },
              {
                title: `${byKey('VAT')}%`,
                width: 63,
                align: 'right',
                // Compared with `undefined` because 0 % is a real rate and must not turn into a
                // dash.
                cell: ({ taxPercent }) => (taxPercent === undefined ? '-' : `${amount(taxPercent)} %`),
              },
            ],
            lines,
            { titlesAlignedAsCells: true },
          )
        : byKey('no_items_found'),
      gap(12),
      inShares(
        [1, ''],
        [
          1,
          card(byKey('total'), [
            ...sums.map(([label, value, always]) => (value || always) && row(label, value || undefined, 1)),
            taxSubtotals.length > 0 && { text: byKey('tax_subtotals'), bold: true, margin: [0, 6, 0, 4] },
            ...taxSubtotals.map(({ percent, categoryId, taxableAmount = 0, taxAmount = 0 }) =>
              row(
                `${percent === undefined ? '-' : roundToSensible(percent, 0)}% ${categoryId ?? ''}`.trim(),
                `${amount(taxableAmount)} -> ${amount(taxAmount)}`,
                1,
              ),
            ),
          ]),
        ],
      ),
    ],
  };
}

/**
 * A fact without a value stays in the list as a falsy entry, so that no label is printed with
 * nothing behind it.
 */
const told = (facts: readonly [label: string, value: Text][]) => facts.map(([label, value]) => value && `${label}: ${value}`);

/**
 * A table of a single cell, since that is what carries the frame and the inner margins. `content`
 * may hold falsy entries.
 */
const card = (title: string, content: readonly Content[]): Node => ({
  table: {
    widths: ['100%'],
    body: [[{ stack: [{ text: title, bold: true, fontSize: 11, margin: [0, 0, 0, 6] }, ...content], margin: [8, 8, 8, 8] }]],
  },
  look: 'box',
});

/**
 * The title is printed even when nothing is known about the party, because the reader gives an
 * object for an absent one too.
 */
const partyCard = (title: string, { name, taxId, endpointId, address, email }: EInvoiceParty) =>
  card(title, [name, taxId && `OIB: ${taxId}`, endpointId && `Endpoint: ${endpointId}`, address, email]);

/**
 * The label has one share of the width against three for the value; the sums pass 1 to get two
 * halves. Only `undefined` becomes a dash: a payment with neither model nor call number joins to
 * an empty text and leaves its place blank.
 */
const row = (label: string, value: Text, share = 3): Node => inShares([1, { text: label, bold: true }], [share, value ?? '-']);
