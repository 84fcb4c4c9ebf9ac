import { downloadEInvoices } from '../einvoices/downloadEInvoices.ts';
import { contentOf, fileOf } from '../files/document/documentFiles.ts';
import { GetTMnDocumentsQuery } from '../files/documents.generated.ts';
import { GetTMnDocumentFilesQuery } from '../files/files.generated.ts';
import { handledQuery } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import { documentTypes } from '../session/user.ts';
import { open } from '../ui/navigation.tsx';
import { Trials } from './Trials.tsx';

const spaces = ['Aggregate', 'Basic'].map((kind) => `urn:oasis:names:specification:ubl:schema:xsd:Common${kind}Components-2`);

const party = (role: string, name: string, oib: string) => `
  <cac:${role}><cac:Party><cbc:EndpointID>${oib}</cbc:EndpointID><cac:PartyName><cbc:Name>${name}</cbc:Name></cac:PartyName>
    <cac:PostalAddress><cbc:StreetName>Ilica</cbc:StreetName><cbc:BuildingNumber>5</cbc:BuildingNumber><cbc:CityName>Zagreb</cbc:CityName>
      <cbc:PostalZone>10000</cbc:PostalZone></cac:PostalAddress><cac:PartyTaxScheme><cbc:CompanyID>HR${oib}</cbc:CompanyID></cac:PartyTaxScheme>
  </cac:Party></cac:${role}>`;

interface Sample {
  root?: 'Invoice' | 'CreditNote';
  prepaid?: number;
}

const sample = ({ root = 'Invoice', prepaid }: Sample = {}) => `<${root} xmlns:cac="${spaces[0]}" xmlns:cbc="${spaces[1]}">
  <cbc:ID>125/1/1</cbc:ID><cbc:IssueDate>2026-12-30</cbc:IssueDate><cbc:DueDate>2027-01-14</cbc:DueDate>
  <cbc:${root}TypeCode>${root === 'Invoice' ? 380 : 381}</cbc:${root}TypeCode><cbc:Note>Hvala na povjerenju.</cbc:Note>
  <cbc:DocumentCurrencyCode>EUR</cbc:DocumentCurrencyCode>${party('AccountingSupplierParty', 'Dobavljač d.o.o.', '12345678903')}
  ${party('AccountingCustomerParty', 'Demo d.o.o.', '98765432106')}
  <cac:PaymentMeans><cbc:PaymentMeansCode>30</cbc:PaymentMeansCode><cbc:PaymentID>HR00 125-1-1</cbc:PaymentID>
    <cac:PayeeFinancialAccount><cbc:ID>HR1210010051863000160</cbc:ID></cac:PayeeFinancialAccount></cac:PaymentMeans>
  <cac:TaxTotal><cbc:TaxAmount currencyID="EUR">25.00</cbc:TaxAmount><cac:TaxSubtotal><cbc:TaxableAmount>100.00</cbc:TaxableAmount>
    <cbc:TaxAmount>25.00</cbc:TaxAmount><cac:TaxCategory><cbc:ID>S</cbc:ID><cbc:Percent>25</cbc:Percent></cac:TaxCategory></cac:TaxSubtotal></cac:TaxTotal>
  <cac:LegalMonetaryTotal><cbc:TaxExclusiveAmount>100.00</cbc:TaxExclusiveAmount><cbc:TaxInclusiveAmount>125.00</cbc:TaxInclusiveAmount>
    ${prepaid ? `<cbc:PrepaidAmount>${prepaid}</cbc:PrepaidAmount>` : ''}<cbc:PayableAmount>${125 - (prepaid ?? 0)}</cbc:PayableAmount></cac:LegalMonetaryTotal>
  <cac:${root}Line><cbc:ID>1</cbc:ID><cbc:${root === 'Invoice' ? 'Invoiced' : 'Credited'}Quantity unitCode="H87">10</cbc:${root === 'Invoice' ? 'Invoiced' : 'Credited'}Quantity>
    <cbc:LineExtensionAmount>100.00</cbc:LineExtensionAmount><cac:Item><cbc:Name>Vijak M8 × 20</cbc:Name><cac:ClassifiedTaxCategory>
    <cbc:ID>S</cbc:ID><cbc:Percent>25</cbc:Percent></cac:ClassifiedTaxCategory></cac:Item><cac:Price><cbc:PriceAmount>10.00</cbc:PriceAmount></cac:Price></cac:${root}Line>
</${root}>`;

const samples = {
  invoice: sample(),
  'paid before': sample({ prepaid: 125 }),
  'credit note': sample({ root: 'CreditNote' }),
  'in an envelope': `<StandardBusinessDocument><StandardBusinessDocumentHeader/>${sample()}</StandardBusinessDocument>`,
  'no invoice': '<Order><ID>1</ID></Order>',
};

/** The newest that came over the exchange, as its sender wrote and printed it. */
async function showReceived() {
  const type = documentTypes(currentUser()).find(({ functionality }) => functionality === 'TMN_DOCUMENTS_DIRECT');
  if (!type) return;
  const variables = { documentTypeId: type.id, first: 1, sortDirection: 'DESC' } as const;
  const { tMnDocumentsWithStatus: found } = await handledQuery(GetTMnDocumentsQuery, variables);
  const byAnDocumentQId = found?.nodes?.[0]?.document?.anQid ?? 0;
  const { allTMnDocumentFiles: files } = await handledQuery(GetTMnDocumentFilesQuery, { documentTypeId: type.id, byAnDocumentQId });
  const fileLike = (ending: string) => {
    const file = files?.find((file) => file?.acFileName?.endsWith(ending));
    return file ? contentOf(fileOf(file)) : undefined;
  };
  const xml = fileLike('.xml');
  return xml && open('eInvoice', { xml, pdf: fileLike('.pdf') });
}

const show = (name: string, text: string) => open('eInvoice', { xml: { name: `${name}.xml`, load: async () => new Blob([text]) } });

export default function EInvoicesSection() {
  return (
    <Trials
      functions={{
        ...Object.fromEntries(Object.entries(samples).map(([name, text]) => [name, () => show(name, text)])),
        received: showReceived,
        'fetch new ones': () => downloadEInvoices(),
        'what was fetched': () => open('eInvoiceReport'),
      }}
    />
  );
}
