/*
 * Turns a parsed invoice into one column of cards: header, supplier, buyer and payment, then notes
 * if there are any, the items and the totals. Functions map parts of the invoice to lists of
 * facts, plain data with a text key and a formatted value, and a single component decides which
 * facts appear and how a missing one looks. The mapping functions therefore pass gaps on as
 * undefined instead of filtering. Only the scrolling element is kept as state; the rest follows
 * from the invoice and the language.
 */
import { type ReactNode, useState } from 'react';
import { formatDate, formatNumber } from '../text/format.ts';
import { roundToSensible } from '../text/round.ts';
import { truthy } from '../text/strings.ts';
import { byKey, type TextKey, useLanguage } from '../text/texts.ts';
import { classes } from '../ui/classes.ts';
import { CardGrid } from '../ui/lists/CardGrid.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { ListItemBodyText, ListItemHeaderText } from '../ui/rows/textBlocks.tsx';
import { invoiceType, paymentMeans } from './codeNames.ts';
import css from './InvoiceOverview.module.css';
import type { EInvoiceData, EInvoiceLine, EInvoiceParty } from './invoiceXml.ts';
import { payable } from './payable.ts';

/**
 * A missing value has to be undefined, not a dash or a made-up text: whether the fact is left out
 * or shown as a dash is decided when the list is drawn.
 */
interface Fact {
  label: TextKey;
  value: string | undefined;
  /** Stands small below the label. */
  more?: string;
  /** Most facts are only mentioned when the invoice tells them. */
  always?: boolean;
  /** A long one has a row of its own. */
  wide?: boolean;
}

/** All that an e-invoice says, for reading. It may have thousands of lines, so only the cards in sight are drawn. */
export function InvoiceOverview({ invoice }: { invoice: EInvoiceData }) {
  // State and not a ref: the element doesn't exist during the first render, and setting it causes
  // a second one in which the grid receives it.
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);
  const { lines, note, paymentTermsNote } = invoice;
  // The grid knows the cards by their position alone, so count and order come from this one array.
  // Three lines without notes make 4 + 1 + 3 + 1 = 9 cards; a note of either kind makes it 10. The
  // elements created here are cheap, as a card's own component runs only once the grid draws it.
  const cards = [
    <Section key="header" title="invoice_overview" id="einvoice-header" facts={headerFacts(invoice)} />,
    <Section key="supplier" title="supplier" id="supplier" facts={partyFacts(invoice.supplier)} />,
    <Section key="buyer" title="buyer" id="buyer" facts={partyFacts(invoice.buyer)} />,
    <Section key="payment" title="payment" id="payment" facts={paymentFacts(invoice)} />,
    ...([note, paymentTermsNote].some(truthy)
      ? [
          <Section key="notes" title="note" id="notes">
            <ListItemBodyText label={byKey('note')} text={note} hideWhenEmpty />
            <ListItemBodyText label={byKey('payment_terms_note')} text={paymentTermsNote} hideWhenEmpty />
          </Section>,
        ]
      : []),
    <Section key="items" title="items" id="items">
      {lines.length === 0 && byKey('no_items_found')}
    </Section>,
    ...lines.map((line, index) => <Line key={index} line={line} number={index + 1} />),
    <Section key="totals" title="total" id="totals" facts={totalFacts(invoice)} />,
  ];
  return (
    <div ref={setScroller} className={css.overview}>
      <CardGrid count={cards.length} columns={1} scroller={scroller}>
        {(index) => cards[index]}
      </CardGrid>
    </div>
  );
}

/**
 * A section takes either facts or children. If both are given, the facts win and the children
 * aren't shown.
 */
interface SectionProps {
  title: TextKey;
  id: string;
  facts?: readonly Fact[];
  children?: ReactNode;
}

/**
 * Without facts and with empty children only the heading remains. The items card relies on this:
 * if there are lines, its child is false, and it serves as the heading for the line cards that
 * follow.
 */
const Section = ({ title, id, facts, children }: SectionProps) => (
  <ListItem
    data-testid={id}
    paddingless
    header={<ListItemHeaderText big text={byKey(title)} />}
    body={facts ? <Facts facts={facts} /> : children && <div className={css.notes}>{children}</div>}
  />
);

