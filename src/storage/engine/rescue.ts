import type { Database, SqlValue } from '@sqlite.org/sqlite-wasm';
import { tables } from '../schema.ts';
import type { Table } from '../tables/table.ts';
import { nameInFile } from './names.ts';
import { completeEntries } from './upgrades.ts';

/** Copies what can still be read of a damaged file: drafts, waiting documents and the like. Codebooks are on the server. */
export function rescue(damaged: Database, target: Database) {
  target.transaction(() => {
    for (const [name, { columns }] of Object.entries<Table>(tables))
      if (!('adTimeChg' in columns)) copyRows(damaged, target, nameInFile(name));
    completeEntries(target);
  });
}

function copyRows(damaged: Database, target: Database, table: string) {
  const present = readable(damaged, `select name from pragma_table_info('${table}')`).flat();
  const columns = target.selectValues(`select name from pragma_table_info('${table}')`).filter((column) => present.includes(column));
  if (!columns.length) return;
  const add = `insert or ignore into ${table} (rowid, ${columns}) values (?${', ?'.repeat(columns.length)})`;
  // A damaged place ends the reading. What lies behind it is read from the other end.
  for (const order of ['asc', 'desc']) {
    const rows = readable(damaged, `select rowid, ${columns} from ${table} order by rowid ${order}`);
    for (const row of rows) target.exec({ sql: add, bind: row });
  }
}

function readable(damaged: Database, sql: string): SqlValue[][] {
  const rows: SqlValue[][] = [];
  try {
    damaged.exec({ sql, rowMode: 'array', callback: (row) => void rows.push(row) });
  } catch {
    // A user who starts over knows that something may be missing.
  }
  return rows;
}
