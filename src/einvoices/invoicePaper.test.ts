import { DOMParser } from '@xmldom/xmldom';
import { expect, test } from 'vitest';
import { paperText } from '../pdf/testing.ts';
import { invoicePaper } from './invoicePaper.ts';
import { type EInvoiceData, readInvoice } from './invoiceXml.ts';

const parser = new DOMParser() as unknown as globalThis.DOMParser;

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
  expect(paperText(invoicePaper(creditNote as EInvoiceData))).toBe(`invoice_type_credit_note
7
Dobavljač |  | Kupac
Plaćanje; Način | -; Model / Poziv | ; IBAN | -; Rok | -
# | Opis | Kol | Cijena | Iznos | PDV%
1 | Matica | 2.222,00 | 0,4525; price_for_x | 10,00 | -
 | Ukupno; Osnovica | -; PDV | 1,30; Ukupno | 11,30; Predujam | 11,30; Za platiti | 0,00; Porezni subtotali; 13% AA | 10,00 -> 1,30`);
});