/**
 * The number is the position in the list, counted from 1. The line's identifier in the invoice may
 * differ and is therefore a fact of its own.
 */
const Line = ({ line, number }: { line: EInvoiceLine; number: number }) => (
  <ListItem
    data-testid={`line-${number}`}
    header={<ListItemHeaderText text={`${number}. ${line.name ?? byKey('XML_item')}`} />}
    body={<Facts facts={lineFacts(line)} />}
  />
);

/**
 * An undefined value is dropped, unless the fact is marked to be shown always; then a dash stands
 * for it. The label is also the React key, so a list must not have the same label twice.
 */
const Facts = ({ facts }: { facts: readonly Fact[] }) => (
  <div className={css.facts}>
    {facts
      // An empty text counts as missing.
      .filter(({ value, always }) => (value === undefined ? always : value.trim()))
      .map(({ label, value, more, wide }) => (
        <div key={label} className={classes(wide && css.wide)}>
          <ListItemBodyText label={byKey(label)} text={value ?? '-'} description={more} />
        </div>
      ))}
  </div>
);

/**
 * Read from the store directly and not through the hook, so that plain functions such as the ones
 * below can use it.
 */
const language = () => useLanguage.getState().language;

/**
 * Only undefined counts as missing. Zero is an amount that the invoice states, so it is formatted
 * and shown.
 */
const amount = (value: number | undefined, look?: { suffix?: string; exact?: boolean }) =>
  value === undefined ? undefined : formatNumber(value, look);
/**
 * For quantities and prices, where the usual format could hide digits that matter for the line's
 * value.
 */
const exactly = (value: number | undefined) => amount(value, { exact: true });
const day = (value: string | undefined) => (value === undefined ? undefined : formatDate(value, language()));

/**
 * The copy mark has three states: true and false are shown as yes and no, and a mark that the
 * invoice doesn't have leaves no row.
 */
const headerFacts = (invoice: EInvoiceData): Fact[] => [
  { label: 'invoice_number', value: invoice.invoiceNumber, always: true },
  { label: 'einvoice_type', value: invoiceType(invoice), always: true },
  { label: 'issue_date', value: day(invoice.issueDate), always: true },
  { label: 'issue_time', value: invoice.issueTime },
  { label: 'copy_indicator', value: invoice.copyIndicator === undefined ? undefined : byKey(invoice.copyIndicator ? 'yes' : 'no') },
  { label: 'due_date', value: day(invoice.dueDate), always: true },
  { label: 'currency', value: invoice.currency, always: true },
  { label: 'tax_currency', value: invoice.taxCurrency },
  { label: 'tax_point_date', value: day(invoice.taxPointDate) },
  { label: 'tax_point_date_code', value: invoice.taxPointDateCode },
  { label: 'profile_id', value: invoice.profileId },
  { label: 'customization_id', value: invoice.customizationId, wide: true },
  { label: 'buyer_reference', value: invoice.buyerReference },
  { label: 'project_reference', value: invoice.projectReference },
  { label: 'contract_reference', value: invoice.contractReference },
  { label: 'order_reference', value: invoice.orderReference },
  { label: 'sales_order_reference', value: invoice.salesOrderId },
  { label: 'receipt_reference', value: invoice.receiptReference },
  { label: 'despatch_reference', value: invoice.despatchReference },
  { label: 'originator_reference', value: invoice.originatorReference },
  { label: 'invoiced_object_identifier', value: invoice.additionalReference },
  { label: 'accounting_cost', value: invoice.accountingCost },
];

/**
 * Without a tax number the endpoint's identifier takes its place. It keeps its own row as well, so
 * the same value then appears twice.
 */
const partyFacts = ({ name, taxId, endpointId, email, address }: EInvoiceParty): Fact[] => [
  { label: 'name', value: name, always: true },
  { label: 'oib', value: taxId ?? endpointId, always: true },
  { label: 'endpoint_id', value: endpointId },
  { label: 'email', value: email },
  { label: 'address', value: address },
];

/**
 * A due date given with the payment goes before that of the invoice: with the 10th there and the
 * 15th in the header, this card says the 10th. The order reference and the payment terms are
 * repeated from other cards, so that all that is needed to pay stands together.
 */
