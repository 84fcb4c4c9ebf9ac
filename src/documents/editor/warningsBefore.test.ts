import { beforeAll, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { type DocumentType, documentTypes } from '../../session/user.ts';
import { putText } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { saveMove } from '../concluding/concludedKinds.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { lookAgain } from './lookAgain.ts';

vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

vi.stubGlobal('navigator', { onLine: true });

const company = testCompany({ articles: 10, customers: 3 });
const asked = connectTo(company);

beforeAll(async () => {
  await signIn(await tokenOf(company, 'demo'));
});

const typeWith = (code: string): DocumentType => documentTypes(currentUser()).find(({ type }) => type === code) ?? expect.fail(code);

const line = { originPantheonAnNo: 1, pantheonAcIdent: 'VIJ-0001', price: 10, rebate1: 0, rebate2: 0, rebate3: 0, packQuantity: 0 };

const part = { documentType: 1, items: [{ ...line, quantity: 1, originPantheonDetails: [{ acKey: '2633000000777', anNo: 1 }] }] };

/** Makes a document of this one, or a first one. */
const make = async (code: string, from?: string | null, quantity = 4) =>
  (await saveMove({ documentType: typeWith(code).id, originPantheonAcKey: from, items: [{ ...line, quantity }] })) ?? expect.fail(code);

function order(delivered: number) {
  const acKey = `260100900000${delivered}`;
  company.store.insert('THeOrder', { acKey, acDocType: '0100' });
  company.store.insert('THeOrderItem', { acKey, anNo: 1, acIdent: 'VIJ-0001', anQty: 4, anQtyDispDoc: delivered });
  return acKey;
}

test.each<[string, () => string | Promise<string>, to: string, taken: number, sentences: string[]]>([
  ['a bill that nobody has cancelled', () => make('3000'), '3000', -4, []],
  ['a bill made of a delivery note', async () => make('3000', await make('3300')), '3000', -4, []],
  ['a bill that was cancelled', cancelled, '3000', -4, ['document_x_was_cancelled_by_y']],
  ['a delivery note', () => make('3300'), '3000', 4, []],
  ['a delivery note that came back', async () => taken('3300', -4), '3000', 4, ['document_x_was_cancelled_by_y']],
  ['a delivery note that was billed', async () => taken('3000', 4), '3000', 4, ['document_x_was_billed_by_y']],
  ['a delivery note of which a document of an unknown type was made', takenByStranger, '3000', 4, ['goods_of_x_are_on_y']],
  ['a delivery note whose bill was cancelled', () => taken('3000', 4, -4), '3000', 4, []],
  ['a delivery note whose bill was cancelled in part', () => taken('3000', 4, -3), '3000', 4, ['part_of_x_was_billed_by_y']],
  ['a delivery note that was billed in part, if both lines name one another', linkedTwice, '3000', 4, ['part_of_x_was_billed_by_y']],
  ['a delivery note of which a part came back', () => taken('3300', -1), '3000', 4, ['part_of_x_came_back_with_y_bill_it_too']],
  ['a cancelled bill whose goods came back in part', returnedAfterCancelling, '3000', 4, ['part_of_x_came_back_with_y']],
  ['a delivery note of which a part came back and was billed', () => taken('3300', -1, -1, '3000'), '3000', 4, []],
  ['a delivery note whose cancelled bill was written anew', () => rebilled(), '3000', 4, ['document_x_was_billed_by_y']],
  ['a delivery note of which no bill is left', () => rebilled(-4), '3000', 4, []],
  ['a bill whose cancellation was cancelled', () => made('3000', 4, -4, 4), '3000', -4, []],
  ['an order of which half is delivered', () => order(2), '3310', 2, []],
  ['an order of which less is left', () => order(3), '3310', 2, ['x_ordered_y_delivered_z_taken']],
  [
    'an order that is to be billed after it was delivered',
    () => order(4),
    '3000',
    4,
    ['delivered_goods_are_billed_from_delivery_notes', 'x_ordered_y_delivered_z_billed'],
  ],
])('whoever concludes a document made of %s reads what was done before', async (_, source, to, quantity, sentences) => {
  const acKey = await source();
  const draft = { items: [draftLine(article({ acIdent: 'VIJ-0001' }), { quantity })], fromDocAcKeys: [acKey], negateValues: quantity < 0 };
  expect(await lookAgain({ type: typeWith(to), now: () => draft })).toEqual(sentences);
});

test('another article in the place of one that was delivered already would be delivered once more', async () => {
  const acKey = order(4);
  const other = draftLine(article({ acIdent: 'VIJ-0002' }), { quantity: 1, originPantheonDetails: [{ acKey, anNo: 1 }] });
  const news = await lookAgain({ type: typeWith('3310'), now: () => ({ items: [other], fromDocAcKeys: [acKey] }) });
  expect(news).toEqual(['x_ordered_y_delivered_z_taken']);
});

test.each([
  ['a cancelled sale', '3100', '3100', -1, ['money_went_back_with_x']],
  ['a return that wasn’t billed yet', '3300', '3100', -1, []],
  ['a sale', '3100', '3100', 1, []],
])('whoever repeats %s reads whether money went back with it', async (_, from, to, quantity, sentences) => {
  const items = [draftLine(article({ acIdent: 'VIJ-0001' }), { quantity, price: 10 })];
  const draft = { items, returnable: quantity < 0 ? items : [], fromDocAcKeys: [await make(from, null, quantity)] };
  expect(await lookAgain({ type: typeWith(to), now: () => draft })).toEqual(sentences);
});

async function cancelled() {
  const bill = await make('3000');
  await make('3000', bill, -4);
  return bill;
}

async function returnedAfterCancelling() {
  const note = await make('3300');
  const bill = await make('3000', note);
  await make('3000', bill, -4);
  await make('3300', note, -1);
  return bill;
}

/** A delivery note of which another document was made, and of that one a third. */
async function taken(code: string, quantity: number, then?: number, thenCode = code) {
  const note = await make('3300');
  const made = await make(code, note, quantity);
  if (then) await make(thenCode, made, then);
  return note;
}

async function takenByStranger() {
  const acSourceKey = await make('3300');
  const place = { acKey: '2639990000001', anNo: 1 };
  company.store.insert('THeMove', { acKey: place.acKey, acDocType: '3999' });
  company.store.insert('THeMoveItem', { ...place, anQty: 4 });
  company.store.insert('THeLinkMoveItemMoveItem', { ...place, acSourceKey, anSourceNo: 1 });
  return acSourceKey;
}

async function linkedTwice() {
  const acKey = await make('3300');
  const acSourceKey = await make('3000', acKey, 2);
  company.store.insert('THeLinkMoveItemMoveItem', { acKey, anNo: 1, acSourceKey, anSourceNo: 1 });
  return acKey;
}

/** The first of some documents, each made of the one before. */
async function made(code: string, ...quantities: number[]) {
  const keys: string[] = [];
  for (const quantity of quantities) keys.push(await make(code, keys.at(-1), quantity));
  return keys[0] ?? expect.fail();
}

/** A delivery note whose bill was cancelled, and made once more of the cancelled one; that one may have been cancelled too. */
async function rebilled(thenBack?: number) {
  const note = await make('3300');
  const bill = await make('3000', note);
  await make('3000', bill, -4);
  const second = await make('3000', bill);
  if (thenBack) await make('3000', second, thenBack);
  return note;
}

test.each([
  ['billed', '3000', 4, ['document_x_was_billed_by_y']],
  ['taken back', '3300', -4, ['document_x_was_cancelled_by_y']],
  ['handed on', '3330', 4, []],
])('whoever changes a delivery note that was %s reads it', async (_, code, quantity, sentences) => {
  const note = await taken(code, quantity);
  const draft = { items: [], fromDocAcKey: note, fromDocAcKeys: [note], updateExisting: true };
  expect(await lookAgain({ type: typeWith('3300'), now: () => draft })).toEqual(sentences);
});

test('whoever waits for a slow server reads what it has told until then', async () => {
  const note = await rebilled();
  const operation = 'documentsLinkedToTHeMove';
  company.faults.add({ operation, kind: 'slow', milliseconds: 0 });
  company.faults.add({ operation, kind: 'error', times: 9 });
  const draft = { items: [], fromDocAcKeys: [note] };
  expect(await lookAgain({ type: typeWith('3000'), now: () => draft })).toEqual(['document_x_was_billed_by_y']);
  company.faults.clear();
});

/** Thirty delivery notes with one bill, which was cancelled. */
async function billedTogether() {
  const notes: string[] = [];
  while (notes.length < 30) notes.push(await make('3300'));
  const items = notes.map((acKey) => ({ ...line, quantity: 4, originPantheonDetails: [{ acKey, anNo: 1 }] }));
  const bill = (await saveMove({ documentType: typeWith('3000').id, originPantheonAcKeyList: notes, items })) ?? expect.fail();
  const back = items.map((item, index) => ({ ...item, quantity: -4, originPantheonDetails: [{ acKey: bill, anNo: index + 1 }] }));
  await saveMove({ documentType: typeWith('3000').id, originPantheonAcKey: bill, items: back });
  return notes;
}

test.each<[string, make: () => Promise<string[]>, negateValues: boolean, sentences: number, questions: number]>([
  ['thirty notes whose bill was cancelled', billedTogether, false, 0, 2],
  ['a note that nobody has touched', async () => [await make('3300')], false, 0, 1],
  ['a bill without a note', async () => [await make('3000')], true, 0, 1],
  ['one that was written anew', async () => [await make('3000', await cancelled())], true, 0, 1],
])('for %s the server is asked a few questions at most', async (_, make, negateValues, sentences, questions) => {
  const fromDocAcKeys = await make();
  asked.length = 0;
  const draft = { items: [], fromDocAcKeys, negateValues };
  expect(await lookAgain({ type: typeWith('3000'), now: () => draft })).toHaveLength(sentences);
  expect(asked).toHaveLength(questions);
});

test('before money goes back to a card, only those cancellations are told that gave none back', async () => {
  const bill = await make('3100');
  await make('3100', bill, -1);
  const swapped = [line, { ...line, pantheonAcIdent: 'VIJ-0002', originPantheonAnNo: 0, quantity: 9 }].map((each) => ({
    quantity: -1,
    ...each,
  }));
  await saveMove({ documentType: typeWith('3100').id, originPantheonAcKey: bill, items: swapped });
  const items = [draftLine(article({ acIdent: 'VIJ-0001' }), { quantity: -1, price: 10 })];
  const draft = { items, fromDocAcKeys: [bill], negateValues: true };
  const told = (values: object) => lookAgain({ type: typeWith('3100'), now: () => ({ ...draft, ...values }) });
  expect([await told({}), await told({ acPayMethodPaymentType: 'K' })].map((sentences) => sentences?.length)).toEqual([2, 1]);
});

test.each([
  ['a bill that was cancelled', '3100', { negateValues: true }, ['document_x_was_cancelled_by_y']],
  ['a delivery note that was billed', '3300', {}, ['document_x_was_billed_by_y']],
  ['a delivery note that was billed in part', '3300', { triedSubmittingGeneric: part }, ['part_of_x_was_billed_by_y']],
  ['a bill of which only another was made', '3100', {}, []],
])('that holds for %s also while the server doesn’t have it, and can’t be asked', async (_, from, values, sentences) => {
  const acKey = `26${from}0000777`;
  const made = { fromDocAcKey: acKey, fromDocAcKeys: [acKey], ...values };
  const waiting = JSON.stringify({ ...made, docType: '3100', isUnsavedButFinalized: true });
  await putText(localData().db, { context: 'generic_documents', key: 'waits', isDeletable: false }, waiting);
  vi.stubGlobal('navigator', { onLine: false });
  const items = [
    draftLine(article({ acIdent: 'VIJ-0001' }), {
      originPantheonDetails: [{ acKey, anNo: 1 }],
      quantity: 'negateValues' in values ? -4 : 4,
    }),
  ];
  const told = (uid: string) => lookAgain({ type: typeWith('3100'), now: () => ({ ...made, uid, items }) });
  expect([await told('another'), await told('waits')]).toEqual([sentences, []]);
  vi.stubGlobal('navigator', { onLine: true });
});

test('a bill that arrived counts once, also while this device still waits for its answer', async () => {
  const fromDocAcKey = await make('3300');
  const acKey = await make('3000', fromDocAcKey, 2);
  const items = [{ ...line, quantity: 2, originPantheonDetails: [{ acKey: fromDocAcKey, anNo: 1 }] }];
  const sent = { docType: '3000', isUnsavedButFinalized: true, fromDocAcKey, triedSubmittingGeneric: { documentType: 1, items } };
  const place = { context: 'generic_documents', key: 'arrived', isDeletable: false } as const;
  await putText(localData().db, place, JSON.stringify({ ...sent, serverModelTHeMoveMimic: { singleTHeMove: { acKey } } }));
  const draft = { items: [], fromDocAcKeys: [fromDocAcKey] };
  expect(await lookAgain({ type: typeWith('3000'), now: () => draft })).toEqual(['part_of_x_was_billed_by_y']);
});
