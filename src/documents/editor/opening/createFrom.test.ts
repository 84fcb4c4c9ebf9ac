import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../../dev-server/core/asking.ts';
import type { THeMove, THeOrder, THeOrderItem, THfWoex, THfWoexItem } from '../../../../dev-server/core/rows.generated.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import type { Article } from '../../../articles/article.ts';
import { available, reserved } from '../../../articles/availability.ts';
import { payMethods } from '../../../customers/methods.ts';
import { paperText } from '../../../pdf/testing.ts';
import { ticketText } from '../../../printing/writing.ts';
import { lacksSerials } from '../../../serialNumbers/serialsInDraft.ts';
import { connectTo } from '../../../server/testing.ts';
import { currentUser, signIn } from '../../../session/session.ts';
import { type DocumentType, type DocumentTypePair, documentTypes } from '../../../session/user.ts';
import { confirm, showError } from '../../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import type { PageName, PageTable } from '../../../ui/navigation.tsx';
import { open } from '../../../ui/navigation.tsx';
import { concludedKinds, savedMove } from '../../concluding/concludedKinds.ts';
import { offlineMove } from '../../concluding/offlineMove.ts';
import type { Draft } from '../../drafts/draft.ts';
import { reservedFor } from '../../drafts/reservedGoods.ts';
import { draftForm, writeDraft } from '../../drafts/storedDraft.ts';
import { customer } from '../../drafts/testing.ts';
import { draftTotals } from '../../prices/totals.ts';
import { withCustomerAndTerms } from '../header/payerTerms.ts';
import { needsLabel } from '../scanning/pallets.ts';
import { type CreateFrom, createFrom } from './createFrom.ts';
import { startDocument } from './newDocument.ts';

