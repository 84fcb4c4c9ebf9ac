import { roundToCents, sum } from '../../src/text/round.ts';
import type { VaDmsxmlitem } from '../core/rows.generated.ts';
import { readXml, writeXml } from '../core/xml.ts';

/** An e-invoice as suppliers send it. Days are written 2026-01-31. */
export interface Invoice {
  number: string;
  issued: string;
  due: string;
  order?: string;
  note?: string;
  iban: string;
  supplier: Party;
  buyer: Party;
  lines: InvoiceLine[];
}

interface Party {
  name?: string | null;
  taxNumber?: string | null;
  street?: string | null;
  post?: string | null;
  town?: string | null;
  email?: string | null;
}

export interface InvoiceLine {
  /** The supplier's own code. */
  code: string;
  barcode?: string | null;
  name: string | null;
  description?: string | null;
  unit: string | null;
  quantity: number;
  price: number;
  /** In percent, as is the tax. */
  rebate: number;
  vat: number;
}

export function invoiceAmounts(lines: InvoiceLine[]) {
  const bases = new Map<number, number>();
  for (const line of lines) bases.set(line.vat, (bases.get(line.vat) ?? 0) + netOf(line));
  const taxes = [...bases].map(([rate, base]) => ({ rate, base: roundToCents(base), tax: roundToCents((base * rate) / 100) }));
  const base = sum(taxes.map((each) => each.base));
  const tax = sum(taxes.map((each) => each.tax));
  return { taxes, base, tax, total: sum([base, tax]) };
}

const netOf = ({ quantity, price, rebate }: InvoiceLine) => roundToCents(quantity * price * (1 - rebate / 100));

/** The company's units, and what all the world calls them. */
const units: Record<string, string> = { KOM: 'H87', M: 'MTR', KG: 'KGM', PAR: 'PR', SAT: 'HUR' };

export function writeInvoice({ lines, ...invoice }: Invoice): string {
  const { taxes, base, tax, total } = invoiceAmounts(lines);
  const text = `<?xml version="1.0" encoding="UTF-8"?>
<Invoice xmlns="urn:oasis:names:specification:ubl:schema:xsd:Invoice-2" xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2" xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2">
  <cbc:CustomizationID>urn:cen.eu:en16931:2017#compliant#urn:mfin.gov.hr:cius-2025:1.0#conformant#urn:mfin.gov.hr:ext-2025:1.0</cbc:CustomizationID>
  <cbc:ProfileID>P1</cbc:ProfileID>
  <cbc:ID>${writeXml(invoice.number)}</cbc:ID>
  <cbc:CopyIndicator>false</cbc:CopyIndicator>
  <cbc:IssueDate>${invoice.issued}</cbc:IssueDate>
  <cbc:IssueTime>08:30:00</cbc:IssueTime>
  <cbc:DueDate>${invoice.due}</cbc:DueDate>
  <cbc:InvoiceTypeCode>380</cbc:InvoiceTypeCode>
  ${invoice.note ? `<cbc:Note>${writeXml(invoice.note)}</cbc:Note>` : ''}
  <cbc:DocumentCurrencyCode>EUR</cbc:DocumentCurrencyCode>
  ${invoice.order ? `<cac:OrderReference><cbc:ID>${writeXml(invoice.order)}</cbc:ID></cac:OrderReference>` : ''}
  <cac:AccountingSupplierParty>
    ${writeParty(invoice.supplier)}
    <cac:SellerContact><cbc:ElectronicMail>${writeXml(invoice.supplier.email)}</cbc:ElectronicMail></cac:SellerContact>
  </cac:AccountingSupplierParty>
  <cac:AccountingCustomerParty>${writeParty(invoice.buyer)}</cac:AccountingCustomerParty>
  <cac:PaymentMeans>
    <cbc:PaymentMeansCode>30</cbc:PaymentMeansCode>
    <cbc:PaymentChannelCode>HR99</cbc:PaymentChannelCode>
    <cbc:InstructionNote>Plaćanje po računu ${writeXml(invoice.number)}</cbc:InstructionNote>
    <cbc:PaymentID>${invoice.number.replace(/\D+/g, '-')}</cbc:PaymentID>
    <cac:PayeeFinancialAccount><cbc:ID>${invoice.iban}</cbc:ID></cac:PayeeFinancialAccount>
  </cac:PaymentMeans>
  <cac:TaxTotal>
    <cbc:TaxAmount currencyID="EUR">${tax.toFixed(2)}</cbc:TaxAmount>
    ${taxes.map(writeTax).join('')}
  </cac:TaxTotal>
  <cac:LegalMonetaryTotal>
    <cbc:LineExtensionAmount currencyID="EUR">${base.toFixed(2)}</cbc:LineExtensionAmount>
    <cbc:TaxExclusiveAmount currencyID="EUR">${base.toFixed(2)}</cbc:TaxExclusiveAmount>
    <cbc:TaxInclusiveAmount currencyID="EUR">${total.toFixed(2)}</cbc:TaxInclusiveAmount>
    <cbc:PayableAmount currencyID="EUR">${total.toFixed(2)}</cbc:PayableAmount>
  </cac:LegalMonetaryTotal>
${lines.map(writeLine).join('\n')}
</Invoice>
`;
  // A part that an invoice lacks leaves an empty line behind.
  return text.replace(/\n\s*\n/g, '\n');
}

