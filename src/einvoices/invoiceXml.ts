/*
 * Turns the XML of a UBL invoice or credit note into a plain object. `readInvoice` finds the
 * document, also inside an envelope, and `invoiceData` gathers its fields, leaving parties, lines
 * and taxes to functions of their own. They reach the XML through small readers that look at
 * direct children only and accept an absent parent, so a missing branch ends in `undefined`
 * instead of an error. Numbers, dates and flags that can't be parsed end the same way. Amounts are
 * taken as the sender states them; only taxes and the allowances and charges of a line are added
 * up.
 */
import { isDate } from '../text/dates.ts';
import { sum } from '../text/round.ts';
import { truthy } from '../text/strings.ts';
import { parseXml } from './safeXml.ts';

/** An e-invoice as its XML file tells it. What the file doesn't say, or not readably, is absent. */
export type EInvoiceData = ReturnType<typeof invoiceData>;
/**
 * This type and the next follow from what the functions return: a field added there is known here
 * at once, and a removed one shows up as a type error wherever it is used.
 */
export type EInvoiceParty = ReturnType<typeof party>;
export type EInvoiceLine = ReturnType<typeof line>;

const namespaces = {
  /** Elements that hold others. */
  aggregate: 'urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2',
  /** Elements that hold a value. */
  basic: 'urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2',
};

/** Reads an invoice or credit note, also one in an envelope; nothing when it is another document. A text that is no safe XML throws. */
export function readInvoice(text: string, parser?: DOMParser): EInvoiceData | undefined {
  const root = parseXml(text, parser).documentElement;
  // Only the local name is compared, so the root may be in any namespace or none. Its children are
  // stricter: without the right namespace they aren't found.
  const isInvoice = (element: Element) => element.localName === 'Invoice' || element.localName === 'CreditNote';
  // In an envelope only the direct children are searched. Any other root is itself the candidate
  // and has to pass `isInvoice` on the next line.
  const document = root?.localName === 'StandardBusinessDocument' ? elementsIn(root).find(isInvoice) : root;
  return document && isInvoice(document) ? invoiceData(document) : undefined;
}

type Parent = Element | undefined;

/**
 * Node type 1 is an element; the white space and comments between elements are dropped. An absent
 * parent has no children, which is what lets the readers below be chained without checks.
 */
const elementsIn = (parent: Parent) => Array.from(parent?.childNodes ?? []).filter((node): node is Element => node.nodeType === 1);

/**
 * Deeper elements are left out on purpose: lines and parties have an `ID` or `Name` too, which
 * must not pass for that of the invoice.
 */
const all = (parent: Parent, name: string, namespace = namespaces.aggregate) =>
  elementsIn(parent).filter((element) => element.localName === name && element.namespaceURI === namespace);

/** The element to which the names lead, the first of each. */
const within = (parent: Parent, ...names: string[]): Parent => names.reduce<Parent>((element, name) => all(element, name)[0], parent);
/**
 * Takes the first of that name, even if it is blank and another one follows.
 */
const leaf = (parent: Parent, name: string): Parent => all(parent, name, namespaces.basic)[0];

/**
 * An absent element gives `undefined`, a blank one an empty text. The `??` chains further down
 * therefore go on only when the element is absent.
 */
const text = (parent: Parent, name: string) => readable(leaf(parent, name)?.textContent);
/**
 * Blank texts stay in the list; callers pick the first with content by `find(truthy)`.
 */
const texts = (parent: Parent, name: string) => all(parent, name, namespaces.basic).map(({ textContent }) => readable(textContent));
const attribute = (element: Parent, name: string) => readable(element?.getAttribute(name));

/** Browsers need half a minute to break a word of 20,000 letters into lines. Who wants to see all of it finds it in the XML. */
const readable = (text: string | null | undefined) => text?.trim().replace(/(\S{500})\S+/g, '$1…');

