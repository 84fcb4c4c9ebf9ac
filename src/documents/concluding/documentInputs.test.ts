/*
 * Checks what a draft and its conclusion turn into when they are sent, as an order or as a goods
 * move. One full draft serves as the base, and each test changes only the fields that it is about,
 * in the draft, its lines or the document type. The first two tests pin the whole input, key order
 * included; the later ones look at single rules for payers, deadlines, dates, prices and the
 * merging of lines. The expected times hold only where local time is an hour ahead of UTC in
 * winter.
 */
import { expect, test } from 'vitest';
import type { Customer } from '../../customers/customer.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import type { EnteredLine } from '../drafts/draftLine.ts';
import { withInactiveSource } from '../drafts/shadowLines.ts';
import { creationInputForm } from '../drafts/storedInputs.ts';
import { article, customer, draftLine, picked, withSerials } from '../drafts/testing.ts';
import { documentFromAnotherInput, orderInput } from './documentInputs.ts';

/**
 * Two of these at 10 less 10 % come to 18, and with 25 % tax to 22.5: the fiscalBaseAmount and
 * fiscalTotal expected below.
 */
const screw = article({ anRtPrice: 10, anVat: 25 });
const nut = article({ acIdent: 'MATICA', anVat: 25 });
const printTime = new Date('2027-01-01T09:30:15Z');

/**
 * The work place and the device end up behind the counter in fiscalInternalNumber: 17, PP1 and 2
 * give 17/PP1/2.
 */
const usual = { id: 12, acWorkPlace: 'PP1', acFiscalDevice: '2', adminDefaultAcPriceRate: '1', arbitraryFields: [] };
const concluded = (type: Partial<DocumentType> = {}) => ({
  type: { ...usual, ...type } as unknown as DocumentType,
  printTime,
  protectiveCode: 'abc',
});

/**
 * Nearly every field has a value of its own, so one that lands under the wrong key shows up. The
 * dates have no zone and are read as local time: 10:00 in adDateDoc2 is sent as 09:00Z.
 */
const draft: Draft = {
  adDate: '2027-01-01T08:00:00.000',
  docId: 12,
  pairId: 8,
  fromDocAcKey: 'B',
  fromDocAcKeys: ['A', 'B'],
  note: 'Dostaviti do podneva',
  acDoc1: 'N-1',
  adDateDoc1: '2026-12-30T00:00:00.000',
  acDoc2: 'N-2',
  adDateDoc2: '2026-12-31T10:00:00.000',
  documentCounter: 17,
  customer: customer({ acSubject: 'MARINA', anDaysForPayment: 30 }),
  items: [draftLine(screw, { quantity: 2, rebate1: 10 })],
  uid: 'd1',
  deadlineDays: 3,
  acDelivery: 'K',
  acPayMethod: 'V',
  contact: 'Ana',
  contactEmail: 'ana@example.com',
  warehouse: { acSubject: 'SKL', acName2: 'Skladište' },
  additionalEntryFields: { 4: 'x' },
  additionalFields: { barcodeCounter: 2 },
};

const line = { quantity: 2, rebate1: 10, rebate2: 0, rebate3: 0, pantheonAcIdent: 'VIJAK-8', note: '', price: 10, packQuantity: 0 };

/**
 * Shared by orders and goods moves, in the order in which both send them.
 */
const terms = {
  documentType: 12,
  documentPair: 8,
  pantheonAcDelivery: 'K',
  pantheonAcPayMethod: 'V',
  contact: 'Ana',
  contactEmail: 'ana@example.com',
  deliveryDeadlineDays: 3,
  printTime: '2027-01-01T09:30:15.000Z',
};

/**
 * The due date is 30 days after the document's: local midnight of 31 January, which is 23:00Z on
 * the 30th. The time of day in adDate is dropped, so 08:00 is sent as midnight too. fiscalYear is
 * 2027 although documentDate reads 2026 in UTC, so it must not be cut out of that string.
 */
const books = {
  pantheonAcWarehouse: 'SKL',
  originalDocumentNumber: 'N-1',
  originalDocumentDate: '2026-12-29T23:00:00.000Z',
  originalDocument2Number: 'N-2',
  originalDocument2Date: '2026-12-31T09:00:00.000Z',
  // The first of January begins while it is still the old year in UTC.
  documentDate: '2026-12-31T23:00:00.000Z',
  adDate: '2026-12-31T23:00:00.000Z',
  adDateDue: '2027-01-30T23:00:00.000Z',
  zKI: 'abc',
  uID: 'd1',
  fiscalInternalNumber: '17/PP1/2',
  fiscalYear: 2027,
  fiscalSequenceNumber: 17,
  fiscalBaseAmount: 18,
  fiscalTotal: 22.5,
  additionalFields: '{"barcodeCounter":2}',
};

/** As it goes over the wire: the order counts too. */
const overTheWire = (input: object) => Object.entries(JSON.parse(JSON.stringify(input)));

