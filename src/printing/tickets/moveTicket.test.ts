import { expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';
import type { Paper } from '../columns.ts';
import { type PrintedMove, printedMove } from '../papers/printedMove.ts';
import { ticketText } from '../writing.ts';
import { moveTicket } from './moveTicket.ts';
import { moveTotals } from './moveTotals.ts';
import { move, moveLine, settings } from './testing.ts';

const codes = { acHrfiskalNumber: '7/MP1/1', acJir: '1a2b3c4d-0000-4000-8000-1234567890ab', acZik: '0123456789abcdef0123456789abcdef' };
const bill = move({ singleVHeMoveFiscalisation: codes });

const transfer = move({
  singleTHeMove: {
    acPayMethodNavigation: { acName: null, acFiscalGroup: 'T', acPaymentType: null },
    acPrsn3: 'K2',
    acNote: 'Hitno!',
    tHeMoveItem: [
      moveLine({
        acNote: 'Hladno',
        tHeMoveItemSerialNo: [
          { acSerialNo: 'A1', anQty: 1 },
          { acSerialNo: ' ', anQty: 1 },
          { acSerialNo: 'A2', anQty: 1 },
        ],
      }),
    ],
  },
  vOpMoveBank: { total: 90.2, payerNameAndSurname: 'Pekara Đuro', receiverName: 'Demo d.o.o.', receiverBank: 'HR12' },
});
const wholesale = {
  ...settings({ functionality: 'INVOICE_DELIVERY_NOTES', showLineNoteOnPrint: true, showCustomersAcName2OnThermalPrint: true }),
  signature: [1],
};

test('a receipt of a shop', () => {
  expect(ticketText(moveTicket(bill, settings({ functionality: 'INVOICES', isRetail: true })), '58 mm')).toBe(`Demo d.o.o. Ilica 1, Zagreb
------------------------------------------
Račun                              7/MP1/1
Interni broj                 26-300-000007
Datum                        05. 03. 2026.
Izdano                    05.03.2026.10:14
Kupac
K1
Riva 2 21000 Split
OIB: 12345678903
------------------------------------------
Naziv
Cijena     Popust     Količina      Ukupno
Napomena
Barkod
------------------------------------------
1. Sok 12/1
50,10      10,00%     2              90,20
------------------------------------------
Ukupno                               80,20
Popust                               10,02
PDV                                  18,00
Posebni porezi                        0,20
Za platiti              EUR          90,20
------------------------------------------
Način plaćanja
Gotovina                         90,20 EUR
------------------------------------------
Stopa poreza  Osnovica                 PDV
25,00 %       72,00 EUR          18,00 EUR
------------------------------------------
Povratna naknada                  0,20 EUR
------------------------------------------
JIR: 1a2b3c4d-0000-4000-8000-1234567890ab
ZKI: 0123456789abcdef0123456789abcdef
[QR code https://porezna.gov.hr/rn?jir=1a2b3c4d-0000-4000-8000-1234567890ab&datv=20260305_1014&izn=9020]
Referent                         Ana Kovač
------------------------------------------
Hvala!
------------------------------------------


`);
});

test('an invoice paid into the account, from the printer of a terminal', () => {
  expect(ticketText(moveTicket(transfer, wholesale), 'small 58 mm')).toBe(`Demo d.o.o.
Ilica  1, Zagreb
Podaci za plaćanje
--------------------------------
Poziv na broj      26-300-000007
Model                         00
--------------------------------
Račun-otpremnica: 26-300-000007
Interni broj       26-300-000007
Datum              05. 03. 2026.
Izdano          05.03.2026.10:14
Datum dospijeća    04. 04. 2026.
Kupac
Pekara Đuro (K1)
Riva 2 21000 Split
OIB: 12345678903
Primatelj
Pekara Đuro (K2)
Riva 2 21000 Split
--------------------------------
Naziv
Cijena   Rabat   Kol.     Ukupno
Napomena
Barkod
--------------------------------
1. Sok 12/1
40,00    10,00%  2         72,00
3850001
Hladno
Serijski broj: A1(1)
               A2(1)
--------------------------------
Ukupno                     80,00
Rabat                       8,00
S rabatom                  72,00
PDV                        18,00
Posebni porezi              0,20
Za platiti        EUR      90,20
--------------------------------
Način plaćanja
Trans. račun             90,20 €
--------------------------------
Stopa      Osnovica          PDV
25,00 %    72,00 €       18,00 €
--------------------------------
Povratna naknad           0,20 €
--------------------------------
Hitno!
--------------------------------
Referent               Ana Kovač
Preuzeo
[image center]

--------------------------------
Kod za plaćanje
[PDF417 HRVHUB30
EUR
000000000009020
Pekara Đuro


Demo d.o.o.


HR12
HR00

COST

]


--------------------------------
Hvala!
--------------------------------


`);
});

test('the same on wide paper', () => {
  expect(ticketText(moveTicket(transfer, wholesale), '112 mm')).toBe(`Demo d.o.o., Ilica 1, Zagreb
Račun-otpremnica 26-300-000007
--------------------------------------------------------------------------------------------
Kupac                                          Primatelj
Pekara Đuro                                    Pekara Đuro
Split                                          Split
Riva 2                                         Riva 2
21000                                          21000
OIB: 12345678903
--------------------------------------------------------------------------------------------
Datum: 05. 03. 2026.                           Račun: 26-300-000007
Datum izdavanja: 05. 03. 2026. 10:14           Interni broj: 26-300-000007
Datum dospijeća: 04. 04. 2026.                 Referent: Ana Kovač
--------------------------------------------------------------------------------------------
Naziv                                                Količina  JM Rabat   Cijena      Ukupno
1. Sok 12/1                                                 2 PAK 10,00%  40,00        72,00
Barkod: 3850001
Hladno
Serijski broj: A1(1)
               A2(1)
                                                        Ukupno                         80,00
                                                        Rabat                           8,00
                                                        S rabatom                      72,00
                                                        PDV                            18,00
                                                        Posebni porezi                  0,20
                                                        Za platiti (EUR)               90,20
--------------------------------------------------------------------------------------------
Način plaćanja                 Transakcijski račun                                 90,20 EUR
--------------------------------------------------------------------------------------------
Podaci za plaćanje             Model: 00                        Poziv na broj: 26-300-000007
--------------------------------------------------------------------------------------------
Stopa poreza                   Osnovica                                                  PDV
25,00 %                        72,00 EUR                                           18,00 EUR
--------------------------------------------------------------------------------------------
Povratna naknada                                                                    0,20 EUR
--------------------------------------------------------------------------------------------
Hitno!
--------------------------------------------------------------------------------------------
                                               Preuzeo
[image right]
                                               ---------------------------------------------
Kod za plaćanje
[PDF417 HRVHUB30
EUR
000000000009020
Pekara Đuro


Demo d.o.o.


HR12
HR00

COST

]
IBAN: HR12
--------------------------------------------------------------------------------------------
Hvala!
--------------------------------------------------------------------------------------------


`);
});

const untaxed = moveLine({ acVatcodeNavigation: { anVat: 0, acStatementNavigation: { acName: 'Čl. 39. ' } } as never });

interface Case {
  name: string;
  header?: Partial<PrintedMove['move']>;
  type?: Partial<DocumentType>;
  company?: object;
  paper?: Paper;
  prints?: RegExp;
  leavesOut?: RegExp;
}

const consumer = { acReceiverNavigation: { acName2: 'Ivo', acWayOfSale: 'K' } as PrintedMove['move']['acReceiverNavigation'] };
const deliveryNote = { functionality: 'DELIVERY_NOTES' } as const;
const simple = { printTicketNameOverride: 'very_simple_move_ticket' };

test.each<Case>([
  { name: 'a shop does not name consumers', header: consumer, type: { isRetail: true }, leavesOut: /Kupac/ },
  { name: 'others do', header: consumer, prints: /^Kupac\nK1\nPrimatelj\nK2$/m },
  { name: 'a delivery note has its own number', type: deliveryNote, prints: /^Otpremnica +26-300-000007$/m },
  { name: 'so has one of an order', type: { functionality: 'DELIVERY_NOTES_FROM_ORDER' }, prints: /^Otpremnica +26-300-000007$/m },
  {
    name: 'with a title of its own it has the fiscal one',
    type: { ...deliveryNote, printDocumentTitleOverride: 'Izdatnica ' },
    prints: /^Izdatnica +7.MP1.1$/m,
  },
  { name: 'bills for trying things out have no codes', company: { testingFiscalisation: true }, leavesOut: /JIR|QR/ },
  { name: 'without a way of paying', header: { acPayMethodNavigation: null }, leavesOut: /Model/ },
  { name: 'on wide paper that is a transfer', header: { acPayMethodNavigation: null }, paper: '112 mm', prints: /Model: 00/ },
  { name: 'on wide paper a line below the fiscal codes', paper: '112 mm', prints: /^ZKI: .*\n\[QR code .*\]\n-+\n +Preuzeo$/m },
  { name: 'a time that the ERP does not know', header: { adDateTimePrint: '1900-01-01T00:00:00' }, prints: /^Izdano +05.03.2026.10:15$/m },
  {
    name: 'a line without a tax',
    header: { tHeMoveItem: [moveLine({ acVatcodeNavigation: null })] },
    prints: /^- +72,00 EUR +18,00 EUR$/m,
  },
  { name: 'goods without VAT, and why', header: { tHeMoveItem: [untaxed, untaxed] }, prints: /^0,00 % .*\nČl. 39.\n-+$/m },
  {
    name: 'a simple ticket',
    type: simple,
    prints: /^Dokument: 26-300-000007\n-+\n1. Sok 12.1\n40,00 +10,00% +2 +72,20\n3850001\n-+\nZa platiti +90,20\n/,
  },
  {
    name: 'a company that wants invoices all the same',
    type: simple,
    company: { connectionName: 'Ferns-HR' },
    header: { acPayMethod: ' 05' },
    prints: /^Račun/m,
  },
])('$name', ({ header, type, company, paper = '58 mm', prints = /./, leavesOut }) => {
  const saved = move({ singleTHeMove: { acPrsn3: 'K2', acPrsn3Navigation: null, ...header }, singleVHeMoveFiscalisation: codes });
  const text = ticketText(moveTicket(saved, settings(type, company)), paper);
  expect(text).toMatch(prints);
  if (leavesOut) expect(text).not.toMatch(leavesOut);
});

test('a shop counts in two ways', () => {
  const retail = settings({ isRetail: true }).type;
  const free = moveLine({ anRebate: 100, anPvforPay: 0, anPvvat: 0, anPvocvat: 0, anPvexcise: 0 });
  const sold = printedMove(move({ singleTHeMove: { anValue: 160, anDiscount: 88, tHeMoveItem: [moveLine(), free] } }), undefined);
  const counted = (paper: Paper) => moveTotals(sold, retail, paper).map(([, amount]) => formatNumber(amount));
  expect(counted('80 mm')).toEqual(['160,20', '110,22', '18,00', '0,20']);
  expect(counted('112 mm')).toEqual(['160,00', '110,00', '18,00', '0,20']);
});

test.each<Paper>(['small 58 mm', '58 mm', '80 mm', '112 mm'])('companies can add up what they pay for, on paper of %s', (paper) => {
  // 5 % excise on 10.10 are 0.505.
  const singleTHeMove = { anValue: 10.1, anDiscount: 0, anVat: 3.04, anForPay: 13.14, tHeMoveItem: [moveLine({ anPvexcise: 0.505 })] };
  const totals = moveTotals(printedMove(move({ singleTHeMove }), undefined), wholesale.type, paper);
  expect(totals.map(([, amount]) => formatNumber(amount))).toEqual(['10,10', '0,00', '10,10', '2,53', '0,51']);
});

test('a company that has written no head for its receipts stands on them with its name, address and tax number', () => {
  const company = {
    pantheonCompanyName: 'Adria nautika d.o.o.',
    pantheonCompanyAddress: 'Obala 14, 23000 Zadar',
    pantheonCompanyPIN: '12345678903',
  };
  const receipt = ticketText(moveTicket(bill, settings({}, { ...company, pantheonAcCompanyPrtTextA: ' ' })), '58 mm');
  expect(receipt.split('\n').slice(0, 4)).toEqual(['Adria nautika d.o.o.', 'Obala 14, 23000 Zadar', 'OIB: 12345678903', '-'.repeat(42)]);
});
