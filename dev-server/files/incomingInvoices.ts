import { roundToCents } from '../../src/text/round.ts';
import { daysAfter } from '../core/days.ts';
import type { Random } from '../core/random.ts';
import type { THeSetSubj, TMnDocument } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { type Hand, say } from './approval.ts';
import { unclassified } from './classifications.ts';
import { keepFile } from './documentFiles.ts';
import { classificationWith, enterDocument } from './filing.ts';
import { onePagePdf } from './onePagePdf.ts';
import { type Invoice, type InvoiceLine, invoiceAmounts, writeInvoice } from './ublInvoice.ts';

/** Receives the invoices that suppliers have sent since the last time. The report about them takes the place of the last one. */
export function pullInvoices(store: Store, random: Random, at: string) {
  const suppliers = random.some(store.rows('THeSetSubj', { where: { acSupplier: 'T' } }), 4);
  const { buyer } = partiesOf(store);
  store.remove('VaMerdownloadReport', { acReportType: 'URA' });
  store.insertAll(
    'VaMerdownloadReport',
    suppliers.map((supplier) => {
      const { document, invoice } = receiveInvoice({ store, me: null, at }, random, supplier);
      return {
        imeFirme: buyer.name,
        oibfirme: buyer.taxNumber,
        subjekt: supplier.acName2,
        vrijemeSlanja: at,
        brojDokumenta: invoice.number,
        dmsoznaka: document.acKey,
        tipDokumenta: 'Račun',
        acReportType: 'URA',
        acReportStatus: 'Document',
      };
    }),
  );
}

/** An invoice that came over the exchange: a document with the supplier's XML and PDF. Who isn't known yet is looked at first. */
export function receiveInvoice(
  hand: Hand,
  random: Random,
  supplier: THeSetSubj,
  isPaid = false,
): { document: TMnDocument; invoice: Invoice } {
  const { store } = hand;
  const known = store.row('SubjectClassification', { acSubject: supplier.acSubject });
  const classification = classificationWith(store, known?.anClassificationQid ?? unclassified);
  const lines = classification.acType === 'URA_USLUGE' ? random.some(services, 2) : goodsOf(store, random, supplier);
  const invoice = invoiceOf(hand, random, supplier, lines);
  const { total } = invoiceAmounts(lines);
  const mark = isPaid ? 'T' : 'F';
  const values = {
    acSubject: supplier.acSubject ?? '',
    acDoc1: invoice.number,
    adDateDoc1: invoice.issued.replaceAll('-', ''),
    adDateDue: invoice.due.replaceAll('-', ''),
    anXMLTotal: total.toFixed(2),
    acOrder: invoice.order ?? '',
    acPaid: mark,
    abPaid: mark,
  };
  const document = enterDocument(hand, classification, {
    title: `Račun ${invoice.number}`,
    note: `${supplier.acName2}${invoice.note ? `: ${invoice.note}` : ''}`,
    anMailBoxQid: 2,
    metadata: Object.entries(values).map(([key, value]) => ({ key, value })),
  });
  const fileName = `Racun_${invoice.number.replaceAll('/', '-')}`;
  keepFile(hand, { anDocumentQid: document.anQid, acFileName: `${fileName}.pdf`, content: printed(invoice) });
  keepFile(hand, { anDocumentQid: document.anQid, acFileName: `${fileName}.xml`, content: Buffer.from(writeInvoice(invoice)) });
  say(hand, document, ['Preuzeto s razmjene e-računa']);
  return { document, invoice };
}