const paymentFacts = ({ payment, orderReference, dueDate, paymentTermsNote }: EInvoiceData): Fact[] => [
  { label: 'payment_means', value: paymentMeans(payment.meansCode), always: true },
  { label: 'payment_model', value: payment.channelCode, always: true },
  { label: 'payment_call_number', value: payment.paymentId, always: true },
  { label: 'order_reference', value: orderReference },
  { label: 'iban', value: payment.payeeAccount, always: true },
  { label: 'payment_due', value: day(payment.dueDate ?? dueDate), always: true },
  { label: 'note', value: payment.instructionNote },
  { label: 'payment_terms_note', value: paymentTermsNote },
];

/**
 * Quantities and unit prices are shown exactly, sums in the usual format. The unit and the tax
 * category stand below their values, the category by name or else by its identifier. A description
 * that merely repeats the name is left out, as the name is already the card's heading.
 */
const lineFacts = (line: EInvoiceLine): Fact[] => [
  { label: 'line_id', value: line.id },
  { label: 'quantity', value: exactly(line.quantity), more: line.unitCode, always: true },
  { label: 'base_quantity', value: exactly(line.baseQuantity) },
  { label: 'unit_price', value: exactly(line.price), always: true },
  { label: 'value', value: amount(line.lineExtensionAmount), always: true },
  { label: 'price_base_amount', value: exactly(line.priceBaseAmount) },
  { label: 'price_discount_amount', value: exactly(line.priceDiscountAmount) },
  { label: 'tax_rate', value: amount(line.taxPercent, { suffix: '%' }), more: line.taxCategoryName ?? line.taxCategoryId, always: true },
  { label: 'tax_exemption_reason', value: line.taxExemptionReason, more: line.taxExemptionReasonCode },
  { label: 'line_code', value: line.sellersItemId },
  { label: 'buyer_item_id', value: line.buyersItemId },
  { label: 'standard_item_id', value: line.standardItemId },
  { label: 'classification_code', value: line.classificationCode },
  { label: 'allowance_amount', value: amount(line.allowanceAmount) },
  { label: 'charge_amount', value: amount(line.chargeAmount) },
  { label: 'taxable_amount', value: amount(line.taxableAmount) },
  { label: 'tax_amount', value: amount(line.taxAmount) },
  { label: 'note', value: line.note },
  { label: 'description', value: line.description === line.name ? undefined : line.description },
];

/**
 * The tax in a second currency is mentioned only if that currency is given and differs: with EUR
 * for both, the row is dropped. The payable amount is worked out from the totals by a function of
 * its own and not read here directly. The tax rates share one wide row, separated by dots; a rate
 * without percentage and base begins with "-% -", so that a gap doesn't shift the other figures.
 */
const totalFacts = ({ totals, taxSubtotals, currency, taxCurrency }: EInvoiceData): Fact[] => [
  { label: 'line_net_amount', value: amount(totals.lineExtensionAmount) },
  { label: 'vat_base', value: amount(totals.taxExclusiveAmount), always: true },
  { label: 'vat_amount', value: amount(totals.taxAmount), always: true },
  {
    label: 'vat_amount_tax_currency',
    value: taxCurrency === undefined || taxCurrency === currency ? undefined : amount(totals.taxAmountInTaxCurrency),
    more: taxCurrency,
  },
  { label: 'total', value: amount(totals.taxInclusiveAmount), always: true },
  { label: 'prepaid_amount', value: amount(totals.prepaidAmount) },
  { label: 'rounding_amount', value: amount(totals.roundingAmount) },
  { label: 'payable_amount', value: amount(payable(totals)), always: true },
  { label: 'tax_subtotals', value: taxSubtotals.length ? taxSubtotals.map(subtotalText).join(' • ') : undefined, wide: true },
  { label: 'allowance_total', value: amount(totals.allowanceTotalAmount) },
  { label: 'charge_total', value: amount(totals.chargeTotalAmount) },
];

/** The arrow stays whole at the end of a line, where its first half would be a minus. */
const subtotalText = ({ percent, taxableAmount, taxAmount }: EInvoiceData['taxSubtotals'][number]) =>
  `${percent === undefined ? '-' : roundToSensible(percent, 0)}% ${amount(taxableAmount) ?? '-'} -\u2060> ${amount(taxAmount) ?? '-'}`;
