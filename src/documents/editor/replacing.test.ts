/*
 * Runs mayReplace against a test server whose store the cases change behind the draft's back.
 * begin() writes a delivery note and its line, reads them through moveSource and keeps that
 * content in the draft; a case then alters the store, and mayReplace reads it again and compares.
 * The dialogs are mocks, so the answer and the number of questions show which way it went.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { signIn } from '../../session/session.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import { contentOf } from '../copying/replacedContent.ts';
import type { Draft } from '../drafts/draft.ts';
import { moveSource } from './opening/sources.ts';
import { mayReplace } from './replacing.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn(), showError: vi.fn() }));
// Only openLocalData is swapped, the other exports stay real. Its replacement is imported inside
// the function because vi.mock is hoisted above the imports.
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany({ articles: 10, customers: 3 });
connectTo(company);
const { store } = company;

beforeAll(async () => {
  await signIn(await tokenOf(company, 'demo'));
});
// After a reset, confirm answers undefined. mayReplace accepts nothing but true, so a question
// counts as refused.
beforeEach(() => void vi.resetAllMocks());

const acKey = '2633009000001';
const line = { acKey, anNo: 1, acIdent: 'VIJ-0001', acName: 'Vijak', acUm: 'KOM', anQty: 2, anPrice: 10 };

/** The draft of somebody who changes this delivery note, as the device keeps it. */
async function begin(): Promise<Draft> {
  // The store is shared by all cases: a second line or a fiscal record left by one would change
  // the result of the next.
  for (const table of ['THeMoveItem', 'VHeMoveFiscalisation'] as const) store.remove(table, { acKey });
  store.insert('THeMove', { acKey, acDocType: '3300', acNote: 'hitno', acReceiver: 'K00001' });
  store.insert('THeMoveItem', line);
  const [header] = await moveSource.headers({ acKeys: [acKey], updateExisting: true });
  const lines = await moveSource.lines({ ackeys: [acKey], warehouse: 'SKL-ZG' });
  const replacedContent = contentOf({ header: header ?? expect.fail(), lines });
  // The round trip through JSON drops undefined fields, as storing does, so the comparison has to
  // cope with that.
  return JSON.parse(JSON.stringify({ items: [], updateExisting: true, fromDocAcKey: acKey, replacedContent }));
}

/**
 * Matches the server once its line has quantity 7: both sides are written as "VIJ-0001: 7".
 */
const sent = { documentType: 1, items: [{ pantheonAcIdent: 'VIJ-0001', quantity: 7 }] } as Draft['triedSubmittingGeneric'];

// The quantity goes from 2 to 7 in two cases. Without a sent try it is somebody else's change and
// is asked about; with one it is the draft's own.
test.each<[string, () => unknown, Partial<Draft>, asks: boolean]>([
  ['nobody has touched it', () => {}, {}, false],
  ['it was approved', () => store.update('THeMove', { acKey }, { acVerifyStatus: 'T' }), {}, false],
  ['a colleague wants more', () => store.update('THeMoveItem', { acKey, anNo: 1 }, { anQty: 7 }), {}, true],
  ['a colleague has added an article', () => store.insert('THeMoveItem', { ...line, anNo: 2, acIdent: 'VIJ-0002' }), {}, true],
  ['a colleague has written a note', () => store.update('THeMove', { acKey }, { acNote: 'sutra' }), {}, true],
  [
    'its own last try had arrived',
    () => store.update('THeMoveItem', { acKey, anNo: 1 }, { anQty: 7 }),
    { triedSubmittingGeneric: sent },
    false,
  ],
])('before a change takes the place of a document: %s', async (_, happen, tried, asks) => {
  const draft = { ...(await begin()), ...tried };
  happen();
  expect(await mayReplace({ now: () => draft })).toBe(!asks);
  expect(vi.mocked(confirm).mock.calls.length).toBe(asks ? 1 : 0);
});

test('a document that was issued meanwhile stays', async () => {
  const draft = await begin();
  // Added after begin(), so that the draft was begun while the document could still be changed.
  store.insert('VHeMoveFiscalisation', { acKey, acZik: 'f00d' });
  expect(await mayReplace({ now: () => draft })).toBe(false);
  expect(showError).toHaveBeenCalledWith('issued_document_x_stays');
});