const user = { isHere: true };
vi.mock('../../../ui/navigation.tsx', () => ({
  open: vi.fn(),
  startWith: vi.fn(),
  preload: vi.fn(),
  loadAhead: vi.fn(),
  canOpen: async () => true,
  stayingHere: () => () => user.isHere,
}));
vi.mock('../../../ui/dialogs/messages.tsx', () => ({
  confirm: vi.fn(),
  showInfo: vi.fn(),
  showError: vi.fn(),
  showToast: () => () => {},
}));
vi.mock('../../../customers/methods.ts', { spy: true });
vi.mock('../../../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn() }));
vi.mock('../../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany({ articles: 10, customers: 3 });
connectTo(company);
const { store } = company;

beforeAll(async () => {
  await signIn(await tokenOf(company, 'demo'));
});
beforeEach(() => void vi.resetAllMocks());

const typeWith = (code: string, settings: Partial<DocumentType> = {}): DocumentType => ({
  ...(documentTypes(currentUser()).find(({ type }) => type === code) ?? expect.fail(code)),
  ...settings,
});

/** The draft with which the editor was opened, if it was. */
async function made(asked: CreateFrom) {
  await createFrom(asked);
  const call = vi.mocked(open).mock.calls.find(([page]) => page === 'documentEditor');
  const { document } = (call?.[1] ?? {}) as Partial<PageTable['documentEditor']>;
  await document?.close();
  return document?.now();
}

const line = { acIdent: 'VIJ-0001', anQty: 4, anPrice: 10, anPackQty: 2 };
const copied = { quantity: 4, packQuantity: 2, price: 10 };

const keyOf = (type: string, number: number) => `26${type}900000${number}`;

function move(number: number, values: Partial<THeMove> = {}, acDocType = '3300') {
  const acKey = keyOf(acDocType, number);
  store.insert('THeMove', { acKey, acDocType, acReceiver: 'K00001', acPrsn3: 'K00002', ...values });
  store.insert('THeMoveItem', { acKey, anNo: 1, ...line });
  return acKey;
}

function issued(number: number) {
  const acKey = move(number);
  store.insert('VHeMoveFiscalisation', { acKey, acZik: 'f00d' });
  return acKey;
}

function order(number: number, values: Partial<THeOrder> = {}, delivered: Partial<THeOrderItem> = {}) {
  const acKey = keyOf('0100', number);
  store.insert('THeOrder', { acKey, acDocType: '0100', acReceiver: 'K00001', acConsignee: 'K00002', ...values });
  store.insert('THeOrderItem', { acKey, anNo: 1, anQtyDispDoc: 1, ...line, ...delivered });
  return acKey;
}

function production(number: number, values: Partial<THfWoex> = {}, made: Partial<THfWoexItem> = {}) {
  const acKey = keyOf('7000', number);
  store.insert('THfWoex', { acKey, acDocType: '7000', acReceiver: 'K00001', acIdent: 'VIJ-0002', anPlanQty: 9, ...values });
  store.insert('THfWoexItem', { acKey, anNo: 1, ...line, ...made });
  return acKey;
}

const pair = (values: Partial<DocumentTypePair>) => values as DocumentTypePair;

/** Customer, warehouse and lines. */
type Outcome = [customer: string | undefined, warehouse: string, lines: object[]];

test.each<[string, () => CreateFrom, Outcome]>([
  [
    'a delivery note is made again for whom it was, from the warehouse in which the goods are',
    () => ({ from: typeWith('3300'), acKeys: [move(1, { acReceiver: 'SKL-ST' })] }),
    ['K00002', 'SKL-ST', [copied]],
  ],
  [
    'another type issues from its own warehouse',
    () => ({ from: typeWith('3300'), to: typeWith('3330'), acKeys: [move(1, { acReceiver: 'SKL-ST' })] }),
    ['K00002', 'SKL-ZG', [copied]],
  ],
  [
    'several notes for different payers become one invoice',
    () => ({ from: typeWith('3300'), to: typeWith('3000'), acKeys: [move(1), move(2, { acReceiver: 'K00003' })] }),
    ['K00002', 'SKL-ZG', [copied, copied]],
  ],
  [
    'who pays is the customer of a note that names nobody else',
    () => ({ from: typeWith('3300'), acKeys: [move(1, { acPrsn3: ' ' })] }),
    ['K00001', 'SKL-ZG', [copied]],
  ],
  [
    'goods go to the department where the type wants it',
    () => ({ from: typeWith('3300', { showDepartmentOutAsReceiver: true }), acKeys: [move(1, { acDeptOut: 'K00003' })] }),
    ['K00003', 'SKL-ZG', [copied]],
  ],
  [
    'what is repeated, changed or taken back stays with its customer',
    () => ({
      from: typeWith('3300', { showDepartmentOutAsReceiver: true }),
      acKeys: [move(1, { acDeptOut: 'K00003' })],
      preserveParties: true,
    }),
    ['K00002', 'SKL-ZG', [copied]],
  ],
  [
    'so does a production order',
    () => ({
      from: typeWith('7000', { showDepartmentAsReceiver: true }),
      acKeys: [production(1, { acDept: 'PRO' })],
      preserveParties: true,
    }),
    ['K00001', 'SKL-ZG', [{ ...copied, packQuantity: 0 }]],
  ],
  [
    'a department counts for what names no customer',
    () => ({
      from: typeWith('3300', { showDepartmentOutAsReceiver: true }),
      acKeys: [move(1, { acReceiver: null, acPrsn3: null, acDeptOut: 'K00003' })],
      preserveParties: true,
    }),
    ['K00003', 'SKL-ZG', [copied]],
  ],
  [
    'a type can have one customer for all',
    () => ({ from: typeWith('3300', { defaultToThisCustomer: 'GOTOVINA' }), acKeys: [move(1)] }),
    ['GOTOVINA', 'SKL-ZG', [copied]],
  ],
  [
    'but not for what is repeated',
    () => ({ from: typeWith('3300', { defaultToThisCustomer: 'GOTOVINA' }), acKeys: [move(1)], preserveParties: true }),
    ['K00002', 'SKL-ZG', [copied]],
  ],
  [
    'a repeated delivery note begins in the warehouse that it came from, wherever it went',
    () => ({ from: typeWith('3300'), acKeys: [move(1, { acIssuer: 'SKL-RI', acReceiver: 'SKL-ST' })], preserveParties: true }),
    ['K00002', 'SKL-RI', [copied]],
  ],
  [
    'a repeated transfer goes from and to the same warehouses',
    () => ({
      from: typeWith('2000'),
      acKeys: [move(1, { acIssuer: 'SKL-RI', acReceiver: 'SKL-ST', acPrsn3: 'SKL-ST' }, '2000')],
      preserveParties: true,
    }),
    ['SKL-RI', 'SKL-ST', [copied]],
  ],
  [
    'a repeated receipt comes from the same supplier into the same warehouse',
    () => ({
      from: typeWith('1000'),
      acKeys: [move(1, { acIssuer: 'K00003', acReceiver: 'SKL-ST', acPrsn3: null }, '1000')],
      preserveParties: true,
    }),
    ['K00003', 'SKL-ST', [copied]],
  ],
  [
    'a repeated stocktaking is for nobody',
    () => ({
      from: typeWith('5000'),
      acKeys: [move(1, { acIssuer: 'SKL-ST', acReceiver: '', acPrsn3: '' }, '5000')],
      preserveParties: true,
    }),
    [undefined, 'SKL-ST', [copied]],
  ],
  [
    'goods that lie with a customer in consignment are sold to them',
    () => {
      store.update('THeSetSubj', { acSubject: 'K00002' }, { acWarehouse: 'T', acBuyer: 'T' });
      return { from: typeWith('2000'), to: typeWith('3330'), acKeys: [move(1, { acReceiver: 'K00002' }, '2000')] };
    },
    ['K00002', 'SKL-ZG', [{ quantity: 4 }]],
  ],
  [
    'an order is made again for whom it was, and not for the one who pays',
    () => ({ from: typeWith('0100'), acKeys: [order(1)] }),
    ['K00001', 'SKL-ZG', [copied]],
  ],
  [
    'an order of another type is for the one customer that this has',
    () => ({ from: typeWith('0100'), to: typeWith('0110', { defaultToThisCustomer: 'GOTOVINA' }), acKeys: [order(1)] }),
    ['GOTOVINA', 'SKL-ZG', [copied]],
  ],
  [
    'an order without a receiver is for the other one',
    () => ({ from: typeWith('0100'), acKeys: [order(1, { acReceiver: ' ' })] }),
    ['K00002', 'SKL-ZG', [copied]],
  ],
  [
    'so is a production order, without packages',
    () => ({ from: typeWith('7000'), acKeys: [production(1)] }),
    ['K00001', 'SKL-ZG', [{ ...copied, packQuantity: 0 }]],
  ],
  [
    'one that isn’t produced yet is repeated as it was planned',
    () => ({ from: typeWith('7000'), acKeys: [production(1, {}, { anQty: 0, anPlanQty: 6 })] }),
    ['K00001', 'SKL-ZG', [{ ...copied, quantity: 6, packQuantity: 0 }]],
  ],
  [
    'an order comes of a delivery note',
    () => ({ from: typeWith('3300'), to: typeWith('0100'), acKeys: [move(1)], pair: pair({ defaultQuantity: 1 }) }),
    ['K00001', 'SKL-ZG', [{ ...copied, quantity: 1, packQuantity: 0.5 }]],
  ],
  [
    'what is left of two orders becomes a delivery note',
    () => ({ from: typeWith('0100'), to: typeWith('3310'), acKeys: [order(1, { acWarehouse: 'SKL-RI' }), order(2)] }),
    [
      'K00001',
      'SKL-RI',
      [
        { ...copied, quantity: 3, packQuantity: 1.5 },
        { ...copied, quantity: 3, packQuantity: 1.5 },
      ],
    ],
  ],
])('%s', async (_, asked, [customer, warehouse, lines]) => {
  const draft = await made(asked());
  expect(vi.mocked(showError).mock.calls).toEqual([]);
  expect([draft?.customer?.acSubject, draft?.warehouse?.acSubject]).toEqual([customer, warehouse]);
  expect(draft?.items.map(({ entered }) => entered)).toMatchObject(lines);
});

test.each<[string, () => CreateFrom, string]>([
  [
    'for different people',
    () => ({ from: typeWith('3300'), acKeys: [move(1), move(2, { acReceiver: 'K00003', acPrsn3: 'K00003' })] }),
    'error_differentReceivers',
  ],
  [
    'of a kind that it never becomes',
    () => ({ from: typeWith('0100'), to: typeWith('7000'), acKeys: [order(1)] }),
    'unknown_document_combination',
  ],
  ['of a kind that nothing comes of', () => ({ from: typeWith('8600'), acKeys: ['26860090000001'] }), 'unknown_document_combination'],
  ['that is gone', () => ({ from: typeWith('3300'), acKeys: [move(1), keyOf('3300', 2)] }), 'no_data: 26-3300-9000002'],
  [
    'that is gone, for another kind',
    () => ({ from: typeWith('0100'), to: typeWith('3310'), acKeys: [keyOf('0100', 2)] }),
    'no_data: 26-0100-9000002',
  ],
  [
    'of which everything is delivered',
    () => ({ from: typeWith('0100'), to: typeWith('3310'), acKeys: [order(1, {}, { anQtyDispDoc: 4 })] }),
    'nothing_to_take_over',
  ],
  [
    'that was never carried out, to take it back',
    () => ({ from: typeWith('7000'), acKeys: [production(1, {}, { anQty: 0, anPlanQty: 6 })], negateValues: true }),
    'nothing_was_produced',
  ],
  [
    'in another currency, with prices',
    () => ({ from: typeWith('0100'), to: typeWith('3000'), acKeys: [order(1, { acCurrency: 'USD' })] }),
    'document_x_is_in_currency_y',
  ],
  [
    'in another currency, to take it back',
    () => ({ from: typeWith('3300'), acKeys: [move(1, { acCurrency: 'USD' })], negateValues: true }),
    'document_x_is_in_currency_y',
  ],
  [
    'in another currency, though only its lines have prices',
    () => ({ from: typeWith('1000', { articleDontShowPriceAnyWhere: false }), acKeys: [move(1, { acCurrency: 'USD' }, '1000')] }),
    'document_x_is_in_currency_y',
  ],
  [
    'that was issued, to change it',
    () => ({ from: typeWith('3300'), acKeys: [issued(9)], updateExisting: true }),
    'issued_document_x_stays',
  ],
  [
    'that nobody knows how to deliver',
    () => ({ from: typeWith('0100'), to: typeWith('3310'), acKeys: [order(1)], pair: pair({ deliveryIsRequired: true }) }),
    'error_deliveryRequired_x',
  ],
])('nothing is made of a document %s, and the user reads why', async (_, asked, message) => {
  expect(await made(asked())).toBeUndefined();
  expect(vi.mocked(showError).mock.calls).toEqual([[message]]);
});

/** Has the user choose this on these pages, or nothing. */
const choosing = (choices: Partial<Record<PageName, object>>) =>
  vi.mocked(open).mockImplementation(async (page) => choices[page] as undefined);

test.each([
  ['customer', 'customerPicker', { acPrsn3: 'NOBODY' }, {}],
  ['warehouse', 'warehousePicker', {}, { acIssuer: null, warehouseName: ' ' }],
] as const)('a %s that is missing is chosen', async (part, page, values, settings) => {
  const asked = { from: typeWith('3300', settings), acKeys: [move(1, values)] };
  expect(await made(asked)).toBeUndefined();
  expect(vi.mocked(open).mock.calls.map(([opened]) => opened)).toEqual([page]);
  choosing({ [page]: { acSubject: 'SKL-ST' } });
  expect(await made(asked)).toMatchObject({ [part]: { acSubject: 'SKL-ST' } });
});

test('of an order that is on several shelves, the user says which goods they mean', async () => {
  const acKey = order(1);
  const [shelf] = store.row('THeSetItem', { acIdent: 'VIJ-0001' })?.acFieldSb?.match(/\d$/) ?? [];
  const asked = { from: typeWith('0100'), to: typeWith('3340'), acKeys: [acKey] };
  expect(await made(asked)).toBeUndefined();
  expect(showOptionPicker).toHaveBeenCalledTimes(1);
  vi.mocked(showOptionPicker).mockResolvedValue(shelf);
  expect((await made(asked))?.items.length).toBe(1);
  vi.mocked(open).mockClear();
  // What is taken back or repeated has all its goods.
  expect((await made({ from: asked.to, acKeys: [move(1, {}, '3340')], preserveParties: true }))?.items.length).toBe(1);
  vi.mocked(open).mockClear();
  // One that was scanned with the key needs no question, and neither does anybody who has chosen several orders.
  expect(await made({ ...asked, modifierChar: '9' })).toBeUndefined();
  vi.mocked(open).mockClear();
  expect((await made({ ...asked, acKeys: [acKey, order(2)] }))?.items.length).toBe(2);
  expect(showOptionPicker).toHaveBeenCalledTimes(2);
});

test.each([
  ['handed to a colleague', 'AKO'],
  ['put into a van', 'VOZ-1'],
])('goods that were %s go on to a customer of the new document’s type', async (_, acReceiver) => {
  const to = typeWith('3330');
  await made({ from: typeWith('2000'), to, acKeys: [move(1, { acReceiver, acPrsn3: acReceiver }, '2000')] });
  expect(vi.mocked(open).mock.calls).toEqual([['customerPicker', { type: to }]]);
});

test('a goods receipt of a transfer names the warehouse that the goods came from', async () => {
  const transfer = move(1, { acIssuer: 'SKL-RI', acReceiver: 'VOZ-1', acPrsn3: 'VOZ-1' }, '2000');
  const draft = await made({ from: typeWith('2000'), to: typeWith('1000'), acKeys: [transfer] });
  expect([draft?.customer?.acSubject?.trim(), draft?.warehouse?.acSubject?.trim()]).toEqual(['SKL-RI', 'VOZ-1']);
});

test('goods of a transfer cost a customer what they would if somebody had entered them', async () => {
  store.update('THeSetItem', { acIdent: 'VIJ-0001' }, { anRtPrice: 12, anWsprice: 12, anWsprice2: 12 });
  store.update('THeSetSubj', { acSubject: 'K00001' }, { anRebate: 8, acPayer: null, acPriceRate: '1' });
  const acKey = move(5, { acPrsn3: 'K00001' }, '2000');
  store.update('THeMoveItem', { acKey, anNo: 1 }, { anPrice: 3, anRebate1: 50, anRebate2: 5 });
  const type = typeWith('3330');
  const draft = (await made({ from: typeWith('2000'), to: type, acKeys: [acKey] })) ?? expect.fail();
  expect(draft.items[0]?.entered).toMatchObject({ quantity: 4, rebate1: 8, rebate2: 0, originPantheonDetails: [{ acKey, anNo: 1 }] });
  // Four pieces for 12 each, less 8 per cent, before taxes.
  expect(draftTotals(draft, type).vatBase).toBe(44.16);
});

test.each([
  ['made again for another customer has that one’s rebates', '0100', 10, { rebate1: 4, rebate2: 0 }],
  ['made again for another customer has them without a price too', '0100', 0, { rebate1: 4, rebate2: 0 }],
  ['billed costs what was agreed, whoever pays', '3100', 10, { price: 10, rebate1: 12, rebate2: 3 }],
])('an order that is %s', async (_, code, anPrice, expected) => {
  const type = typeWith(code);
  const acKeys = [order(60, {}, { anPrice, anRebate1: 12, anRebate2: 3 })];
  const draft = await made({ from: typeWith('0100'), to: type, acKeys });
  const other = draft && withCustomerAndTerms(draft, customer({ acSubject: 'KAMP', anRebate: 4 }), type);
  expect([draft, other].map((each) => each?.items[0]?.entered)).toMatchObject([{ rebate1: 12, rebate2: 3 }, expected]);
});

test.each<[string, string, delivered: number, to: string, answer: boolean, isAsked: boolean]>([
  ['an open order', '1', 1, '3300', false, false],
  ['one that has ended', '9', 4, '3300', false, false],
  ['one that has ended with open lines', '9', 1, '3300', true, true],
  ['one that has ended with open lines, and the user had not seen that', '9', 1, '3000', false, true],
  ['an ended order that is ordered again', '9', 1, '0110', false, false],
])('a document is made of %s', async (_, acStatus, anQtyDispDoc, to, answer, isAsked) => {
  vi.mocked(confirm).mockResolvedValue(answer);
  const draft = await made({ from: typeWith('0100'), to: typeWith(to), acKeys: [order(1, { acStatus }, { anQtyDispDoc })] });
  expect(vi.mocked(confirm).mock.calls).toEqual(isAsked ? [['order_x_is_ended_make_anyway']] : []);
  expect(!!draft).toBe(!isAsked || answer);
});

test('nothing follows a user who has gone back', async () => {
  user.isHere = false;
  expect(await createFrom({ from: typeWith('3300'), acKeys: [move(1, { acPrsn3: 'NOBODY' })] })).toBe(false);
  user.isHere = true;
  expect([open, showError].flatMap((shown) => vi.mocked(shown).mock.calls)).toEqual([]);
});

test('a cancelled receipt knows how it was paid, also when it is opened again', async () => {
  const acKey = move(1, { acPayMethod: 'K' }, '3300');
  store.insert('THeMovePaymentRecord', { tHeMoveAcKey: acKey, paymentResponse: '{"sequenceNumber":7}' });
  const draft = await made({ from: typeWith('3300'), acKeys: [acKey], negateValues: true, preserveParties: true });
  const stored = draftForm.read(JSON.parse(writeDraft(draftForm, draft as Draft)));
  expect(stored).toMatchObject({ negateValues: true, cancelledPayment: '{"sequenceNumber":7}', fromDocAcKey: acKey });
  expect(stored.items[0]?.entered).toMatchObject({ quantity: -4, packQuantity: -2 });
});

test.each<[string, Partial<CreateFrom>, Partial<DocumentType>, string]>([
  ['made of a note is paid as its type says', {}, {}, '1'],
  ['that stands beside what it changes is paid as its type says', { isSecond: true }, {}, '1'],
  ['that takes one back is paid back as that was paid', { negateValues: true }, {}, '3'],
  ['whose type has a way that the company doesn’t have is paid as the note', {}, { defaultPaymentMethod: '99' }, '3'],
])('a bill %s', async (_, how, settings, expected) => {
  const acKeys = [move(1, { acPayMethod: '3' })];
  await createFrom({ from: typeWith('3300'), to: typeWith('3100', settings), acKeys, ...how });
  const [, { document }] = vi.mocked(open).mock.calls[0] as ['documentEditor', PageTable['documentEditor']];
  await vi.waitFor(() => expect(document.now().acPayMethod?.trim()).toBe(expected));
  await document.close();
});

test('a note keeps the way to pay of its order where nobody knows the one of its type', async () => {
  vi.mocked(payMethods).mockRejectedValueOnce(new Error('offline'));
  const type = typeWith('3300', { defaultPaymentMethod: '1' });
  expect(await made({ from: typeWith('0100'), to: type, acKeys: [order(1, { acPayMethod: '3' })] })).toMatchObject({ acPayMethod: '3' });
});

test('an order that changes another keeps its way to pay', async () => {
  const type = typeWith('0100', { defaultPaymentMethod: '1' });
  expect(await made({ from: type, acKeys: [order(1, { acPayMethod: '3' })], isSecond: true })).toMatchObject({ acPayMethod: '3' });
});

test('a stocktaking has the customer of its type, and needs nothing that bills need', async () => {
  await startDocument({ type: typeWith('5000', { defaultToThisCustomer: 'GOTOVINA', mustFiscalize: true }) });
  expect(vi.mocked(open).mock.calls).toMatchObject([['documentEditor', {}]]);
  const [, { document }] = vi.mocked(open).mock.calls[0] as ['documentEditor', PageTable['documentEditor']];
  await document.close();
  expect(document.now().customer?.acSubject?.trim()).toBe('GOTOVINA');
});

test('a delivery note knows that its pallets need a label, also when it is opened again', async () => {
  store.update('THeSetSubj', { acSubject: 'K00002' }, { acFieldSb: 'SSCC' });
  const type = typeWith('3360');
  const draft = await made({ from: typeWith('0100'), to: type, acKeys: [order(1)] });
  const stored = draftForm.read(JSON.parse(writeDraft(draftForm, draft as Draft)));
  const forOther = { ...stored, customer: customer({ acSubject: 'K00003' }) };
  expect([stored, forOther].map((each) => needsLabel({ type, now: () => each }))).toEqual([true, false]);
});

test('what lies there for an order can be delivered, also when the document is opened again', async () => {
  const [acIdent, acWarehouse] = ['VIJ-0001', 'SKL-ZG'];
  store.put('THeStock', { acIdent, acWarehouse }, { anStock: 9, anReserved: 8 });
  const type = typeWith('3310');
  const acKeys = [order(71, { acWarehouse }, { anReserved: 4 }), order(72, { acWarehouse: 'MP-ZG' }, { anReserved: 4 })];
  const draft = await made({ from: typeWith('0100'), to: type, acKeys });
  const kept = draftForm.read(JSON.parse(writeDraft(draftForm, draft ?? expect.fail())));
  const [line] = [...kept.items, ...(kept.shadowItems ?? [])];
  const own = reservedFor({ ...kept, items: [] }, line ?? expect.fail(), kept.warehouse?.acSubject);
  expect([own.reserved, available(line?.article, type, own.quantity)]).toEqual([4, 5]);
});

test('who changes a delivery note can have its goods again, in any line, and what still lies there for its order', async () => {
  const [acIdent, acWarehouse] = ['VIJ-0001', 'SKL-ZG'];
  store.put('THeStock', { acIdent, acWarehouse }, { anStock: 9, anReserved: 8 });
  const type = typeWith('3310');
  const acKey = move(71, { acIssuer: acWarehouse });
  for (const acSourceKey of [order(73, { acWarehouse }, { anReserved: 3 }), order(74, { acWarehouse: 'MP-ZG' }, { anReserved: 4 })])
    store.insert('THeLinkMoveItemOrderItem', { acKey, anNo: 1, acSourceKey, anSourceNo: 1 });
  const draft = (await made({ from: type, acKeys: [acKey], updateExisting: true, preserveParties: true })) ?? expect.fail();
  const [line] = draft.items;
  const stock = (items: Draft['items']) => {
    const own = reservedFor({ ...draft, items }, { article: line?.article }, draft.warehouse?.acSubject);
    return [available(line?.article, type, own.quantity), reserved(line?.article, own.reserved)];
  };
  // Only what lies there for the order was reserved for others no more: the note's own goods had left.
  expect([line?.entered.quantity, stock([]), stock(draft.items)]).toEqual([4, [8, 5], [4, 5]]);
});

test('an invoice has the goods of its delivery notes, whatever the stock, and needs serial numbers only for what it sells itself', async () => {
  store.put('THeStock', { acIdent: 'VIJ-0001', acWarehouse: 'SKL-ZG' }, { anStock: 1, anReserved: 0 });
  const type = typeWith('3000', { adminItemQuantityMustBeInStock: true, adminSerialNumbersAreNotAutomated: true });
  const invoice = (await made({ from: typeWith('3300'), to: type, acKeys: [move(75), move(76)] })) ?? expect.fail();
  const draft = draftForm.read(JSON.parse(writeDraft(draftForm, invoice)));
  const [line = expect.fail()] = draft.items;
  const own = reservedFor(draft, line, draft.warehouse?.acSubject);
  expect(available(line.article, type, own.quantity)).toBe(5);
  const batches = [{ acSerialNo: 'L-1', anStock: 9, anReserved: 0 }] as never;
  const numbered = { ...line, article: { ...line.article, acSerialNo: 'K', tHeStockSerialNos: batches } as Article };
  const sold = { ...numbered, entered: { ...line.entered, originPantheonDetails: undefined } };
  expect([numbered, sold].map((each) => lacksSerials(each, draft, type, undefined))).toEqual([false, true]);
});

test('a delivered article that is sold out can be entered again where only those in stock are found', async () => {
  const type = typeWith('3000', { articleSearchShowOnlyInStock: true });
  const draft = await made({ from: typeWith('3300'), to: type, acKeys: [move(77)] });
  expect(draft?.reserved).toEqual([{ article: 'VIJ-0001', quantity: 4, isTaken: true }]);
});

test('a document that takes the place of another keeps what it says, with its serial numbers', async () => {
  const days = { adDate: '2026-01-30T23:00:00.000Z', adDateDue: '2026-03-01T23:00:00.000Z' };
  const acKey = move(1, { acIssuer: 'SKL-RI', acDelivery: 'KURIR', acContactPrsn: 'Ana', ...days });
  store.insert('THeMoveItemSerialNo', { acKey, anNo: 1, acSerialNo: 'SN-1', anQty: 4 });
  const asked = { from: typeWith('3300'), acKeys: [acKey], preserveParties: true };
  const draft = await made({ ...asked, updateExisting: true });
  expect(draft).toMatchObject({
    warehouse: { acSubject: 'SKL-RI' },
    acDelivery: 'KURIR',
    contact: 'Ana',
    adDate: '2026-01-31T00:00:00.000',
    adDateDue: '2026-03-02T00:00:00.000',
  });
  const stored = draftForm.read(JSON.parse(writeDraft(draftForm, draft as Draft)));
  expect(stored.items[0]?.serials).toMatchObject({ serials: [{ serialNumber: 'SN-1', quantity: 4 }], quantityReached: true });
  expect(stored.replacedSerials).toEqual([{ article: 'VIJ-0001', serialNumber: 'SN-1', quantity: 4, warehouse: 'SKL-RI' }]);
  vi.mocked(open).mockClear();
  expect((await made(asked))?.items[0]?.serials).toBeUndefined();
});

test('only a document of the same kind takes the place of its source', async () => {
  const asked = { from: typeWith('3300'), acKeys: [move(1)], updateExisting: true };
  expect((await made(asked))?.updateExisting).toBe(true);
  vi.mocked(open).mockClear();
  expect((await made({ ...asked, to: typeWith('3000') }))?.updateExisting).toBe(false);
});

test.each<[string, string, string, Partial<CreateFrom>, string]>([
  ['a cancelled bill by its fiscal number', '3100', '3100', { negateValues: true }, 'Storno računa 433/VP1/1'],
  ['a cancelled delivery note by its key', '3300', '3300', { negateValues: true }, 'Storno dokumenta 26-3300-9000001'],
  ['a bill that is credited', '3000', '3400', {}, 'Uz račun 433/VP1/1'],
])('with and without a connection a paper names %s', async (_, source, code, how, expected) => {
  const acKey = move(1, { adTimeIns: '2026-01-05T10:00:00Z' }, source);
  if (source !== '3300') store.insert('VHeMoveFiscalisation', { acKey, acHrfiskalNumber: '433/VP1/1' });
  const type = typeWith(code);
  const draft = (await made({ from: typeWith(source), to: type, acKeys: [acKey], preserveParties: true, ...how })) ?? expect.fail();
  const stored = draftForm.read(JSON.parse(writeDraft(draftForm, draft)));
  const conclusion = { type, printTime: new Date(), protectiveCode: 'abc' };
  const user = currentUser() ?? expect.fail();
  const saved = await concludedKinds.Move.send(stored, conclusion, { applicationUserId: user.id, companySettingsId: 1 });
  for (const printable of [savedMove(offlineMove(stored, conclusion, user)), await concludedKinds.Move.fetch(saved ?? '')]) {
    expect(printable.ticket && ticketText(printable.ticket({ type, user }), 'small 58 mm')).toContain(`\n${expected}\n`);
    expect(printable.paper && paperText(await printable.paper({ type, user }))).toContain(`\n${expected}\n`);
  }
});
