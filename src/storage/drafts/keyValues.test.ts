import { CompiledQuery } from 'kysely';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Db } from '../queries.ts';
import { inSeconds } from '../seconds.ts';
import { openTestData } from '../testing.ts';
import {
  countEntries,
  deleteForGood,
  getText,
  type KeyValueContext,
  listEntries,
  moveToBin,
  putText,
  restoreFromBin,
  selectEntries,
} from './keyValues.ts';
import { countToConclude } from './toConclude.ts';
import { countUnsavedDocuments, countWaitingDocuments } from './waitingDocuments.ts';

const at = (time: string) => vi.setSystemTime(`2026-03-01T${time}Z`);
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  at('10:00');
});
afterEach(() => void vi.useRealTimers());

const pendingDeletions = async (db: Db) => (await db.selectFrom('deletedKeyValueIds').selectAll().execute()).map(({ id }) => id);

test.each([{ context: 'orders', key: 'a', userDocId: 7 }, { context: 'qoj_invoice_location' }] as const)(
  'storing again replaces the text and keeps the rest: %o',
  async (place) => {
    const { db } = await openTestData();
    await putText(db, place, 'first');
    const [first] = await selectEntries(db, place).execute();
    at('10:05');
    await putText(db, place, 'drugi, šđčćž');
    expect(await selectEntries(db, place).execute()).toEqual([
      { ...first, text: 'drugi, šđčćž', createdAt: inSeconds('2026-03-01T10:00Z'), updatedAt: inSeconds('2026-03-01T10:05Z') },
    ]);
  },
);

test('a draft in the bin stays there when it is stored, and comes back as it was last', async () => {
  const { db } = await openTestData();
  const draft = { context: 'orders', key: 'a', userDocId: 7 } as const;
  await putText(db, draft, 'first');
  await moveToBin(db, draft);
  await putText(db, draft, 'second');
  expect(await getText(db, { ...draft, inBin: false })).toBeUndefined();
  await restoreFromBin(db, draft);
  expect(await getText(db, { ...draft, inBin: false })).toBe('second');
});

test('the cloud is told of documents that are deleted for good, and of nothing else', async () => {
  const { db } = await openTestData();
  const idOf = async (context: KeyValueContext) => {
    await putText(db, { context, key: 'a' }, '');
    return (await selectEntries(db, { context }).execute())[0]?.id;
  };
  const id = await idOf('work_orders');
  await idOf('signatures');
  await deleteForGood(db, { context: 'work_orders', key: 'a' });
  await deleteForGood(db, { context: 'signatures', key: 'a' });
  expect(await pendingDeletions(db)).toEqual([id]);

  await idOf('work_orders');
  await db.updateTable('keyValueStorage').set({ id }).execute();
  await deleteForGood(db, { context: 'work_orders', key: 'a' });
  expect(await countEntries(db, { context: 'work_orders' }).executeTakeFirst()).toEqual({ count: 0 });
  expect(await pendingDeletions(db)).toEqual([id]);
});

test('documents that the server lacks are counted, unreadable ones too, but not those in the bin', async () => {
  const { db } = await openTestData();
  const unsaved = '{"isUnsavedButFinalized":true}';
  const store = (key: string, text: string, userDocId = 7) => putText(db, { context: 'qoj_invoices', key, userDocId }, text);
  await store('waiting', unsaved);
  await store('unreadable', '{"isUnsaved');
  await store('draft', '{"isUnsavedButFinalized":false}');
  await store('older draft', '{}');
  await store('of another type', unsaved, 8);
  await store('deleted', unsaved);
  await moveToBin(db, { context: 'qoj_invoices', key: 'deleted' });
  await putText(db, { context: 'document_ackeys' }, '263000-7');
  await putText(db, { context: 'picking_documents', key: 'never sent by itself' }, unsaved);
  expect(await countUnsavedDocuments(db).executeTakeFirst()).toEqual({ count: 4 });
  expect(await countUnsavedDocuments(db, 7).executeTakeFirst()).toEqual({ count: 2 });
  expect(await countWaitingDocuments(db).executeTakeFirst()).toEqual({ count: 2 });
});

test('lists and numbers are told without reading the documents', async () => {
  const { db } = await openTestData();
  const drafts = { context: 'orders', userDocId: 7, inBin: false } as const;
  for (const query of [
    listEntries(db, drafts),
    countEntries(db, drafts),
    countUnsavedDocuments(db),
    countWaitingDocuments(db),
    countToConclude(db, [{ id: 7 }]),
  ]) {
    const { sql, parameters } = query.compile();
    const { rows } = await db.executeQuery<{ detail: string }>(CompiledQuery.raw(`explain query plan ${sql}`, [...parameters]));
    expect(rows[0]?.detail).toContain('USING COVERING INDEX key_value_outlines');
  }
});

test('a list tells which of its documents has changed, also within a second', async () => {
  vi.useRealTimers();
  const { db } = await openTestData();
  const revisions = async () => (await listEntries(db, { context: 'orders' }).execute()).map(({ revision }) => revision);
  await putText(db, { context: 'orders', key: 'older' }, '');
  await db
    .updateTable('keyValueStorage')
    .set({ updatedAt: inSeconds('2026-03-01T10:00Z') })
    .execute();
  await putText(db, { context: 'orders', key: 'a' }, '1');
  const before = await revisions();
  await putText(db, { context: 'orders', key: 'a' }, '2');
  const after = await revisions();
  expect(after[0]).toBe(before[0]);
  expect(after[1]).not.toBe(before[1]);
});
