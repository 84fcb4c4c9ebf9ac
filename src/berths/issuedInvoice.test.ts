/*
 * Follows a berth invoice from its draft to the input for the server, the printed bill and a copy,
 * then checks how a line's fields turn back into numbers. The first two tests share one draft,
 * document type and print time, so a change to these fixtures shows up in the expected input and
 * in the snapshots. The later tests build lines of their own and pass them through lineEntries,
 * sometimes withDays, and finally withEntries, which compares the edited fields with those at the
 * start.
 */
import { expect, test } from 'vitest';
import type { Customer } from '../customers/customer.ts';
import { oneOffMark } from '../customers/customer.ts';
import type { BerthDraft, BerthLine } from '../documents/drafts/berthDraft.ts';
import { settings } from '../printing/tickets/testing.ts';
import { ticketText } from '../printing/writing.ts';
import type { QOJInvoicePDFQuery } from '../server/types.generated.ts';
import type { DocumentType, User } from '../session/user.ts';
import { copyTicket, issuedTicket } from './berthTicket.ts';
import { lineEntries, withDays, withEntries } from './enteredLine.ts';
import { invoiceInput, invoiceTotals, issuedInvoice } from './issuedInvoice.ts';
import { withBerthLine } from './openInvoice.ts';

const type = { type: '3500', acWorkPlace: 'LUKA1', acFiscalDevice: '1' } as DocumentType;
const printTime = new Date('2026-07-05T10:00:00+02:00');
/**
 * The zero percentage matters: a service whose anExcisePercent is undefined counts as one with
 * excise.
 */
const service = (values: object) =>
  ({ acIdent: 'VEZ-1', acName: 'Dnevni vez', anVAT: 25, anExcisePercent: 0, ...values }) as BerthLine['service'];
/**
 * With a price of 0 entered, the list price of the service is sent instead, hence the 20 and the 8
 * expected below.
 */
const entered = (values: object) => ({ quantity: 1, anPrice: 0, numberOfDays: 0, boatLength: 12, ...values }) as BerthLine['entered'];

/**
 * The customer carries the one-off mark, so the name and address replace the draft's own note in
 * the input, and the empty acPin adds no third line. The second line alone bears a fee: 2 % of
 * 8,00 is 0,16.
 */
const draft: BerthDraft = {
  uid: 'u1',
  customer: { acSubject: 'Hans Meier', acName2: oneOffMark, acAddress: 'Linz', acPin: '' } as Customer,
  items: [
    {
      number: 1,
      service: service({ anRtprice: 20, acClassif: 'Sidrište' }),
      entered: entered({ quantity: 3, rebate1: 10, rebate2: 5, numberOfDays: 3 }),
    },
    {
      number: 2,
      service: service({
        acIdent: 'VEZ-2',
        acName: 'Voda',
        anRtprice: 8,
        anVAT: 0,
        anExciseP: 2,
        dutyAcSetOfTax: 'LN',
        dutyName: 'Lučka naknada',
      }),
      entered: entered({ acNote: 'Slavina 4' }),
    },
  ],
  location: { acSubject: 'Riva' },
  payMethod: { acPayMethod: '1', acName: 'Gotovina', acFiscalGroup: 'G' } as BerthDraft['payMethod'],
  note: 'Kasni dolazak',
  vesselName: 'Burin',
  berth: 'R-7',
};
/**
 * The stray spaces in the worker's name are deliberate: the bill must show it as "Ana Kovač".
 */
const user = { ...settings({}, { pantheonCompanyName: 'Luka Jela' }).user, pantheonUser: { pantheonAcWorker: 'Ana  Kovač    ' } } as User;

test('an invoice is sent with the prices as they were counted, and a guest who is nowhere written down stands in its note', () => {
  const input = invoiceInput(draft, { type, printTime });
  expect(input).toMatchObject({
    note: 'Hans Meier\nLinz',
    customer: { acSubject: 'Krajnji kupac' },
    department: 'Riva',
    payMethod: '1',
    uID: 'u1',
  });
  expect(input.moveItems).toMatchObject([
    { acIdent: 'VEZ-1', anPrice: 20, quantity: 3, numberOfDays: 3, rebate1: 10 },
    { acIdent: 'VEZ-2', anPrice: 8 },
  ]);
});

