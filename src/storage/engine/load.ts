import { rowsOfAnswer, type ServerRow } from '../erp/answerRows.ts';
import { type TableName, tables } from '../schema.ts';
import { indexDefinitions } from '../tables/definitions.ts';
import { nameInFile, quoted } from './names.ts';
import { rowWriter } from './rowWriter.ts';
import type { Statements } from './statements.ts';

/** Records as the server sent them, or its whole answer, which is read here and not where the screen is drawn. */
export type Records = Uint8Array | readonly object[];

type Run = Statements['run'];

/** In milliseconds. After so long others have their turn: a draft is saved while a customer waits. */
const sliceTime = 50;

/**
 * Writes records of the server into a table, new ones and known ones, in slices that are a transaction each. It stops after every slice until
 * it is asked to go on, and answers at last how many were new or changed.
 *
 * The next download asks only for what changed after the newest record that is here, and so would never bring what an interrupted load left
 * out. Slices in the order of the changes wouldn't help: the ERP may change all records at one moment, and some have no time. Therefore
 * - the first records of a table gather beside it and appear all at once, so that nobody searches in half a codebook either. The same goes for
 *   records that are `all` there are: the others disappear with the old table. When there are none the table stays, for that isn't likely;
 * - when others follow, a note stays until the last one is written. `latestChange` sees it, and the next download brings everything.
 */
export function* load({ run, runner }: Statements, name: TableName, records: Records, all = false): Generator<undefined, number> {
  const rows = rowsOf(records);
  let next = rows.next();
  if (next.done) return 0;

  const isApart = all || !run(`select 1 from ${quoted(name)} limit 1`).rows.length;
  const target = isApart ? `${name}Loading` : name;
  let count = 0;
  try {
    run('begin immediate');
    if (isApart) makeLike(run, name, target);
    const write = rowWriter(runner, target, tables[name]);
    while (true) {
      let end: number | undefined;
      do {
        if (write(next.value)) count++;
        next = rows.next();
        // The first record opens the journal. On a slow device that alone takes so long, and each record would be a slice of its own.
        end ??= performance.now() + sliceTime;
      } while (!next.done && performance.now() < end);
      if (isApart && next.done) replace(run, name, target);
      if (!isApart || next.done) noteUnfinished(run, name, !next.done);
      run('commit');
      if (next.done) return count;
      yield;
      run('begin immediate');
    }
  } catch (error) {
    attempt(run, 'rollback');
    if (isApart) attempt(run, `drop table if exists ${quoted(target)}`);
    throw error;
  }
}

function* rowsOf(records: Records): Generator<ServerRow, undefined> {
  for (const part of records instanceof Uint8Array ? rowsOfAnswer(records) : [records as ServerRow[]]) yield* part;
}

/** Makes an empty table with the columns of another one. A newer version of the app may have given it some that we don't know. */
function makeLike(run: Run, name: string, copy: string) {
  const [table] = run('select sql from sqlite_schema where name = ?', [nameInFile(name)]).rows;
  const definition = String(table?.sql);
  run(`drop table if exists ${quoted(copy)}`);
  run(`create table ${quoted(copy)} ${definition.slice(definition.indexOf('('))}`);
}

/** Indexes come last: that is much faster than keeping them up to date with each row, but nobody can write meanwhile. */
function replace(run: Run, name: TableName, copy: string) {
  run(`drop table ${quoted(name)}`);
  run(`alter table ${quoted(copy)} rename to ${quoted(name)}`);
  for (const [, definition] of indexDefinitions(name, tables[name])) run(definition);
}

/** Notes whether a table has only a part of what the server has. The next download brings everything then. */
export function noteUnfinished(run: (sql: string, values: [string]) => unknown, name: string, isUnfinished: boolean) {
  run("delete from key_value_storage where context = 'unfinished_load' and key = ?", [name]);
  if (isUnfinished) run("insert into key_value_storage (context, key, value) values ('unfinished_load', ?, x'')", [name]);
}

/** After an error SQLite may have rolled back already, and a full device may refuse even this. */
function attempt(run: Run, sql: string) {
  try {
    run(sql);
  } catch {
    // The error that led here is told.
  }
}
