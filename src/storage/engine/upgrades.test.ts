/*
 * Checks that opening a user's file brings an older one up to the tables declared now, and that a
 * newer file or a failed upgrade leaves it as it was. The list of news is subtracted from the
 * present declarations to build a file of a given version, which is filled with SQL and closed.
 * The upgrade runs when a test calls open, so whatever the old file should hold must be there
 * before. A fresh user's file serves as the model for the result. Tables or columns declared later
 * need an entry in the news, or the older files built here would already have them.
 */
import type { Database } from '@sqlite.org/sqlite-wasm';
import { expect, test } from 'vitest';
import { tables } from '../schema.ts';
import { tableDefinition } from '../tables/definitions.ts';
import type { Table } from '../tables/table.ts';
import { sqliteForTests } from '../testing.ts';
import { filesInMemory } from './files.ts';
import { nameInFile } from './names.ts';
import { userFile } from './userFile.ts';

/** The news of each version: tables, and columns of tables that were there. */
const news: [version: number, table: string, columns?: string[]][] = [
  [14, 'pantheonTHeSetSubj', ['anClerk']],
  [15, 'keyValueStorage', ['createdAt', 'updatedAt']],
  [17, 'keyValueStorage', ['id']],
  [18, 'keyValueStorage', ['deletedAt']],
  [19, 'deletedKeyValueIds'],
  [20, 'pantheonTHeStock', ['anLastPrice']],
  [21, 'pantheonTHeSetItem', ['anDimWeight']],
  [22, 'pantheonTHeSetItemSntSerialNo', ['gS1FieldFormat', 'gS1FieldMask', 'gS1FieldType']],
  [23, 'pantheonTHeSetSubjPriceItem', ['anSalePrice']],
  [24, 'pantheonTHeSetSubj', ['acWayOfSale']],
  [25, 'pantheonTHeSetItem', ['acNameSanitized']],
  [26, 'pantheonTHeSetSubj', ['acName2Sanitized']],
  [27, 'pantheonTHeSetSubj', ['acSubjectSanitized']],
  [28, 'pantheonTHeSetItem', ['acIdentSanitized']],
  [29, 'pantheonTHeSetSubj', ['acAddressSanitized']],
  [30, 'signedDocumentQueue'],
  [32, 'pantheonTHeSetPostCode', ['acRegion']],
  [33, 'pantheonTHeSetSubj', [...'bcdefghij'].map((letter) => `acFieldS${letter}`)],
  [33, 'pantheonTHeSetSubj', [...'abcd'].map((letter) => `adFieldD${letter}`)],
  [33, 'pantheonTHeSetSubj', [...'abcdefghij'].map((letter) => `anFieldN${letter}`)],
  [34, 'pantheonTHeSetItemPriceForWrh', ['anSalePrice']],
  [35, 'pantheonTHeSetPayMet', ['acPaymentType']],
  [36, 'pantheonTHeSetDocText'],
  [37, 'pantheonTHeSetTax', ['acStatement']],
  [38, 'einvoiceArtifactQueueEntries'],
  // Came without a new version.
  [39, 'pantheonTHeSetSubj', ['anDaysForPayment']],
  [39, 'signedDocumentQueue', ['documentUid']],
];

/** The tables as a file of that version has them. */
function tablesOf(version: number): [string, Table][] {
  // Entries marked 39 count as later even for version 38, the newest there is, so a file of 38
  // still lacks anDaysForPayment and documentUid.
  const later = news.filter(([since]) => since > version);
  return Object.entries<Table>(tables)
    .filter(([name]) => !later.some(([, table, columns]) => table === name && !columns))
    .map(([name, table]) => {
      // A table can have several entries, and their columns add up: a file of version 32 lacks the
      // 9 + 4 + 10 columns that pantheonTHeSetSubj got in version 33, and anDaysForPayment too.
      const missing = later.flatMap(([, of, columns = []]) => (of === name ? columns : []));
      return [
        name,
        { ...table, columns: Object.fromEntries(Object.entries(table.columns).filter(([column]) => !missing.includes(column))) },
      ];
    });
}

const sqlite3 = await sqliteForTests();

