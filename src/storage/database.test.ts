import { expect, test, vi } from 'vitest';
import { nameInCode, nameInFile } from './engine/names.ts';
import { isEmpty } from './erp/codebookRefresh.ts';
import { tables } from './schema.ts';
import { openTestData } from './testing.ts';
import { upsert } from './upsert.ts';

test('every name of a table or column survives the way into the file and back', () => {
  for (const [name, { columns }] of Object.entries(tables)) {
    for (const each of [name, ...Object.keys(columns)]) expect(nameInCode(nameInFile(each))).toBe(each);
  }
});

test('writing a row again changes only what is given', async () => {
  const { db } = await openTestData();
  await upsert(db, 'detachedDocument', { acId: 'a', acNote: 'first', acPayer: '001' });
  await upsert(db, 'detachedDocument', { acId: 'a', acNote: null, acPayer: undefined, acCurrency: 'EUR' });
  const rows = await db.selectFrom('detachedDocument').select(['acId', 'acNote', 'acPayer', 'acCurrency']).execute();
  expect(rows).toEqual([{ acId: 'a', acNote: null, acPayer: '001', acCurrency: 'EUR' }]);
});

test('lines without a number are lines of their own', async () => {
  const { db } = await openTestData();
  for (const anNo of [null, null, 1, 1]) await upsert(db, 'detachedDocumentItem', { acId: 'a', anNo, anQty: 2 });
  expect(await db.selectFrom('detachedDocumentItem').select('anNo').execute()).toEqual([{ anNo: null }, { anNo: null }, { anNo: 1 }]);
});

test('a transaction keeps everybody else out, and leaves nothing behind when it fails', async () => {
  const { db } = await openTestData();
  const addTwo = (acId: string, fails: boolean) =>
    db.transaction().execute(async (transaction) => {
      await upsert(transaction, 'detachedDocument', { acId: `${acId}1` });
      await new Promise((done) => setTimeout(done, 1));
      await upsert(transaction, 'detachedDocument', { acId: `${acId}2` });
      if (fails) throw new Error('no');
    });
  const results = await Promise.allSettled([addTwo('a', false), addTwo('b', true), upsert(db, 'detachedDocument', { acId: 'c' })]);
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled']);
  expect(await db.selectFrom('detachedDocument').select('acId').execute()).toEqual([{ acId: 'a1' }, { acId: 'a2' }, { acId: 'c' }]);
});

test('a transaction that waits for a statement outside of it fails, and everybody else goes on', async () => {
  vi.useFakeTimers();
  const { db } = await openTestData();
  const stuck = db.transaction().execute(async (transaction) => {
    await upsert(transaction, 'detachedDocument', { acId: 'a' });
    await upsert(db, 'detachedDocument', { acId: 'b' });
  });
  const failed = expect(stuck).rejects.toThrow('inside, use only the transaction');
  await vi.advanceTimersByTimeAsync(11_000);
  await failed;
  vi.useRealTimers();
  await upsert(db, 'detachedDocument', { acId: 'c' });
  expect(await db.selectFrom('detachedDocument').select('acId').execute()).toEqual([{ acId: 'c' }]);
});

test('nobody waits for ever for a transaction that never ends', async () => {
  vi.useFakeTimers();
  const { db } = await openTestData();
  void db.transaction().execute(() => new Promise(() => {}));
  for (const acId of ['a', 'b']) {
    const refused = expect(upsert(db, 'detachedDocument', { acId })).rejects.toThrow('A transaction waits');
    await vi.advanceTimersByTimeAsync(11_000);
    await refused;
  }
  vi.useRealTimers();
});

test('a live query hears of every committed change to its tables, and of no other', async () => {
  const { db, live } = await openTestData();
  const heard = vi.fn();
  const stop = live(
    db.selectFrom('detachedDocument').select('acId'),
    (rows) => heard(rows.length),
    (error) => {
      throw error;
    },
  );
  const add = (acId: string) => upsert(db, 'detachedDocument', { acId });
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(0));
  await db.transaction().execute(async (transaction) => {
    await upsert(transaction, 'detachedDocument', { acId: 'a' });
    await upsert(transaction, 'detachedDocument', { acId: 'b' });
  });
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(2));
  await upsert(db, 'detachedDocumentItem', { acId: 'a', anNo: 1 });
  await db.deleteFrom('detachedDocument').execute();
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(0));
  expect(heard).toHaveBeenCalledTimes(3);
  stop();
  await add('c');
  expect(heard).toHaveBeenCalledTimes(3);
});

test('deleting everything leaves an empty database', async () => {
  const { db, deleteAll } = await openTestData();
  await upsert(db, 'detachedDocument', { acId: 'a' });
  await upsert(db, 'keyValueStorage', { key: 'a', value: new Uint8Array() });
  await deleteAll();
  expect(await isEmpty(db)).toBe(true);
});
