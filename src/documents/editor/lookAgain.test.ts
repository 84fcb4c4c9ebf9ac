import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { saveMove } from '../concluding/concludedKinds.ts';
import { contentOf } from '../copying/sourceContent.ts';
import type { Draft, SourceContent } from '../drafts/draft.ts';
import { draftForm, writeDraft } from '../drafts/storedDraft.ts';
import { lookAgain } from './lookAgain.ts';
import { loadSources } from './opening/sources.ts';
import { tellOpenOrders } from './openOrders.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showInfo: vi.fn() }));
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));
vi.stubGlobal('navigator', { onLine: true });

const company = testCompany({ articles: 10, customers: 3 });
connectTo(company);
const { store } = company;

beforeAll(async () => {
  await signIn(await tokenOf(company, 'demo'));
});
beforeEach(() => {
  vi.resetAllMocks();
  for (const table of ['THeMove', 'THeMoveItem', 'VHeMoveFiscalisation'] as const) store.remove(table, { acKey: note });
  for (const table of ['THeOrder', 'THeOrderItem'] as const) store.remove(table, { acKey: order });
  store.insert('THeMove', { acKey: note, acDocType: '3300', acNote: 'hitno', acReceiver: 'K00001' });
  store.insert('THeMoveItem', { acKey: note, ...line });
  store.insert('THeOrder', { acKey: order, acDocType: '0100', acStatus: '1', acReceiver: 'K00001' });
  store.insert('THeOrderItem', { acKey: order, ...line });
});

const [note, order] = ['2633009000001', '2601009000001'];
const line = { anNo: 1, acIdent: 'VIJ-0001', acName: 'Vijak', acUm: 'KOM', anQty: 2, anPrice: 10 };
const typeWith = (code: string) => documentTypes(currentUser()).find(({ type }) => type === code) ?? expect.fail(code);

/** The draft of somebody who makes a document of this one, as the device keeps it. */
async function begin(
  kind: 'Move' | 'Order',
  values: Partial<Draft> = {},
  terms: Pick<SourceContent, 'presetQuantity'> = {},
): Promise<Draft> {
  const acKey = kind === 'Order' ? order : note;
  const sources = (await loadSources[kind]({ acKeys: [acKey], ...values }, 9000)).map((source) =>
    contentOf({ ...source, ...terms }, values),
  );
  return draftForm.read(JSON.parse(writeDraft(draftForm, { items: [], fromDocAcKey: acKey, fromDocAcKeys: [acKey], sources, ...values })));
}

const change = (acKey: string, values: object) =>
  acKey === order ? store.update('THeOrderItem', { acKey, anNo: 1 }, values) : store.update('THeMoveItem', { acKey, anNo: 1 }, values);

const changed = ['document_x_was_changed_meanwhile'];

test.each<[string, 'Move' | 'Order', () => unknown, string[]]>([
  ['nobody has touched', 'Move', () => {}, []],
  ['of which there is more', 'Move', () => change(note, { anQty: 5 }), changed],
  ['that costs more', 'Move', () => change(note, { anPrice: 12 }), changed],
  ['that is for somebody else', 'Move', () => store.update('THeMove', { acKey: note }, { acReceiver: 'K00002' }), changed],
  ['that got another article', 'Move', () => store.insert('THeMoveItem', { acKey: note, ...line, anNo: 2, acIdent: 'VIJ-0002' }), changed],
  ['whose line is gone, like that of the new one', 'Order', () => store.remove('THeOrderItem', { acKey: order }), []],
  ['that was approved', 'Move', () => store.update('THeMove', { acKey: note }, { acVerifyStatus: 'T' }), []],
  ['that was delivered in part', 'Order', () => change(order, { anQtyDispDoc: 1 }), []],
  ['that is gone', 'Move', () => store.remove('THeMove', { acKey: note }), ['document_x_was_deleted_meanwhile']],
  ['that was ended', 'Order', () => store.update('THeOrder', { acKey: order }, { acStatus: '9' }), ['order_x_was_ended_meanwhile']],
])('whoever concludes a document made of one %s reads what is new there (%s)', async (_, kind, happen, news) => {
  const draft = await begin(kind);
  happen();
  expect(await lookAgain({ type: typeWith('3000'), now: () => draft })).toEqual(news);
});

test('goods that were handed on to a customer may have gone back meanwhile', async () => {
  const draft = await begin('Move');
  const back = {
    originPantheonAnNo: 1,
    pantheonAcIdent: 'VIJ-0001',
    quantity: -2,
    price: 10,
    rebate1: 0,
    rebate2: 0,
    rebate3: 0,
    packQuantity: 0,
  };
  await saveMove({ documentType: typeWith('3300').id, originPantheonAcKey: note, items: [back] });
  const news = (values: Partial<Draft> = {}) => lookAgain({ type: typeWith('3330'), now: () => ({ ...draft, ...values }) });
  expect(await news()).toEqual(['document_x_was_cancelled_by_y']);
  // A repeated document is another one.
  expect(await news({ sources: undefined })).toEqual([]);
});