test('the bill that the guest gets at once, and a copy from the server', () => {
  const input = invoiceInput(draft, { type, printTime });
  const printed = issuedInvoice(draft, input, { type, number: 15, printTime, user });
  // Both sums are made of unrounded fractions, so they are compared to nine decimals and not for
  // equality.
  expect(printed.singleTHeMove?.anForPay).toBeCloseTo(invoiceTotals(draft.items ?? []).forPay, 9);
  // The first line costs 20 × 0.9 × 0.95 = 17,10 a unit, so three make 51,30, and 25 % tax brings
  // them to 64,13. The second splits its 8,00 into a base of 7,84 and a fee of 0,16. The fee
  // stands apart from the total: 71,97 + 0,16 = 72,13.
  expect(ticketText(issuedTicket(printed, { type, user }), '58 mm')).toMatchInlineSnapshot(`
    "Luka Jela
    ------------------------------------------
    Račun                           15/LUKA1/1
    Interni broj                 26-350-000015
    Datum izdavanja        05. 07. 2026. 10:00
    Luka                                  Riva
    Kupac
    Hans Meier
    Linz
    Plovilo                              Burin
    ------------------------------------------
    Naziv
    Količina   Cijena     PDV           Ukupno
    Napomena
    ------------------------------------------
    1. Dnevni vez
    3,00       17,10      25,00 %        64,13
    2. Voda
    1,00       8,00       0,00 %          8,00
    Slavina 4
    ------------------------------------------
    Ukupno                               71,97
    Posebni porezi                        0,16
    Za platiti                       72,13 EUR
    ------------------------------------------
    Način plaćanja
    Gotovina                         72,13 EUR
    ------------------------------------------
    Porez         Osnovica                 PDV
    25,00 %       51,30 EUR          12,83 EUR
    0,00 %        7,84 EUR            0,00 EUR
    ------------------------------------------
    Lučka naknada                     0,16 EUR
    ------------------------------------------
    Referent                         Ana Kovač

    VAŽNO! MOLIMO ČUVAJTE RAČUN
    IMPORTANT! PLEASE, KEEP THIS RECEIPT

    VAŽNO / IMPORTANTE / IMPORTANT
    Siguran privez za vjetrove < 15 m/s i visn
    u vala < 1m. U slučaju jačih vjetrova i va
    lova, napustite vez!
    Ormeggio sicuro per venti <15 m / se altez
    za delle onde <1 m. In caso di forte vento
     e onde, lasciare l'ormeggio!
    Safe berth for winds <15 m / s and wave he
    ight <1m. In case of strong winds and wave
    s, leave the berth!

    Na stavke sa stopom 0 % PDV se ne obračuna
    va.


    "
  `);

  // The copy is read from qOJInvoicePDF, so the printed move is repeated there with a receiver of
  // its own. The new acReceiverNavigation replaces the guest's entirely, name and address
  // included.
  const saved = {
    ...printed,
    qOJInvoicePDF: {
      ...printed.singleTHeMove,
      acReceiver: 'K1',
      anFieldNB: 2,
      anVat: 0.16,
      acReceiverNavigation: { acPin: '12345678903' },
    },
  } as unknown as QOJInvoicePDFQuery;
  const copy = ticketText(copyTicket(saved, { type, user }), 'small 58 mm');
  // Just the lines that differ for a copy or depend on the narrower paper are kept; the pattern
  // also catches the table headings and the footnote with PDV.
  expect(copy.split('\n').filter((line) => /kopije|PDV|platiti|K1|OIB/.test(line))).toMatchInlineSnapshot(`
    [
      "Broj kopije                    2",
      "K1",
      "OIB: 12345678903",
      "Količina Cijena  PDV      Ukupno",
      "Za platiti        EUR      72,13",
      "Porez      Osnovica          PDV",
      "Na stavke sa stopom 0 % PDV se n",
    ]
  `);
});

test('lines are told apart by their numbers, and what nobody touched keeps its decimals', () => {
  const same: BerthLine = { number: 0, service: service({}), entered: entered({ quantity: 1.257, rebate1: 5 }) };
  // Number 0 marks a new line, so adding the same object twice appends it twice: max(0) + 1 gives
  // 1, then 1 + 1 gives 2.
  const [first, second] = withBerthLine(withBerthLine([], same), same);
  expect([first?.number, second?.number]).toEqual([1, 2]);
  if (!second) return;
  const start = lineEntries(second, {}, type);
  // The quantity's text equals the one at the start, so 1.257 is taken from the line and not read
  // back from the field.
  expect(withEntries(second, { ...start, note: 'novo' }, start).entered).toMatchObject({ quantity: 1.257, rebate1: 5, acNote: 'novo' });
  // Changed fields are parsed, with a decimal comma; an emptied rebate becomes 0 and doesn't fall
  // back to the former 5.
  expect(withEntries(second, { ...start, quantity: '2,5', rebate1: '' }, start).entered).toMatchObject({ quantity: 2.5, rebate1: 0 });
  const rebates = [false, true].map((adminIgnoreRebate1) => {
    // A line numbered 0 begins with the customer's rebate, not with the 5 it already holds. Its
    // fields are parsed even when untouched, or the 10 would be lost on saving.
    const forCustomer = lineEntries(same, { customer: { anRebate: 10 } as Customer }, { ...type, adminIgnoreRebate1 });
    return withEntries(same, forCustomer, forCustomer).entered?.rebate1;
  });
  expect(rebates, 'shown and hidden').toEqual([10, 0]);
});

// In the first case 3 days × 15 m make 45, although the days' text is the same as before. In the
// last one the missing length stops the count, so only the days change.
test.each<[string, { length?: number; days?: string; note?: string }, { quantity: number; numberOfDays: number; boatLength: number }]>([
  ['days typed anew count with the boat as it is now', { length: 15, days: '3' }, { quantity: 45, numberOfDays: 3, boatLength: 15 }],
  ['another note leaves the line as it was counted', { length: 15, note: 'novo' }, { quantity: 30, numberOfDays: 3, boatLength: 10 }],
  ['without the boat’s length, days count nothing', { days: '4' }, { quantity: 30, numberOfDays: 4, boatLength: 10 }],
])('%s', (_, { length, days, note }, expected) => {
  const line = { number: 1, service: service({}), entered: entered({ quantity: 30, numberOfDays: 3, boatLength: 10 }) };
  const start = lineEntries(line, {}, type);
  // Without typed days withDays isn't called, so the second case keeps its 10 m even though the
  // boat now has 15.
  const entries = days ? withDays(start, days, { boatLength: length }) : start;
  expect(withEntries(line, { ...entries, ...(note && { note }) }, start).entered).toMatchObject(expected);
});
