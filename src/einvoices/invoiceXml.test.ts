/*
 * Feeds short XML texts to `readInvoice` and fixes how much it puts up with: envelopes, unusual
 * prefixes, unreadable values, endless words and taxes in several currencies. `invoice` wraps the
 * content in a root that declares both namespaces, and `read` supplies the parser. Most
 * expectations name only the fields that matter to the case.
 */
import { DOMParser } from '@xmldom/xmldom';
import { expect, test } from 'vitest';
import { readInvoice } from './invoiceXml.ts';

const read = (text: string) => readInvoice(text, new DOMParser() as unknown as globalThis.DOMParser);

/**
 * The prefixes are deliberately not the customary `cac` and `cbc`, as the reader has to go by the
 * namespace.
 */
const spaces =
  'xmlns:a="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2" xmlns:b="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2"';
const invoice = (content: string, root = 'Invoice') => `<${root} ${spaces}>${content}</${root}>`;

test('an invoice in an envelope, with the prefixes that its sender likes', () => {
  // Each oddity has its counterpart below. `25,00` is read as 25, but `1.234,56` has two
  // separators and is left out rather than guessed. The offset of +14:00 must not move the issue
  // date to the day before, and the blank first note gives way to the second.
  const text = invoice(`
    <b:ID> 12/1/1 </b:ID><b:IssueDate>2026-12-30+14:00</b:IssueDate><b:DueDate>soon</b:DueDate><b:Note> </b:Note><b:Note>Hvala</b:Note>
    <b:DocumentCurrencyCode>EUR</b:DocumentCurrencyCode><b:TaxCurrencyCode>HRK</b:TaxCurrencyCode><b:CopyIndicator>0</b:CopyIndicator>
    <a:AccountingSupplierParty><a:Party><a:PostalAddress><b:StreetName>Duga</b:StreetName><b:BuildingNumber>5</b:BuildingNumber>
      <b:CityName>Split</b:CityName><b:PostalZone>21000</b:PostalZone></a:PostalAddress>
      <a:PartyLegalEntity><b:RegistrationName>Alat</b:RegistrationName></a:PartyLegalEntity></a:Party></a:AccountingSupplierParty>
    <a:PaymentMeans><b:PaymentDueDate>2027-01-15</b:PaymentDueDate></a:PaymentMeans>
    <a:TaxTotal><b:TaxAmount currencyID="EUR">25,00</b:TaxAmount><a:TaxSubtotal><b:TaxAmount>25</b:TaxAmount></a:TaxSubtotal></a:TaxTotal>
    <a:TaxTotal><b:TaxAmount currencyID="HRK">188.36</b:TaxAmount></a:TaxTotal>
    <a:LegalMonetaryTotal><b:PayableAmount>1.234,56</b:PayableAmount></a:LegalMonetaryTotal>
    <a:InvoiceLine><b:InvoicedQuantity unitCode="KGM">1,5</b:InvoicedQuantity>
      <a:AllowanceCharge><b:ChargeIndicator>TRUE</b:ChargeIndicator><b:Amount>2</b:Amount></a:AllowanceCharge>
      <a:Item><b:Description>Vijci</b:Description></a:Item></a:InvoiceLine>`);
  // XML allows nothing in front of its declaration, yet this text begins with a line break and
  // still has to be read.
  const found = read(`\n<?xml version="1.0"?><StandardBusinessDocument><Header/>${text}</StandardBusinessDocument>`);
  expect(found).toMatchObject({
    invoiceNumber: '12/1/1',
    issueDate: '2026-12-30',
    note: 'Hvala',
    copyIndicator: false,
    isCreditNote: false,
    // A due date that can't be read isn't replaced by another one.
    dueDate: undefined,
    supplier: { name: 'Alat', address: 'Duga, 5, 21000 Split', taxId: undefined },
    totals: { taxAmount: 25, taxAmountInTaxCurrency: 188.36, payableAmount: undefined },
    taxSubtotals: [{ taxAmount: 25 }],
    lines: [{ quantity: 1.5, unitCode: 'KGM', name: 'Vijci', chargeAmount: 2, allowanceAmount: undefined }],
  });
});

test('a word without end is cut short', () => {
  // The limit holds for each word, not for the whole text: 500 letters in a row stay as they are,
  // and so does the longer note around them. Only the number with its 20,000 letters is cut, with
  // an ellipsis after the 500th.
  const found = read(invoice(`<b:ID>${'A'.repeat(20_000)}</b:ID><b:Note>Hvala ${'A'.repeat(500)} lijepa</b:Note>`));
  expect(found).toMatchObject({ invoiceNumber: `${'A'.repeat(500)}…`, note: `Hvala ${'A'.repeat(500)} lijepa` });
});

test.each([
  [
    'a credit note with the quantities of an invoice',
    invoice('<a:CreditNoteLine><b:InvoicedQuantity>3</b:InvoicedQuantity></a:CreditNoteLine>', 'CreditNote'),
    [3],
  ],
  ['an invoice without namespaces has nothing that can be read', '<Invoice><ID>1</ID></Invoice>', []],
  ['another document', '<Order/>', undefined],
])('%s', (_, text, quantities) => {
  // An empty list means that an invoice was recognised but no lines were found in it; `undefined`
  // means that the document is no invoice at all.
  expect(read(text)?.lines.map(({ quantity }) => quantity)).toEqual(quantities);
});

test('taxes without a currency count for that of the invoice; without one at all they are added up', () => {
  const taxes =
    '<a:TaxTotal><b:TaxAmount>5</b:TaxAmount></a:TaxTotal><a:TaxTotal><b:TaxAmount currencyID="USD">2</b:TaxAmount></a:TaxTotal>';
  // The 5 without a currency counts as EUR, and the 2 USD are left out.
  expect(read(invoice(`<b:DocumentCurrencyCode>EUR</b:DocumentCurrencyCode>${taxes}`))?.totals.taxAmount).toBe(5);
  // Here nothing tells the currency of the invoice, so the sum is 5 + 2.
  expect(read(invoice(taxes))?.totals.taxAmount).toBe(7);
});