test('another quantity matters only to a document that takes it over', async () => {
  const draft = await begin('Order', {}, { presetQuantity: 1 });
  const news = () => lookAgain({ type: typeWith('3000'), now: () => draft });
  change(order, { anQty: 7 });
  expect(await news()).toEqual([]);
  change(order, { anPrice: 12 });
  expect(await news()).toEqual(changed);
});

test('goods on another shelf were never meant', async () => {
  const [shelf] = store.row('THeSetItem', { acIdent: 'VIJ-0001' })?.acFieldSb?.match(/\d$/) ?? [];
  const draft = await begin('Order', { modifierChar: shelf } as Partial<Draft>);
  const other = store.rows('THeSetItem').find(({ acFieldSb }) => acFieldSb && !acFieldSb.endsWith(shelf ?? ''));
  store.insert('THeOrderItem', { acKey: order, ...line, anNo: 2, acIdent: other?.acIdent ?? expect.fail() });
  expect(await lookAgain({ type: typeWith('3300'), now: () => draft })).toEqual([]);
});

test('of several production orders, each is looked at by itself', async () => {
  const acKeys = ['2670009000001', '2670009000002'];
  const sources: SourceContent[] = [];
  for (const [index, acKey] of acKeys.entries()) {
    store.insert('THfWoex', { acKey, acDocType: '7000' });
    store.insert('THfWoexItem', { acKey, anNo: 1, acIdent: 'VIJ-0001', anPlanQty: 5, anQty: index && 3 });
    sources.push(...(await loadSources.Woex({ acKeys: [acKey] }, 9000)).map((source) => contentOf(source, {})));
  }
  const news = () => lookAgain({ type: typeWith('7100'), now: () => ({ items: [], fromDocAcKeys: acKeys, sources }) });
  expect(await news()).toEqual([]);
  store.update('THfWoexItem', { acKey: acKeys[0], anNo: 1 }, { anPlanQty: 6 });
  expect(await news()).toEqual(changed);
});

const sent = { documentType: 1, items: [{ pantheonAcIdent: 'VIJ-0001', quantity: 7 }] } as Draft['triedSubmittingGeneric'];
const undone = ['your_document_undoes_changes_in_x'];

test.each<[string, () => unknown, Partial<Draft>, news: string[]]>([
  ['nobody has touched it', () => {}, {}, []],
  ['it was approved', () => store.update('THeMove', { acKey: note }, { acVerifyStatus: 'T' }), {}, []],
  ['a colleague wants more', () => change(note, { anQty: 7 }), {}, undone],
  [
    'a colleague has added an article',
    () => store.insert('THeMoveItem', { acKey: note, ...line, anNo: 2, acIdent: 'VIJ-0002' }),
    {},
    undone,
  ],
  ['a colleague has written a note', () => store.update('THeMove', { acKey: note }, { acNote: 'sutra' }), {}, undone],
  ['its own last try had arrived', () => change(note, { anQty: 7 }), { triedSubmittingGeneric: sent }, []],
])('before a change takes the place of a document: %s', async (_, happen, tried, news) => {
  const draft = { ...(await begin('Move', { updateExisting: true })), ...tried };
  happen();
  expect(await lookAgain({ type: typeWith('3300'), now: () => draft })).toEqual(news);
});

test('a document that was issued meanwhile stays', async () => {
  const draft = await begin('Move', { updateExisting: true });
  store.insert('VHeMoveFiscalisation', { acKey: note, acZik: 'f00d' });
  expect(await lookAgain({ type: typeWith('3300'), now: () => draft })).toBeUndefined();
  expect(showError).toHaveBeenCalledWith('issued_document_x_stays');
});

test.each<[string, string, string, Partial<Draft>, isTold: boolean]>([
  ['cancelled', '0100', '1', { negateValues: true }, true],
  ['changed by a second one', '0100', '1', { isSecond: true }, true],
  ['cancelled after it was ended', '0100', '9', { negateValues: true }, false],
  ['made into another one', '0100', '1', {}, false],
  ['delivered', '3300', '1', { isSecond: true }, false],
])('after an order was %s, the user reads whether it is still open', async (_, code, acStatus, values, isTold) => {
  const draft = await begin('Order', values);
  store.update('THeOrder', { acKey: order }, { acStatus });
  await tellOpenOrders({ type: typeWith(code), now: () => draft });
  expect(vi.mocked(showInfo).mock.calls).toEqual(isTold ? [['order_x_is_still_open']] : []);
});