function invoiceOf({ store, at }: Hand, random: Random, supplier: THeSetSubj, lines: InvoiceLine[]): Invoice {
  const { buyer, partyOf } = partiesOf(store);
  const day = (later: number) => new Date(daysAfter(at, later)).toLocaleDateString('sv');
  return {
    number: `${random.between(100, 9999)}/1/1`,
    issued: day(-1),
    due: day((supplier.anDaysForPayment ?? 0) - 1),
    order: random.percent(60) ? `N-${random.between(100, 999)}` : undefined,
    note: random.percent(25)
      ? random.pick(['Isporuka u dva dijela.', 'Rabat prema ugovoru.', 'Roba je isporučena na skladište Zagreb.'])
      : undefined,
    iban: `HR${random.between(10, 99)}2360000110${random.between(1000000, 9999999)}`,
    supplier: partyOf(supplier),
    buyer,
    lines,
  };
}

function partiesOf(store: Store) {
  const partyOf = ({ acSubject, acName2, acPin, acAddress, acPost }: THeSetSubj) => ({
    name: acName2,
    taxNumber: acPin,
    street: acAddress,
    post: acPost,
    town: store.row('THeSetPostCode', { acPost: { eq: acPost } })?.acName,
    email: store.row('THeSetSubjContactAddress', { acSubject, acType: 'E' })?.acPhone,
  });
  return { partyOf, buyer: partyOf(store.row('THeSetSubj', { acSubject: 'DEMO' }) as THeSetSubj) };
}

const services: InvoiceLine[] = [
  { code: 'USL-01', name: 'Prijevoz palete do skladišta Zagreb', unit: 'KOM', quantity: 4, price: 38.5, rebate: 0, vat: 25 },
  {
    code: 'USL-02',
    name: 'Montaža industrijske rasvjete',
    description: 'Skladište, red A do D',
    unit: 'SAT',
    quantity: 12,
    price: 32,
    rebate: 5,
    vat: 25,
  },
  { code: 'USL-03', name: 'Ispitivanje elektroinstalacija', unit: 'KOM', quantity: 1, price: 420, rebate: 0, vat: 25 },
  { code: 'USL-04', name: 'Najam dizala za radove na visini', unit: 'SAT', quantity: 8, price: 24, rebate: 10, vat: 25 },
];

/** Lines with goods that the company buys from the supplier, under the supplier's own names and codes; some lack the barcode. */
function goodsOf(store: Store, random: Random, { acSubject }: THeSetSubj): InvoiceLine[] {
  const goods = store.rows('THeSetItem', { where: { acSupplier: acSubject, acActive: 'T', anRtPrice: { gt: 0 } }, first: 40 });
  if (!goods.length) return services.slice(0, 1);
  return random.some(goods, random.between(1, 7)).map(({ acIdent, acCode, acName, acDescr, acUm, anRtPrice, anVat }) => ({
    code: acCode?.slice(-6) ?? acIdent ?? '',
    barcode: random.percent(80) ? acCode : undefined,
    name: acName?.toUpperCase() ?? '',
    description: acDescr,
    unit: acUm,
    quantity: anRtPrice > 60 ? random.between(1, 5) : random.between(2, 20) * 10,
    price: roundToCents(anRtPrice * 0.72) || 0.01,
    rebate: random.pick([0, 0, 3, 5]),
    vat: anVat,
  }));
}

function printed({ number, issued, due, supplier, buyer, lines, iban }: Invoice): Uint8Array {
  const { base, tax, total } = invoiceAmounts(lines);
  const money = (amount: number) => `${amount.toFixed(2).replace('.', ',')} EUR`;
  return onePagePdf([
    `${supplier.name}, OIB ${supplier.taxNumber}`,
    `${supplier.street}, ${supplier.post} ${supplier.town}`,
    '',
    `RAČUN ${number}`,
    `Datum: ${issued}   Dospijeće: ${due}`,
    `Kupac: ${buyer.name}, OIB ${buyer.taxNumber}`,
    '',
    ...lines.map(({ name, quantity, unit, price }, index) => `${index + 1}. ${name?.slice(0, 42)}  ${quantity} ${unit} x ${money(price)}`),
    '',
    `Osnovica: ${money(base)}`,
    `PDV: ${money(tax)}`,
    `Za platiti: ${money(total)}`,
    `IBAN: ${iban}`,
  ]);
}
