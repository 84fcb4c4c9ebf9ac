// Makes PDFs on a page with nothing else.
import { invoicePdf } from '../../src/pdf/documents/invoice.ts';
import { writePdf } from '../../src/pdf/writing/writePdf.ts';
import { move, moveLine, settings } from '../../src/printing/tickets/testing.ts';

const things = [
  'Vijak M8 × 20 mm, pocinčani',
  'Čavao 35 mm',
  'Podložna pločica',
  'Šarka za prozor, desna, u boji starog zlata',
  'Ključ 12/13',
];

function invoice(lines: number) {
  const items = Array.from({ length: lines }, (_, index) =>
    moveLine({ acIdent: `A${index}`, acName: `${things[index % things.length]} ${index}` }),
  );
  const company = settings({ functionality: 'INVOICES', mustFiscalize: true, arbitraryFields: [] });
  return invoicePdf(move({ singleTHeMove: { tHeMoveItem: items } }), { ...company, user: { ...company.user, pantheonUser: null } });
}

/** In milliseconds, from the document's data to its file. */
async function timeOf(lines: number) {
  const start = performance.now();
  await writePdf(invoice(lines), 'invoice');
  return performance.now() - start;
}

declare global {
  var pdf: { timeOf: typeof timeOf };
}

globalThis.pdf = { timeOf };
