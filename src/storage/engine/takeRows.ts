import { type TableName, tables } from '../schema.ts';
import { nameInCode, nameInFile } from './names.ts';
import type { Statements } from './statements.ts';

const isLastNumber = "context = 'document_ackeys'";

/**
 * Takes over all that another file has, into tables that we have made: its rules stay behind, such as a default or a trigger. So do the last numbers
 * of bills, which are the device's own: `present` has them.
 */
export function takeRows(given: Statements, present: Statements, target: Statements) {
  target.run('begin');
  for (const name of Object.keys(tables) as TableName[]) copyRows(given, target, name);
  target.run(`delete from key_value_storage where ${isLastNumber}`);
  copyRows(present, target, 'keyValueStorage', isLastNumber);
  target.run('commit');
}

/** A codebook may have a million rows, too many for the memory. */
const rowsAtOnce = 500;

function copyRows(source: Statements, target: Statements, name: TableName, which = 'true') {
  const table = nameInFile(name);
  const columnsIn = ({ run }: Statements) =>
    run(`select name from pragma_table_info('${table}')`).rows.map((column) => String(column.name));
  const present = columnsIn(source);
  const columns = columnsIn(target).filter((column) => present.includes(column));
  if (!columns.length) return;
  const names = columns.map(nameInCode);
  const add = target.runner(`insert or ignore into ${table} (${columns}) values (${columns.map(() => '?')})`);
  const next = `select rowid as place, ${columns} from ${table} where ${which} and rowid > ? order by rowid limit ${rowsAtOnce}`;
  for (let last: unknown = 0; last !== undefined; ) {
    const { rows } = source.run(next, [last]);
    for (const row of rows) add(names.map((name) => row[name]));
    last = rows.at(-1)?.place;
  }
}
