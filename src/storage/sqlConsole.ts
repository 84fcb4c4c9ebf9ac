import { CompiledQuery } from 'kysely';
import { byKey } from '../text/texts.ts';
import { nameInCode } from './engine/names.ts';
import type { AnsweredQuery } from './engine/oneConnection.ts';
import type { Row } from './engine/statements.ts';
import { localData } from './localData.ts';
import type { Db } from './queries.ts';

/**
 * Runs a statement on the user's own data, to find out what is wrong with them. Answers the rows, or how many were changed, or the id of the new
 * one. It runs in a transaction: what it might begin by itself, and leave open, would swallow all that is entered later.
 */
export async function runSql(statement: string, care: Care = {}): Promise<string | undefined> {
  if (hasSeveral(statement)) throw new Error(byKey('one_statement_at_a_time'));
  if (care.onlyReads && setsSomething(statement)) throw new Error(byKey('only_support_changes_data'));
  const { db } = localData();
  const { keep } = care;
  if (/^\s*vacuum\b/i.test(statement)) {
    // SQLite does this in no transaction, and it changes no data.
    await db.executeQuery(CompiledQuery.raw(statement));
    return void (await keep?.(db, undefined));
  }
  return db.transaction().execute(async (transaction) => {
    const answer = await runCarefully(statement, transaction, care);
    await keep?.(transaction, answer);
    return answer;
  });
}

interface Care {
  /** It only reads: whoever runs it may change nothing. */
  onlyReads?: boolean;
  /** Tells what the statement must leave as it is: otherwise nothing changes. */
  kept?: (db: Db) => Promise<string>;
  /** Notes what came of it: it is there exactly when the statement's own changes are. */
  keep?: (db: Db, answer: string | undefined) => Promise<unknown>;
}

async function runCarefully(statement: string, transaction: Db, { kept, onlyReads }: Care): Promise<string | undefined> {
  const run = async (sql: string) => (await transaction.executeQuery(CompiledQuery.raw(sql))) as AnsweredQuery<Row>;
  const before = await kept?.(transaction);
  const { rows, columns, numAffectedRows, writes } = await run(statement);
  if (onlyReads && writes.length) throw new Error(byKey('only_support_changes_data'));
  // Data that can't be read any more count as changed.
  if ((await kept?.(transaction).catch(() => undefined)) !== before) throw new Error(byKey('statement_changes_waiting_documents'));
  const [verb] = /\w+/.exec(statement.toLowerCase()) ?? [];
  if (verb === 'update') return String(numAffectedRows);
  if (verb === 'insert') return String((await run('select last_insert_rowid() id')).rows[0]?.id);
  if (columns.length) return JSON.stringify(rows.map((row) => asInFile(row, columns)));
}

/** Without texts and comments. */
const bare = (statement: string) => statement.replace(/'[^']*'|"[^"]*"|--.*|\/\*[\s\S]*?\*\//g, ' ');

/** SQLite would run the first one and say nothing of the others. Only triggers have statements inside. */
const hasSeveral = (statement: string) => /;\s*[^\s;]/.test(bare(statement)) && !/^\s*create\s.*trigger/is.test(bare(statement));

/** A setting of the database changes no data, but can keep everybody from writing. To read, there are functions such as `pragma_table_info`. */
const setsSomething = (statement: string) => /^\s*pragma\s+[\w.\s]+[=(]/i.test(bare(statement));

/** Columns have the names that the statement knows, and drafts are texts, though stored as bytes. */
const asInFile = (row: Row, columns: readonly string[]) =>
  Object.fromEntries(
    columns.map((column) => {
      const value = row[nameInCode(column)];
      return [column, value instanceof Uint8Array ? textOf(value) : value];
    }),
  );

/** Some bytes are no text, such as a PDF. */
function textOf(bytes: Uint8Array): string | number[] {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return [...bytes];
  }
}