/** A device with an older file of this user, and what opening it leaves. */
async function device(version: number, fill: string) {
  const files = filesInMemory(sqlite3);
  // The name must be the one that userFile gives to the user 'ana', or the test would open a new
  // file instead of this old one.
  const old = files.open('vamophone_ana.sqlite');
  for (const [name, table] of tablesOf(version)) old.exec(tableDefinition(name, table));
  // The filling runs on the old tables, so its SQL must fit the columns of that version.
  old.exec(`${fill}; pragma user_version = ${version}`);
  old.close();
  const file = userFile(sqlite3, files, 'ana');
  // The first column of the first row; undefined when the statement answers no rows.
  return { files, file, value: (sql: string) => Object.values(file.run(sql, []).rows[0] ?? {})[0] };
}

/**
 * Sorted by name, because columns added later stand at the end of their table, while a fresh file
 * has them in the order of the declaration.
 */
const columnsOf = (database: Database) =>
  database.selectArrays(
    "select s.name, c.name from sqlite_schema s join pragma_table_xinfo(s.name) c where s.type = 'table' order by 1, 2",
  );

/**
 * Names just three columns, which files from version 13 on have. Without an id and times it also
 * gives completeEntries something to fill in.
 */
const draft = "insert into key_value_storage (key, context, value) values ('a', 'orders', 'draft')";

// Versions 13 to 38: from 12 down the tables are dropped and made anew, so no draft could stay.
test.each(Array.from({ length: 26 }, (_, index) => 13 + index))(
  'a file of version %i gets everything new and keeps its drafts',
  async (version) => {
    const { files, file, value } = await device(version, draft);
    await file.open();
    const fresh = userFile(sqlite3, files, 'new');
    await fresh.open();
    for (const each of [file, fresh]) each.close();
    expect(columnsOf(files.open('vamophone_ana.sqlite'))).toEqual(columnsOf(files.open('vamophone_new.sqlite')));
    await file.open();
    expect(value('select cast(value as text) from key_value_storage')).toBe('draft');
    // The id comes from hex(randomblob(16)), 16 bytes written as 32 characters. The times fall
    // back on the present one, as the draft had neither.
    expect(value('select count(*) from key_value_storage where length(id) >= 32 and created_at > 0 and updated_at > 0')).toBe(1);
    expect(value('pragma user_version')).toBe(38);
  },
);

test('codebooks with new columns are downloaded again from the beginning, the others go on', async () => {
  const changed = 1_700_000_000;
  const codebooks = ['pantheonTHeSetItem', 'pantheonTHeStock', 'pantheonTHeSetTax', 'pantheonTHeSetDuty'].map(nameInFile);
  // The rows need a time of change: addColumns returns early for a table in which none has one,
  // and there would be nothing to compare.
  const { file, value } = await device(20, codebooks.map((name) => `insert into ${name} (ad_time_chg) values (${changed})`).join(';'));
  await file.open();
  // Item and tax get columns after version 20, so their times go back to the early value that
  // addColumns writes. Stock got its last price in version 20 itself and duty has no news, so both
  // keep theirs.
  expect(codebooks.map((name) => value(`select ad_time_chg from ${name}`))).toEqual([946684800, changed, 946684800, changed]);
});

test('what was declared after a file of this version had been made comes when it is opened, and only then', async () => {
  // On top of the two columns that a file of version 38 lacks anyway, this takes away a column and
  // a whole table, and puts another index under the name of a declared one.
  const { files, file, value } = await device(
    38,
    `insert into pantheon_t_he_set_subj (ac_subject, ad_time_chg) values ('K1', 1700000000);
    insert into pantheon_t_he_stock_serial_no values ('VP1', 'A1', 'S1', 'T', 5, 0, 1700000000, 0);
    alter table pantheon_t_he_stock_serial_no drop column an_stock;
    drop table einvoice_artifact_queue_entries;
    create index customer_search on pantheon_t_he_set_subj (ac_pin)`,
  );
  const fresh = userFile(sqlite3, files, 'new');
  await fresh.open();
  await file.open();
  // Tables are compared by name alone, as the stored SQL of an altered table differs from that of
  // a fresh one. Indexes are compared by their SQL, which shows whether the wrong one was
  // replaced.
  const schema =
    "select name from sqlite_schema where type = 'table' union all select sql from sqlite_schema where type = 'index' order by 1";
  expect(file.run(schema, []).rows).toEqual(fresh.run(schema, []).rows);
  // The row itself outlives the upgrade; the column that comes back holds 0 in it.
  expect(value('select ac_serial_no from pantheon_t_he_stock_serial_no where an_stock = 0')).toBe('S1');
  // The file already has the newest version, so addColumns leaves the times of the rows alone and
  // notes the two codebooks as unfinished instead.
  const downloadedAgain = "select key from key_value_storage where context = 'unfinished_load' order by key";
  expect(file.run(downloadedAgain, []).rows.map(({ key }) => key)).toEqual(['pantheonTHeSetSubj', 'pantheonTHeStockSerialNo']);

  // SQLite raises this number whenever the schema changes. If it is the same after another
  // opening, no table or index was made again.
  const changes = value('pragma schema_version');
  file.close();
  await file.open();
  expect(value('pragma schema_version')).toBe(changes);
});