const writeParty = (party: Party) => `<cac:Party>
      <cbc:EndpointID schemeID="9934">${party.taxNumber}</cbc:EndpointID>
      <cac:PartyName><cbc:Name>${writeXml(party.name)}</cbc:Name></cac:PartyName>
      <cac:PostalAddress>
        <cbc:StreetName>${writeXml(party.street)}</cbc:StreetName>
        <cbc:CityName>${writeXml(party.town)}</cbc:CityName>
        <cbc:PostalZone>${writeXml(party.post)}</cbc:PostalZone>
        <cac:Country><cbc:IdentificationCode>HR</cbc:IdentificationCode></cac:Country>
      </cac:PostalAddress>
      <cac:PartyTaxScheme>
        <cbc:CompanyID>HR${party.taxNumber}</cbc:CompanyID>
        <cac:TaxScheme><cbc:ID>VAT</cbc:ID></cac:TaxScheme>
      </cac:PartyTaxScheme>
      <cac:PartyLegalEntity><cbc:RegistrationName>${writeXml(party.name)}</cbc:RegistrationName></cac:PartyLegalEntity>
    </cac:Party>`;

const writeTax = ({ rate, base, tax }: { rate: number; base: number; tax: number }) => `<cac:TaxSubtotal>
      <cbc:TaxableAmount currencyID="EUR">${base.toFixed(2)}</cbc:TaxableAmount>
      <cbc:TaxAmount currencyID="EUR">${tax.toFixed(2)}</cbc:TaxAmount>
      <cac:TaxCategory>${writeRate(rate)}</cac:TaxCategory>
    </cac:TaxSubtotal>`;

const writeRate = (rate: number) =>
  `<cbc:ID>${rate ? 'S' : 'E'}</cbc:ID><cbc:Percent>${rate}</cbc:Percent><cac:TaxScheme><cbc:ID>VAT</cbc:ID></cac:TaxScheme>`;

function writeLine(line: InvoiceLine, index: number): string {
  const { quantity, price, rebate } = line;
  const discount = roundToCents(quantity * price) - netOf(line);
  return `  <cac:InvoiceLine>
    <cbc:ID>${index + 1}</cbc:ID>
    <cbc:InvoicedQuantity unitCode="${units[line.unit ?? ''] ?? 'H87'}">${quantity}</cbc:InvoicedQuantity>
    <cbc:LineExtensionAmount currencyID="EUR">${netOf(line).toFixed(2)}</cbc:LineExtensionAmount>
    ${rebate ? `<cac:AllowanceCharge><cbc:ChargeIndicator>false</cbc:ChargeIndicator><cbc:MultiplierFactorNumeric>${rebate}</cbc:MultiplierFactorNumeric><cbc:Amount currencyID="EUR">${discount.toFixed(2)}</cbc:Amount></cac:AllowanceCharge>` : ''}
    <cac:Item>
      ${line.description ? `<cbc:Description>${writeXml(line.description)}</cbc:Description>` : ''}
      <cbc:Name>${writeXml(line.name)}</cbc:Name>
      <cac:SellersItemIdentification><cbc:ID>${writeXml(line.code)}</cbc:ID></cac:SellersItemIdentification>
      ${line.barcode ? `<cac:StandardItemIdentification><cbc:ID schemeID="0160">${line.barcode}</cbc:ID></cac:StandardItemIdentification>` : ''}
      <cac:ClassifiedTaxCategory>${writeRate(line.vat)}</cac:ClassifiedTaxCategory>
    </cac:Item>
    <cac:Price><cbc:PriceAmount currencyID="EUR">${price}</cbc:PriceAmount></cac:Price>
  </cac:InvoiceLine>`;
}

/** The lines of an e-invoice, also of one that somebody else's program wrote, and the barcode of each. */
export function readLines(xml: string): (Partial<VaDmsxmlitem> & { barcode?: string })[] {
  return inside(xml, 'InvoiceLine').map((line) => {
    const [item = ''] = inside(line, 'Item');
    const anVatbase = Number(textIn(line, 'LineExtensionAmount'));
    const anVat = Number(textIn(item, 'ClassifiedTaxCategory', 'Percent') ?? 0);
    const anVatamount = roundToCents((anVatbase * anVat) / 100);
    const unitCode = /InvoicedQuantity[^>]*unitCode="(\w+)"/.exec(line)?.[1];
    return {
      barcode: textIn(item, 'StandardItemIdentification', 'ID'),
      anId: Number(textIn(line, 'ID')),
      acCode: textIn(item, 'SellersItemIdentification', 'ID'),
      acName: textIn(item, 'Name'),
      acDescription: textIn(item, 'Description'),
      acUm: Object.keys(units).find((unit) => units[unit] === unitCode) ?? unitCode,
      anQty: Number(textIn(line, 'InvoicedQuantity')),
      anPrice: Number(textIn(line, 'Price', 'PriceAmount')),
      anRebate: Number(textIn(line, 'AllowanceCharge', 'MultiplierFactorNumeric') ?? 0),
      anRebate1: 0,
      anVat,
      anVatbase,
      anVatamount,
      anForPay: roundToCents(anVatbase + anVatamount),
    };
  });
}

/** The texts in the elements of this name, whatever prefix they have. */
const inside = (xml: string, name: string) =>
  [...xml.matchAll(new RegExp(`<((?:[\\w-]+:)?${name})(?:\\s[^>]*)?>([^]*?)</\\1>`, 'g'))].map(([, , content = '']) => content);

function textIn(xml: string, ...path: string[]): string | undefined {
  const found = path.reduce<string | undefined>((content, name) => inside(content ?? '', name)[0], xml);
  return found === undefined ? undefined : readXml(found.trim());
}
