import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { nameInCode } from './names.ts';

export type Row = Record<string, unknown>;

export interface StatementAnswer {
  rows: Row[];
  /** By their names in the file; none when the statement answers no rows at all. */
  columns: string[];
  /** How many rows were added, changed or deleted. */
  changes: number;
  /** The tables that the statement reads and writes, by their names in the file. */
  reads: string[];
  writes: string[];
}

interface Prepared {
  readonly statement: PreparedStatement;
  readonly columns: string[];
  /** Their names in the code. */
  readonly names: string[];
  readonly reads: string[];
  readonly writes: string[];
}

/**
 * Those whose value is the name of a table or index, and the limit that holds only while the file is open. After others the file may not open any
 * more.
 */
const harmlessPragma = /(_(x?info|list|check)|^max_page_count)$/i;

/** A table of SQLite's with the bytes of the file. */
const rawPages = 'sqlite_dbpage';

export type Statements = ReturnType<typeof statementsOf>;

const keptStatements = 100;
const scratchSize = 1 << 20;
const encoder = new TextEncoder();
const decoder = new TextDecoder();

/**
 * Runs statements on an open database. The library's own ways to bind and read values take five to eight times as long as SQLite itself,
 * so both are done here with SQLite's functions.
 */
export function statementsOf({ capi, wasm }: Sqlite3Static, database: Database) {
  const sqlite = wasm.exports;
  /** Texts lie here while a statement runs. */
  const scratch = wasm.alloc(scratchSize);
  const kept = new Map<string, Prepared>();

  // While SQLite prepares a statement it asks whether it may, and so names the tables. It costs nothing for each row.
  let reads = new Set<string>();
  let writes = new Set<string>();
  const {
    SQLITE_READ,
    SQLITE_INSERT,
    SQLITE_UPDATE,
    SQLITE_DELETE,
    SQLITE_ATTACH,
    SQLITE_PRAGMA,
    SQLITE_CREATE_VTABLE,
    SQLITE_OK,
    SQLITE_DENY,
  } = capi;
  const allow = (_: unknown, action: number, name: string | 0 | null, value: string | 0 | null) => {
    // Vacuum works with a nameless file of its own. Any other file is somebody else's, or a copy that nobody knows of.
    if (action === SQLITE_ATTACH) return name === '' ? SQLITE_OK : SQLITE_DENY;
    if (action === SQLITE_PRAGMA && value && !harmlessPragma.test(name || '')) return SQLITE_DENY;
    // The app has no virtual tables. One of them can be the bytes of the file by another name.
    if (action === SQLITE_CREATE_VTABLE) return SQLITE_DENY;
    if (!name) return SQLITE_OK;
    if (action === SQLITE_READ) reads.add(name);
    if (action === SQLITE_INSERT || action === SQLITE_UPDATE || action === SQLITE_DELETE) {
      if (name === rawPages) return SQLITE_DENY;
      writes.add(name);
    }
    return SQLITE_OK;
  };
  capi.sqlite3_set_authorizer(database, allow, 0);

  function prepare(sql: string): Prepared {
    const known = kept.get(sql);
    if (known) {
      // To the end of the line: the one that waits longest goes first.
      kept.delete(sql);
      kept.set(sql, known);
      return known;
    }
    reads = new Set();
    writes = new Set();
    const statement = database.prepare(sql);
    const columns = statement.columnCount ? statement.getColumnNames([]) : [];
    const prepared = { statement, columns, names: columns.map(nameInCode), reads: [...reads], writes: [...writes] };
    kept.set(sql, prepared);
    const [oldest] = kept;
    if (kept.size > keptStatements && oldest) {
      kept.delete(oldest[0]);
      oldest[1].statement.finalize();
    }
    return prepared;
  }

  function bind(statement: PreparedStatement, values: readonly unknown[]) {
    const pointer = statement.pointer;
    let free = scratch;
    for (const [index, value] of values.entries()) {
      const place = index + 1;
      if (value === null || value === undefined) {
        sqlite.sqlite3_bind_null(pointer, place);
      } else if (typeof value === 'boolean') {
        sqlite.sqlite3_bind_int(pointer, place, Number(value));
      } else if (typeof value === 'number') {
        if ((value | 0) === value) sqlite.sqlite3_bind_int(pointer, place, value);
        else if (Number.isSafeInteger(value)) sqlite.sqlite3_bind_int64(pointer, place, BigInt(value));
        else sqlite.sqlite3_bind_double(pointer, place, value);
      } else if (typeof value === 'string' && free + value.length * 3 <= scratch + scratchSize) {
        const length = writeText(value, wasm.heap8u(), free);
        sqlite.sqlite3_bind_text(pointer, place, free, length, 0);
        free += length;
      } else {
        statement.bind(place, value as string | Uint8Array);
      }
    }
  }

  const step = (statement: PreparedStatement): boolean => {
    const result = sqlite.sqlite3_step(statement.pointer);
    if (result === capi.SQLITE_ROW) return true;
    if (result !== capi.SQLITE_DONE) database.checkRc(result);
    return false;
  };

  function valueAt(pointer: unknown, index: number): unknown {
    const type = sqlite.sqlite3_column_type(pointer, index);
    if (type === capi.SQLITE_NULL) return null;
    if (type === capi.SQLITE_INTEGER || type === capi.SQLITE_FLOAT) return sqlite.sqlite3_column_double(pointer, index);
    const start = type === capi.SQLITE_TEXT ? sqlite.sqlite3_column_text(pointer, index) : sqlite.sqlite3_column_blob(pointer, index);
    const end = start + sqlite.sqlite3_column_bytes(pointer, index);
    return type === capi.SQLITE_TEXT ? decoder.decode(wasm.heap8u().subarray(start, end)) : wasm.heap8u().slice(start, end);
  }

  /** The values are gone from SQLite's memory afterwards, whatever happened. */
  function finish(statement: PreparedStatement) {
    sqlite.sqlite3_reset(statement.pointer);
    sqlite.sqlite3_clear_bindings(statement.pointer);
  }

  function run(sql: string, values: readonly unknown[] = []): StatementAnswer {
    const { statement, columns, names, reads, writes } = prepare(sql);
    const before = sqlite.sqlite3_total_changes(database.pointer);
    const rows: Row[] = [];
    try {
      bind(statement, values);
      while (step(statement)) {
        const row: Row = {};
        for (const [index, name] of names.entries()) row[name] = valueAt(statement.pointer, index);
        rows.push(row);
      }
    } finally {
      finish(statement);
    }
    return { rows, columns, changes: sqlite.sqlite3_total_changes(database.pointer) - before, reads, writes };
  }

  /** Prepares a statement once, to run it for many rows. Each run answers how many it has changed. */
  function runner(sql: string) {
    const prepared = prepare(sql);
    const runWith = (values: readonly unknown[]): number => {
      try {
        bind(prepared.statement, values);
        step(prepared.statement);
        return sqlite.sqlite3_changes(database.pointer);
      } finally {
        finish(prepared.statement);
      }
    };
    return runWith;
  }

  function close() {
    for (const { statement } of kept.values()) statement.finalize();
    kept.clear();
    wasm.dealloc(scratch);
  }

  return { run, runner, close };
}

/** Puts a text into memory and answers its length there. Most are short and plain, and for those asking the browser takes longer. */
function writeText(text: string, memory: Uint8Array, start: number): number {
  for (let index = 0; index < text.length; index++) {
    const letter = text.charCodeAt(index);
    if (letter > 127 || index > 100) return encoder.encodeInto(text, memory.subarray(start)).written;
    memory[start + index] = letter;
  }
  return text.length;
}