function number(parent: Parent, name: string): number | undefined {
  // A comma counts as a decimal point, so `1,5` is 1.5. `1.234,56` becomes `1.234.56`, which the
  // pattern below refuses.
  const plain = text(parent, name)?.replaceAll(',', '.');
  // The pattern comes before `Number`, which would take a blank text for 0 and also accept
  // hexadecimal notation. Signs and exponents are allowed: `1e3` is 1000.
  return plain && /^[-+]?(\d+\.?\d*|\.\d+)(e[-+]?\d+)?$/i.test(plain) ? Number(plain) : undefined;
}

/** The day that the sender wrote, in whatever time zone the sender or the reader is. */
function date(parent: Parent, name: string): string | undefined {
  // A time or an offset may follow the day but is dropped, not applied. `2026-12-30+14:00` stays
  // the 30th, whereas its midnight in UTC still falls on the 29th.
  const [, day] = /^(\d{4}-\d\d-\d\d)(T.*|Z|[-+]\d\d:\d\d)?$/.exec(text(parent, name) ?? '') ?? [];
  // The pattern alone would let a month 13 pass.
  return isDate(day) ? day : undefined;
}

/**
 * Has three outcomes: `undefined` stands for a flag that is absent or unreadable, which callers
 * can tell from a clear no. Capitals don't matter.
 */
function flag(parent: Parent, name: string): boolean | undefined {
  const value = text(parent, name)?.toLowerCase() ?? '';
  if (['true', '1'].includes(value)) return true;
  return ['false', '0'].includes(value) ? false : undefined;
}

/** Nothing when none of them could be read. */
function total(amounts: readonly (number | undefined)[]): number | undefined {
  // Zero is a known amount: 0 with an unreadable one gives 0, and only a list without any readable
  // amount gives nothing.
  const known = amounts.filter((amount) => amount !== undefined);
  return known.length ? sum(known) : undefined;
}

function invoiceData(document: Element) {
  const isCreditNote = document.localName === 'CreditNote';
  const taxTotals = all(document, 'TaxTotal');
  const means = within(document, 'PaymentMeans');
  const monetary = within(document, 'LegalMonetaryTotal');
  const firstTaxAmount = leaf(within(document, 'TaxTotal', 'TaxSubtotal'), 'TaxAmount');
  // The declared currency goes first, then the one noted at the payable amount, then that of the
  // first tax subtotal. It may still be absent, which `taxAmounts` has to cope with.
  const currency =
    text(document, 'DocumentCurrencyCode') ??
    attribute(leaf(monetary, 'PayableAmount'), 'currencyID') ??
    attribute(firstTaxAmount, 'currencyID');
  const taxCurrency = text(document, 'TaxCurrencyCode');
  // References are wrapped in an element of their own; of several with the same name the first
  // counts.
  const reference = (name: string) => text(within(document, name), 'ID');
  // For the due date it matters whether `DueDate` is there, not whether it is readable: with
  // `soon` in it the result is `undefined`, even if the payment means name 2027-01-15.
  return {
    isCreditNote,
    invoiceNumber: text(document, 'ID'),
    issueDate: date(document, 'IssueDate'),
    issueTime: text(document, 'IssueTime'),
    copyIndicator: flag(document, 'CopyIndicator'),
    dueDate: leaf(document, 'DueDate') ? date(document, 'DueDate') : date(means, 'PaymentDueDate'),
    currency,
    taxCurrency,
    taxPointDate: date(document, 'TaxPointDate'),
    taxPointDateCode: text(within(document, 'InvoicePeriod'), 'DescriptionCode'),
    typeCode: text(document, isCreditNote ? 'CreditNoteTypeCode' : 'InvoiceTypeCode'),
    customizationId: text(document, 'CustomizationID'),
    profileId: text(document, 'ProfileID'),
    orderReference: reference('OrderReference'),
    buyerReference: text(document, 'BuyerReference'),
    projectReference: reference('ProjectReference'),
    contractReference: reference('ContractDocumentReference'),
    salesOrderId: text(document, 'SalesOrderID'),
    receiptReference: reference('ReceiptDocumentReference'),
    despatchReference: reference('DespatchDocumentReference'),
    originatorReference: reference('OriginatorDocumentReference'),
    additionalReference: reference('AdditionalDocumentReference'),
    accountingCost: text(document, 'AccountingCost'),
    note: texts(document, 'Note').find(truthy),
    paymentTermsNote: text(within(document, 'PaymentTerms'), 'Note'),
    taxSubtotals: taxTotals.flatMap((taxTotal) => all(taxTotal, 'TaxSubtotal').map(taxSubtotal)),
    supplier: party(within(document, 'AccountingSupplierParty')),
    buyer: party(within(document, 'AccountingCustomerParty')),
    payment: {
      meansCode: text(means, 'PaymentMeansCode'),
      channelCode: text(means, 'PaymentChannelCode'),
      paymentId: text(means, 'PaymentID'),
      payeeAccount: text(within(means, 'PayeeFinancialAccount'), 'ID'),
      instructionNote: text(means, 'InstructionNote'),
      dueDate: date(means, 'PaymentDueDate'),
    },
    totals: {
      lineExtensionAmount: number(monetary, 'LineExtensionAmount'),
      taxExclusiveAmount: number(monetary, 'TaxExclusiveAmount'),
      ...taxAmounts(taxTotals, currency, taxCurrency),
      taxInclusiveAmount: number(monetary, 'TaxInclusiveAmount'),
      prepaidAmount: number(monetary, 'PrepaidAmount'),
      roundingAmount: number(monetary, 'PayableRoundingAmount'),
      payableAmount: number(monetary, 'PayableAmount'),
      allowanceTotalAmount: number(monetary, 'AllowanceTotalAmount'),
      chargeTotalAmount: number(monetary, 'ChargeTotalAmount'),
    },
    lines: all(document, isCreditNote ? 'CreditNoteLine' : 'InvoiceLine').map((element) => line(element, isCreditNote)),
  };
}