test('an order is sent with what it comes to', () => {
  // The payer is empty because this customer names none. The additionalEntryFields of the draft
  // aren't expected in an order.
  expect(overTheWire(orderInput(draft, concluded()))).toEqual(
    Object.entries({
      note: 'Dostaviti do podneva',
      pantheonReceiverAcSubject: 'MARINA',
      pantheonPayerAcSubject: '',
      ...terms,
      items: [{ ...line, scans: [] }],
      ...books,
    }),
  );
});

test('a goods move names the documents that it was made from', () => {
  // Here the items come before the note, each with an originPantheonAnNo, and the receiver stands
  // in as payer.
  expect(overTheWire(documentFromAnotherInput(draft, concluded()))).toEqual(
    Object.entries({
      originPantheonAcKey: 'B',
      originPantheonAcKeyList: ['A', 'B'],
      items: [{ originPantheonAnNo: 0, ...line, scans: [] }],
      updateExisting: false,
      note: 'Dostaviti do podneva',
      pantheonReceiverAcSubject: 'MARINA',
      pantheonPayerAcSubject: 'MARINA',
      ...terms,
      ...books,
      additionalEntryFields: '{"4":"x"}',
    }),
  );
});

test('what nobody knows is left out', () => {
  const lines = [draftLine(article({ acIdent: null }))];
  const input = documentFromAnotherInput({ ...draft, warehouse: { acSubject: null, acName2: null }, items: lines }, concluded());
  // Comparing strings makes the order of keys count, and keys that are undefined are missing from
  // both sides.
  expect(JSON.stringify(input)).toBe(JSON.stringify(creationInputForm.write(input)));
});

// Without a customer the subjects are sent as empty strings, not left out. The last row is where
// the two kinds differ: with no payer of its own, an order sends an empty one and a goods move
// repeats the receiver.
test.each<[Partial<Customer> | undefined, string, string, string]>([
  [undefined, '', '', ''],
  [{ acSubject: 'MARINA', acPayer: 'GRUPA' }, 'MARINA', 'GRUPA', 'GRUPA'],
  [{ acSubject: 'MARINA' }, 'MARINA', '', 'MARINA'],
])('for %j the goods go to "%s"; an order is paid by "%s", a goods move by "%s"', (buyer, receiver, ofOrder, ofMove) => {
  const sold = { ...draft, customer: buyer && customer(buyer) };
  expect(orderInput(sold, concluded())).toMatchObject({ pantheonReceiverAcSubject: receiver, pantheonPayerAcSubject: ofOrder });
  expect(documentFromAnotherInput(sold, concluded())).toMatchObject({
    pantheonReceiverAcSubject: receiver,
    pantheonPayerAcSubject: ofMove,
  });
});

// A deadline that was entered is sent even if the type doesn't ask for one. An empty one is 0
// where it was asked for and -1 where it wasn't, so the two cases can be told apart.
test.each<[number | undefined, boolean, number]>([
  [4, false, 4],
  [undefined, true, 0],
  [undefined, false, -1],
])('a deadline of %s days, asked for: %s, is sent as %d', (deadlineDays, showDeliveryDeadlineDays, sent) => {
  expect(orderInput({ ...draft, deadlineDays }, concluded({ showDeliveryDeadlineDays })).deliveryDeadlineDays).toBe(sent);
});

test('an inventory is dated on the day of the count, and an order without a number is sent without one', () => {
  // The date of the count wins over adDate, and the year is 2026 although the print time lies in
  // 2027. A missing counter leaves a dash in fiscalInternalNumber.
  const input = orderInput({ ...draft, date: '2026-12-31T00:00:00.000', documentCounter: undefined }, concluded());
  expect(input).toMatchObject({ documentDate: '2026-12-30T23:00:00.000Z', fiscalYear: 2026, fiscalInternalNumber: '-/PP1/2' });
  expect(input.fiscalSequenceNumber).toBeUndefined();
});

test.each<[string, Partial<DocumentType>, Partial<EnteredLine>, number]>([
  ['the article’s own, as it was when the document was entered', {}, {}, 10],
  ['that of a company, in cents', {}, { price: 8.126 }, 8.13],
  ['that on the shelf, without its tax', { isRetail: true }, {}, 10.392],
  ['none where the user saw none: the ERP knows it', { articleDontShowPriceAnyWhere: true }, {}, 0],
  ['none for what comes in: the supplier sets it', { functionality: 'WAREHOUSE_RECEIPT' }, {}, 0],
])('a line is sent with the price at which it was counted: %s', (_, type, entered, price) => {
  // The article carries both prices, so the type decides which one counts: 10 without tax, or
  // 12.99 with 25 % in it, which is 12.99 / 1.25 = 10.392 and isn't rounded to cents.
  const lines = [draftLine(article({ ...screw, anSalePrice: 12.99 }), { quantity: 1, ...entered })];
  expect(documentFromAnotherInput({ ...draft, items: lines }, concluded(type)).items).toMatchObject([{ price }]);
});

