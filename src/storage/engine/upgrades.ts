import type { Database } from '@sqlite.org/sqlite-wasm';
import { schemaVersion, tables } from '../schema.ts';
import { indexDefinitions, laterColumnDefinition, tableDefinition } from '../tables/definitions.ts';
import { isWaiting } from '../tables/keyValues.ts';
import type { Table } from '../tables/table.ts';
import { noteUnfinished } from './load.ts';
import { nameInFile } from './names.ts';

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
  versionOf(database) > lastForeignVersion && hasTable(database, 'keyValueStorage') && database.selectValue('pragma quick_check') === 'ok';

/**
 * Makes the tables of a new file, and gives an older one what it lacks: all of it or nothing. New tables and columns come without a new
 * version, so the file is compared with the declaration each time. A newer one stays as it is.
 */
export function upgrade(database: Database) {
  const version = versionOf(database);
  if (version > schemaVersion || (version === schemaVersion && !missingParts(database).length)) return;
  database.transaction(() => {
    if (version > 0 && version <= lastForeignVersion) dropTables(database, Object.keys(tables));
    // The queue's first form can't be read any more.
    else if (version < 31) dropTables(database, ['signedDocumentQueue']);
    for (const { name, table, columns } of missingParts(database)) {
      if (columns) addColumns(database, name, table, columns);
      else database.exec(tableDefinition(name, table));
      if (name === 'signedDocumentQueue' && columns?.includes('documentUid')) assignSignedCopies(database);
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

/** The tables that the file lacks, and those of whose columns it lacks some. */
function missingParts(database: Database): { name: string; table: Table; columns?: string[] }[] {
  const inFile = database.selectArrays(
    "select s.name, group_concat(c.name) from sqlite_schema s, pragma_table_xinfo(s.name) c where s.type = 'table' group by s.name",
  );
  const columnsOf = new Map(inFile.map(([name, columns]) => [name, String(columns).split(',')]));
  return Object.entries<Table>(tables).flatMap(([name, table]) => {
    const present = columnsOf.get(nameInFile(name));
    if (!present) return { name, table };
    const columns = Object.keys(table.columns).filter((column) => !present.includes(nameInFile(column)));
    return columns.length ? { name, table, columns } : [];
  });
}

function addColumns(database: Database, name: string, { columns }: Table, missing: string[]) {
  const table = nameInFile(name);
  for (const column of missing) database.exec(`alter table ${table} add column ${laterColumnDefinition(column, columns)}`);
  // Downloads ask for what changed since the newest record, so the new columns would stay empty.
  const needsDownload = 'adTimeChg' in columns && missing.some((column) => typeof columns[column] === 'string');
  if (!needsDownload || database.selectValue(`select 1 from ${table} where ad_time_chg is not null`) === undefined) return;
  if (versionOf(database) < schemaVersion) database.exec(`update ${table} set ad_time_chg = 946684800 where ad_time_chg is not null`);
  // The user is waiting for this file. To write each row would take seconds, and more room than a full device has.
  else noteUnfinished((sql, bind) => database.exec(sql, { bind }), name, true);
}

/** In older files signed PDFs belong to the printed key, also those of documents that the server lacks. */
const assignSignedCopies = (database: Database) =>
  database.exec(`update signed_document_queue set document_uid = (
    select key from key_value_storage where context = 'generic_documents' and deleted_at is null
      and case when ${isWaiting} then json_extract(cast(value as text), '$.serverModelTHeMoveMimic.singleTHeMove.acKey') end = ac_key
  )`);

/**
 * Makes the indexes that the file lacks, and anew those that are declared otherwise now. A full device may refuse them: then a search fails,
 * but the documents are there.
 */
export function updateIndexes(database: Database) {
  const inFile = new Map(
    database.selectArrays("select name, sql from sqlite_schema where type = 'index'") as [name: string, sql: string][],
  );
  const isNewer = versionOf(database) > schemaVersion;
  try {
    for (const [name, definition] of Object.entries<Table>(tables).flatMap(([name, table]) => indexDefinitions(name, table))) {
      const present = inFile.get(name);
      if (present && (isNewer || present === definition.replace('IF NOT EXISTS ', ''))) continue;
      database.transaction(() => database.exec(`drop index if exists ${name}; ${definition}`));
    }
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