/** Taxes may be told in the currency of the invoice and in that of the tax office. */
function taxAmounts(taxTotals: readonly Element[], currency: string | undefined, taxCurrency: string | undefined) {
  // An amount without a currency of its own is taken to be in that of the invoice, or else in the
  // tax currency.
  const amounts = taxTotals.map((taxTotal) => ({
    amount: number(taxTotal, 'TaxAmount'),
    currency: attribute(leaf(taxTotal, 'TaxAmount'), 'currencyID') ?? currency ?? taxCurrency,
  }));
  // With 25 EUR and 188.36 HRK, each currency gets its own amount; adding them all would give a
  // meaningless 213.36. An unknown currency gives nothing here, so that the fallback below can
  // step in.
  const amountIn = (wanted: string | undefined) =>
    wanted === undefined ? undefined : total(amounts.filter((each) => each.currency === wanted).map(({ amount }) => amount));
  // When no readable amount is in the invoice's currency, or that currency is unknown, all tax
  // totals are added up regardless of theirs.
  return {
    taxAmount: amountIn(currency) ?? total(amounts.map(({ amount }) => amount)),
    taxAmountInTaxCurrency: amountIn(taxCurrency),
  };
}

const taxSubtotal = (element: Element) => ({
  categoryId: text(within(element, 'TaxCategory'), 'ID'),
  percent: number(within(element, 'TaxCategory'), 'Percent'),
  taxableAmount: number(element, 'TaxableAmount'),
  taxAmount: number(element, 'TaxAmount'),
});

/**
 * Takes the element of the role and not the `Party` in it, because `SellerContact` is looked up
 * beside the party. An absent role still gives an object, with every field `undefined`, so callers
 * needn't check for it.
 */
function party(role: Parent) {
  const about = within(role, 'Party');
  const legal = within(about, 'PartyLegalEntity');
  return {
    name: text(within(about, 'PartyName'), 'Name') ?? text(legal, 'RegistrationName'),
    taxId: text(within(about, 'PartyTaxScheme'), 'CompanyID') ?? text(legal, 'CompanyID'),
    endpointId: text(about, 'EndpointID'),
    address: address(within(about, 'PostalAddress')) || undefined,
    email: text(within(role, 'SellerContact'), 'ElectronicMail'),
  };
}

