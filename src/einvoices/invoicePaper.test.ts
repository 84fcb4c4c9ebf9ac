/*
 * Reads a small credit note from XML and compares the whole text of its paper, so that the reader
 * and the layout are tested together.
 */
import { DOMParser } from '@xmldom/xmldom';
import { expect, test } from 'vitest';
import { paperText } from '../pdf/testing.ts';
import { invoicePaper } from './invoicePaper.ts';
import { type EInvoiceData, readInvoice } from './invoiceXml.ts';

const parser = new DOMParser() as unknown as globalThis.DOMParser;

/**
 * What both namespaces have in common. The XML below makes the one for values its default, so that
 * only elements holding others need the prefix.
 */
const ubl = 'urn:oasis:names:specification:ubl:schema:xsd:Common';

test('a credit note without a code says what it is, with its prices as exact as they came, and for how many pieces', () => {
  const creditNote = readInvoice(
    `<CreditNote xmlns:a="${ubl}AggregateComponents-2" xmlns="${ubl}BasicComponents-2"><ID>7</ID>
      <a:TaxTotal><TaxAmount>1.3</TaxAmount><a:TaxSubtotal><TaxableAmount>10</TaxableAmount><TaxAmount>1.3</TaxAmount>
        <a:TaxCategory><ID>AA</ID><Percent>13</Percent></a:TaxCategory></a:TaxSubtotal></a:TaxTotal>
      <a:LegalMonetaryTotal><TaxInclusiveAmount>11.3</TaxInclusiveAmount><PrepaidAmount>11.3</PrepaidAmount><PayableAmount>0</PayableAmount></a:LegalMonetaryTotal>
      <a:CreditNoteLine><CreditedQuantity>2222</CreditedQuantity><LineExtensionAmount>10</LineExtensionAmount>
        <a:Item><Name>Matica</Name></a:Item><a:Price><PriceAmount>0.4525</PriceAmount><BaseQuantity>100</BaseQuantity></a:Price></a:CreditNoteLine></CreditNote>`,
    parser,
  );
  // The price keeps its four decimals while the value 10 becomes 10,00. The VAT column shows a
  // dash because the 13 % stands only in the tax subtotal and not in the line's item; the base
  // quantity of 100 brings in `price_for_x`.
  expect(paperText(invoicePaper(creditNote as EInvoiceData))).toBe(`invoice_type_credit_note
7
supplier |  | buyer
payment; payment_means | -; payment_model / payment_call_number | ; iban | -; payment_due | -
# | description | quantity_short | price | value | VAT%
1 | Matica | 2.222,00 | 0,4525; price_for_x | 10,00 | -
 | total; vat_base | -; vat_amount | 1,30; total | 11,30; prepaid_amount | 11,30; payable_amount | 0,00; tax_subtotals; 13% AA | 10,00 -> 1,30`);
});