test('signed PDFs that wait belong to their own document, not to the key that is printed on it', async () => {
  const waiting = { isUnsavedButFinalized: true, serverModelTHeMoveMimic: { singleTHeMove: { acKey: '2631000000008' } } };
  // Eight values without column names: a queue of version 38 has no document_uid yet. The key
  // ending in 8 is that of the waiting document, the one ending in 7 belongs to none.
  const copy = (acKey: string) => `insert into signed_document_queue values ('${acKey}', 'pdf', '${acKey}', 1, null, 'name', 0, 0)`;
  // The second entry is broken JSON. Reading a key from it would be an error and undo the whole
  // upgrade, so json_extract must not reach it.
  const { file, value } = await device(
    38,
    `insert into key_value_storage (key, context, value) values ('uid', 'generic_documents', '${JSON.stringify(waiting)}');
    insert into key_value_storage (key, context, value) values ('damaged', 'generic_documents', '{');
    ${copy('2631000000007')}; ${copy('2631000000008')}`,
  );
  await file.open();
  expect(value("select group_concat(coalesce(document_uid, 'saved')) from signed_document_queue")).toBe('saved,uid');
});

// The two ways to lose rows: up to version 12 all declared tables are dropped, and below 31 the
// queue alone, which counts as a loss only when it has a row.
test.each([
  [12, 'key_value_storage', draft],
  [30, 'signed_document_queue', "insert into signed_document_queue values ('a', 'pdf', 'key', 1, null, 'name', 0, 0)"],
])('of a file of version %i, whose %s can not be taken over, a copy stays', async (version, table, fill) => {
  const { file, files, value } = await device(version, fill);
  await file.open();
  expect(value(`select count(*) from ${table}`)).toBe(0);
  const copy = files.open(`vamophone_ana_version${version}.sqlite`);
  expect(copy.selectValue(`select count(*) from ${table}`)).toBe(1);
  expect(copy.selectValue('pragma user_version')).toBe(version);
});

test('a file of a newer app stays as it is', async () => {
  // The additional column is the proof: had the table been made anew, the last query would fail
  // for want of it.
  const { file, value } = await device(45, `${draft}; alter table key_value_storage add column later text`);
  await file.open();
  expect(value('pragma user_version')).toBe(45);
  expect(value('select count(*) from key_value_storage where later is null')).toBe(1);
});

// The faults strike at different steps. In version 20 it is the reset of the times in the tax
// table, in version 38 completeEntries, which runs after all columns have been added.
test.each([
  [20, 'pantheon_t_he_set_tax', 'pantheon_t_he_set_item', 'an_dim_weight'],
  [38, 'key_value_storage', 'pantheon_t_he_set_subj', 'an_days_for_payment'],
])('an upgrade from version %i that fails half-way changes nothing', async (version, faulty, table, column) => {
  const fault = `create trigger fault before update on ${faulty} begin select raise(abort, 'no'); end`;
  // The trigger fires for each updated row, so both tables need one: the draft without an id, and
  // a tax with a time.
  const { file, files } = await device(version, `${draft}; insert into pantheon_t_he_set_tax (ad_time_chg) values (1); ${fault}`);
  await expect(file.open()).rejects.toThrow('no');
  const old = files.open('vamophone_ana.sqlite');
  // The version is written last in the same transaction, so it must still be the old one, like the
  // columns of the other table.
  expect(old.selectValue('pragma user_version')).toBe(version);
  expect(old.selectValue(`select count(*) from pragma_table_xinfo('${table}') where name = '${column}'`)).toBe(0);
});