// In the second row adDate and the print time both stay in 2027, so 2026 can only come with the
// bill that is being changed.
test.each<[string, Partial<Draft>, number]>([
  ['its print time, though the user has dated it back', { adDate: '2026-12-31T00:00:00.000' }, 2027],
  ['the bill that it changes', { updateExisting: true, fromDocAcKey: '2631000000017' }, 2026],
])('the number of a bill is of the year of %s', (_, values, fiscalYear) => {
  expect(documentFromAnotherInput({ ...draft, ...values }, concluded())).toMatchObject({ fiscalYear, fiscalSequenceNumber: 17 });
});

test('several lines of an article are sent as one only where each unit costs the same', () => {
  const from = (acKey: string, values: Partial<EnteredLine>) =>
    draftLine(screw, { originPantheonDetails: [{ acKey, anNo: 1 }], packQuantity: 1, ...values });
  // The first, third and fourth lines cost 10 each with the same rebates, whether the price was
  // entered or is the article's, so they become one. B differs in price and D in its second
  // rebate, and both stay apart.
  const lines = [
    from('A', { quantity: 0.1, note: 'hitno' }),
    from('B', { quantity: 5, price: 9 }),
    from('C', { quantity: 0.1, price: 10, note: ' ' }),
    from('C', { quantity: 0.1, packQuantity: 0 }),
    from('D', { quantity: 5, price: 10, rebate2: 5 }),
    draftLine(nut, { quantity: 1 }),
    draftLine(nut, { quantity: 2 }),
  ];
  const grouped = concluded({ showArticlesGroupedByCodeButSeparate: true });
  const separate = documentFromAnotherInput({ ...draft, items: lines }, concluded());
  const input = documentFromAnotherInput({ ...draft, items: lines }, grouped);
  expect(separate.items).toHaveLength(7);
  // 0.1 three times is 0.30000000000000004 in floating point, so the exact 0.3 needs rounding
  // after the sum. Packs add up to 1 + 1 + 0 = 2, the blank note is skipped, and C is named once
  // though two lines came from it. A merged line takes the place of its first one.
  expect(input.items).toMatchObject([
    { quantity: 0.3, packQuantity: 2, price: 10, note: 'hitno', originPantheonDetails: [{ acKey: 'A' }, { acKey: 'C' }] },
    { quantity: 5, price: 9, originPantheonDetails: [{ acKey: 'B' }] },
    { quantity: 5, price: 10, rebate2: 5 },
    { quantity: 3, pantheonAcIdent: 'MATICA', originPantheonDetails: undefined },
  ]);
  // Merging must not move the total, or the bill would differ from what its lines were counted at.
  expect(input.fiscalTotal).toBe(separate.fiscalTotal);
});

test('a batch on two pallets stays two lines: each knows its pallet', () => {
  const on = (shortCode: string) => {
    const relatedPallet = { shortCode, createdAt: '2026-12-30T08:00:00.000' };
    return withSerials(draftLine(nut, { quantity: 2 }), picked('LOT-1', { quantity: 2, relatedPallet }));
  };
  const type = concluded({ showArticlesGroupedByCodeButSeparate: true });
  // Both the line and its batch add up, 2 + 2 = 4 on P1. Merging by article and batch alone would
  // give 6 and lose a pallet.
  expect(documentFromAnotherInput({ ...draft, items: [on('P1'), on('P1'), on('P2')] }, type).items).toMatchObject([
    { quantity: 4, serialNumbers: [{ serialNumber: 'LOT-1', quantity: 4, pallet: { shortCode: 'P1' } }] },
    { quantity: 2, serialNumbers: [{ serialNumber: 'LOT-1', quantity: 2, pallet: { shortCode: 'P2' } }] },
  ]);
});

test('a piece that is exchanged for the same goes out and comes back', () => {
  // The two quantities cancel out: merged they would be one line of 0, and neither piece would be
  // seen to move.
  const lines = [1, -1].map((quantity) => withSerials(draftLine(nut, { quantity }), picked(`A${quantity}`, { quantity })));
  const type = concluded({ showArticlesGroupedByCodeButSeparate: true });
  expect(documentFromAnotherInput({ ...draft, items: lines }, type).items).toMatchObject([
    { quantity: 1, serialNumbers: [{ serialNumber: 'A1' }] },
    { quantity: -1, serialNumbers: [{ serialNumber: 'A-1' }] },
  ]);
});

test('what was expected and nobody took up is sent with quantity 0, where the type wants it', () => {
  // Only the first is left over: the draft already has a line of the second's article, and the
  // third has an inactive source. What is sent of the first has its packs set to 0 as well, though
  // 1 was expected.
  const shadows = [
    draftLine(nut, { quantity: 4, packQuantity: 1 }, -1),
    draftLine(screw, { quantity: 4 }, -2),
    withInactiveSource(draftLine(nut, {}, -3)),
  ];
  const sent = documentFromAnotherInput({ ...draft, shadowItems: shadows }, concluded({ sendLeftoverShadowsWithZero: true }));
  expect(sent.items).toMatchObject([
    { pantheonAcIdent: 'VIJAK-8', quantity: 2 },
    { pantheonAcIdent: 'MATICA', quantity: 0, packQuantity: 0 },
  ]);
  expect(orderInput({ ...draft, shadowItems: shadows }, concluded()).items).toHaveLength(1);
});
