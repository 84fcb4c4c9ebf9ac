import { expect, test } from 'vitest';
import { putText } from './drafts/keyValues.ts';
import { runSql } from './sqlConsole.ts';
import { openTestData } from './testing.ts';

const draft = `insert into key_value_storage (key, context, value) values ('b;', 'orders', 'Štefica')`;

test.each<[string, string | undefined]>([
  ['select key, updated_at from key_value_storage', '[{"key":"a","updated_at":7}]'],
  [`SELECT cast(value as blob) value FROM key_value_storage -- all; of them`, '[{"value":"{}"}]'],
  [`select key from key_value_storage where key = 'nobody'`, '[]'],
  ['Update key_value_storage set deleted_at = 1;', '1'],
  [draft, '2'],
  [`delete from key_value_storage where key <> 'select'`, undefined],
  [`delete from key_value_storage returning key`, '[{"key":"a"}]'],
])('%s', async (statement, answer) => {
  const { db } = await openTestData();
  await putText(db, { context: 'orders', key: 'a' }, '{}');
  await db
    .updateTable('keyValueStorage')
    .set({ updatedAt: 7 as never })
    .execute();
  expect(await runSql(statement)).toBe(answer);
});

test('nothing is run in part, and nothing stays open', async () => {
  const { db } = await openTestData();
  await expect(runSql(`${draft}; ${draft}`)).rejects.toThrow('one_statement_at_a_time');
  await expect(runSql('begin')).rejects.toThrow('transaction');
  await runSql(draft);
  await db.transaction().execute((transaction) => transaction.deleteFrom('keyValueStorage').execute());
  expect(await runSql('select key from key_value_storage')).toBe('[]');
});

test.each([
  `attach database '/vamophone_ana.sqlite' as other`,
  `attach database 'file:' || '/vamophone_ana.sqlite' as other`,
  `vacuum into '/vamophone_copy.sqlite'`,
  `vacuum main into 'copy.sqlite'`,
  'pragma writable_schema = on',
  'pragma user_version = 5',
  'pragma journal_mode = wal',
  'update sqlite_dbpage set data = zeroblob(4096) where pgno = 1',
  'create virtual table pages using sqlite_dbpage',
])('no statement reaches other files, or makes this one unreadable: %s', async (statement) => {
  await openTestData();
  await expect(runSql(statement)).rejects.toThrow('SQLITE_AUTH');
});

test('the file can be tidied up and looked into', async () => {
  const { db } = await openTestData();
  await putText(db, { context: 'orders', key: 'a' }, '{}');
  await runSql('vacuum');
  expect(await runSql('select key from key_value_storage')).toBe('[{"key":"a"}]');
  expect(await runSql('pragma table_info(detached_document_item)')).toContain('ac_');
  expect(await runSql('pragma quick_check')).toContain('ok');
});

test.each([
  draft,
  'update key_value_storage set value = 1',
  'drop table detached_document',
  'create temp view key_value_storage as select 1',
  '/* harmless? */ pragma max_page_count = 1',
])('who may only read changes nothing: %s', async (statement) => {
  const { db } = await openTestData();
  await putText(db, { context: 'orders', key: 'a' }, '{}');
  await expect(runSql(statement, { onlyReads: true })).rejects.toThrow('only_support_changes_data');
  expect(await runSql('select key, value from key_value_storage', { onlyReads: true })).toBe('[{"key":"a","value":"{}"}]');
});
