import { beforeEach, expect, test, vi } from 'vitest';
import { getText, moveToBin } from '../../storage/drafts/keyValues.ts';
import { type LocalData, localData } from '../../storage/localData.ts';
import { openTestData } from '../../storage/testing.ts';
import type { Draft } from './draft.ts';
import { draftKeeper } from './keeper.ts';
import { packedDraft } from './packedDraft.ts';
import { draftForm, readDraft, writeDraft } from './storedDraft.ts';
import { article, draftLine } from './testing.ts';

const place = { context: 'generic_documents', key: 'draft', userDocId: 7 } as const;
let db: LocalData['db'];

beforeEach(async () => {
  db = (await openTestData()).db;
});

test('of many changes the newest is written, once', async () => {
  const keeper = draftKeeper(place, { isStored: false });
  const older = vi.fn(() => 'older');
  keeper.keep(older);
  keeper.keep(() => 'newest');
  await keeper.finish();
  expect([older.mock.calls.length, await getText(db, place)]).toEqual([0, 'newest']);
});

const texts: Record<string, string> = {
  concluded: '{"isUnsavedButFinalized":true}',
  'sent as an e-invoice': '{"triedSubmittingGeneric":{"expectedEInvoiceRoute":"F2"}}',
};

test.each([
  ['discarded', () => moveToBin(db, place)],
  ['concluded', async () => {}],
  ['sent as an e-invoice', async () => {}],
])('a late write changes nothing of what was %s', async (what, happen) => {
  const [editor, late] = [draftKeeper(place, { isStored: false }), draftKeeper(place, { isStored: true })];
  const text = texts[what] ?? '{}';
  editor.keep(() => text);
  await editor.finish();
  await happen();
  late.keep(() => 'late');
  await late.finish();
  expect(await getText(db, place)).toBe(text);
});

test('a write that failed is tried again with the newest state, and the user is told', async () => {
  const keeper = draftKeeper(place, { isStored: false });
  keeper.keep(() => {
    throw new Error('too long');
  });
  await expect(keeper.finish()).rejects.toThrow('too long');
  keeper.keep(() => 'newest');
  await keeper.finish();
  expect(await getText(localData().db, place)).toBe('newest');
});

test('a draft reads as it was written', () => {
  const draft: Draft = {
    uid: 'a',
    note: '"items":[] $& hitno',
    items: [draftLine(article({ acName: 'Vijak' }), { quantity: 2 })],
    shadowItems: [draftLine(article(), {}, -1)],
  };
  expect(readDraft(draftForm, { text: new TextDecoder().decode(packedDraft(draft).bytes), isDeletable: 1 })).toEqual(
    readDraft(draftForm, { text: writeDraft(draftForm, draft), isDeletable: 1 }),
  );
});
