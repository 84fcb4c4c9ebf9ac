import type { Database } from '@sqlite.org/sqlite-wasm';
import { schemaVersion, tables } from '../schema.ts';
import { columnDefinition, indexDefinitions, tableDefinition } from '../tables/definitions.ts';
import type { Table } from '../tables/table.ts';
import { nameInFile, quoted } from './names.ts';

/** Tables of files up to this version are too different: they are made anew, empty. */
const lastForeignVersion = 12;

export const versionOf = (database: Database) => Number(database.selectValue('pragma user_version'));

/** Whether an upgrade leaves rows behind that only a copy of the file still has. */
export function losesRows(database: Database): boolean {
  const version = versionOf(database);
  if (version > 0 && version <= lastForeignVersion) return true;
  return version < 31 && hasTable(database, 'signedDocumentQueue') && database.selectValue('select 1 from signed_document_queue') === 1;
}

/** Whether a file to import is a sound one of this app, with something in it that can be taken over. */
export const isOurs = (database: Database) =>
  versionOf(database) > lastForeignVersion &&
  hasTable(database, 'keyValueStorage') &&
  !hasOwnRules(database) &&
  database.selectValue('pragma quick_check') === 'ok';

/** A trigger, or a rule for which some rows are equal, could change or drop documents behind the user's back. We have none. */
const hasOwnRules = (database: Database) =>
  database.selectValue("select 1 from sqlite_schema where type = 'trigger'") === 1 ||
  database.selectValue(`select 1 from sqlite_schema s, pragma_index_list(s.name) i where i."unique" and i.origin <> 'pk'`) === 1 ||
  database.selectValues('select sql from sqlite_schema').some((definition) => /\bconflict\b/i.test(String(definition)));

/** Fails unless every table is there and takes our rows by our keys: an upgrade adds only what is newer than the file. Nothing stays of it. */
export function tryOurRows(database: Database) {
  database.exec('begin');
  try {
    for (const [name, { key, columns }] of Object.entries<Table>(tables)) {
      const written = Object.keys(columns).filter((column) => typeof columns[column] === 'string');
      const values = written.map((column) => (key.includes(column) || String(columns[column]).includes(' ') ? 0 : 'null'));
      database.exec(`insert into ${quoted(name)} (${written.map(quoted)}) values (${values})
        on conflict (${key.map(quoted)}) do update set ${quoted(written[0] ?? '')} = 0`);
    }
  } finally {
    database.exec('rollback');
  }
}

/** Makes the tables of a new file, or brings an older one up to date: all of it or nothing. A newer one stays as it is. */
export function upgrade(database: Database) {
  if (versionOf(database) > schemaVersion) return;
  // Customers have got a column since this version's first files were made.
  if (versionOf(database) === schemaVersion)
    return database.transaction(() => addMissingColumns(database, 'pantheonTHeSetSubj', tables.pantheonTHeSetSubj));
  database.transaction(() => {
    const version = versionOf(database);
    if (version > 0 && version <= lastForeignVersion) dropTables(database, Object.keys(tables));
    // The queue's first form can't be read any more.
    else if (version < 31) dropTables(database, ['signedDocumentQueue']);
    for (const [name, table] of Object.entries(tables)) {
      if (hasTable(database, name)) addMissingColumns(database, name, table);
      else database.exec(tableDefinition(name, table));
    }
    completeEntries(database);
    database.exec(`pragma user_version = ${schemaVersion}`);
  });
}

function dropTables(database: Database, names: string[]) {
  for (const name of names) database.exec(`drop table if exists ${nameInFile(name)}`);
}

const hasTable = (database: Database, name: string) =>
  database.selectValue("select 1 from sqlite_schema where type = 'table' and name = ?", nameInFile(name)) === 1;

function addMissingColumns(database: Database, name: string, { columns }: Table) {
  const table = nameInFile(name);
  const present = new Set(database.selectValues('select name from pragma_table_xinfo(?)', table));
  const missing = Object.keys(columns).filter((column) => !present.has(nameInFile(column)));
  for (const column of missing) database.exec(`alter table ${table} add column ${columnDefinition(column, columns)}`);
  // Downloads ask for what changed since the newest record, so the new columns would stay empty: let the next one begin in 2000 again.
  const needsDownload = 'adTimeChg' in columns && missing.some((column) => typeof columns[column] === 'string');
  if (needsDownload) database.exec(`update ${table} set ad_time_chg = 946684800 where ad_time_chg is not null`);
}

/**
 * Makes the indexes that a file from elsewhere doesn't have. A full device may refuse them: then a search fails, but the documents are
 * there.
 */
export function addIndexes(database: Database) {
  try {
    for (const [name, table] of Object.entries(tables)) for (const definition of indexDefinitions(name, table)) database.exec(definition);
  } catch {
    // The next start tries again.
  }
}

/** Gives entries of older versions an identity and times, without which the backup on the server can't tell them apart. */
export function completeEntries(database: Database) {
  database.exec(`
    update key_value_storage set id = hex(randomblob(16)) where id is null;
    update key_value_storage
      set created_at = coalesce(created_at, updated_at, unixepoch()), updated_at = coalesce(updated_at, created_at, unixepoch())
      where created_at is null or updated_at is null;
  `);
}