/**
 * An address written as one line goes before its parts. Otherwise `Duga`, `5`, `21000` and `Split`
 * become `Duga, 5, 21000 Split`; parts that are missing leave no stray commas, and with none at
 * all the result is empty, which `party` turns into `undefined`.
 */
function address(postal: Parent): string {
  const whole = text(within(postal, 'AddressLine'), 'Line');
  if (whole !== undefined) return whole;
  const town = [text(postal, 'PostalZone'), text(postal, 'CityName')].filter(truthy).join(' ');
  return [text(postal, 'StreetName'), text(postal, 'BuildingNumber'), town].filter(truthy).join(', ');
}

function line(element: Element, isCreditNote: boolean) {
  const item = within(element, 'Item');
  const category = within(item, 'ClassifiedTaxCategory');
  const price = within(element, 'Price');
  const priceChange = within(price, 'AllowanceCharge');
  // Some credit notes use the quantity element of an invoice, and the other way round. The proper
  // name is tried first.
  const quantities = isCreditNote ? ['CreditedQuantity', 'InvoicedQuantity'] : ['InvoicedQuantity', 'CreditedQuantity'];
  // Chosen once, so that the quantity and its unit come from the same element.
  const quantity = quantities.find((name) => leaf(element, name)) ?? '';
  const subtotals = all(element, 'TaxTotal').flatMap((taxTotal) => all(taxTotal, 'TaxSubtotal'));
  const changes = all(element, 'AllowanceCharge');
  // Whatever isn't clearly marked as a charge counts as an allowance, also when the flag is
  // missing. A change of 2 marked `TRUE` gives a charge of 2 and leaves the allowance `undefined`.
  const changed = (isCharge: boolean) =>
    total(changes.filter((change) => (flag(change, 'ChargeIndicator') === true) === isCharge).map((change) => number(change, 'Amount')));
  // The value of the line isn't computed from price and quantity: 2222 pieces at 0.4525 per 100
  // would make 10.05, but if the sender states 10, it is 10. Without a `Name` the description
  // serves as the name too, and both fields then hold the same text.
  return {
    id: text(element, 'ID'),
    note: texts(element, 'Note').find(truthy),
    name: text(item, 'Name') ?? text(item, 'Description'),
    description: text(item, 'Description'),
    quantity: number(element, quantity),
    unitCode: attribute(leaf(element, quantity), 'unitCode'),
    price: number(price, 'PriceAmount'),
    priceBaseAmount: number(priceChange, 'BaseAmount'),
    priceDiscountAmount: number(priceChange, 'Amount'),
    lineExtensionAmount: number(element, 'LineExtensionAmount'),
    taxPercent: number(category, 'Percent'),
    taxCategoryName: text(category, 'Name'),
    taxExemptionReason: text(category, 'TaxExemptionReason'),
    taxExemptionReasonCode: text(category, 'TaxExemptionReasonCode'),
    taxCategoryId: text(category, 'ID'),
    sellersItemId: text(within(item, 'SellersItemIdentification'), 'ID') ?? text(within(item, 'AdditionalItemProperty'), 'Value'),
    buyersItemId: text(within(item, 'BuyersItemIdentification'), 'ID'),
    standardItemId: text(within(item, 'StandardItemIdentification'), 'ID'),
    classificationCode: text(within(item, 'CommodityClassification'), 'ItemClassificationCode'),
    baseQuantity: number(price, 'BaseQuantity'),
    allowanceAmount: changed(false),
    chargeAmount: changed(true),
    taxableAmount: total(subtotals.map((subtotal) => number(subtotal, 'TaxableAmount'))),
    taxAmount: total(subtotals.map((subtotal) => number(subtotal, 'TaxAmount'))),
  };
}
