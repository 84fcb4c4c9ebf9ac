import { CompiledQuery, type DatabaseConnection, type Driver, type QueryResult } from 'kysely';
import type { StatementAnswer } from './statements.ts';

/** Runs one statement where the file is: in the worker, or in a test right here. */
export type RunStatement = (sql: string, values: readonly unknown[]) => Promise<StatementAnswer> | StatementAnswer;

export interface AnsweredQuery<Row> extends QueryResult<Row> {
  /** The tables that the query read, by their names in the file. */
  readonly reads: readonly string[];
  /** The tables that it writes, be it only their definitions. */
  readonly writes: readonly string[];
  readonly columns: readonly string[];
}

/** In milliseconds. A transaction that pauses for longer waits for a statement outside, which waits for the transaction. */
const longestPause = 10_000;

/**
 * The one way to the file. A statement waits until the transaction before it is over, so that nothing slips into another one's transaction.
 * `wrote` hears which tables have changed, once the changes are there for good.
 */
export class OneConnection implements Driver, DatabaseConnection {
  readonly #run: RunStatement;
  readonly #wrote: (tables: string[]) => void;
  readonly #written = new Set<string>();
  /** Turns away those who wait. */
  readonly #refusals = new Set<(error: Error) => void>();
  #last: Promise<void> = Promise.resolve();
  #release = () => {};
  #isInTransaction = false;
  #pause?: ReturnType<typeof setTimeout>;

  constructor(run: RunStatement, wrote: (tables: string[]) => void) {
    this.#run = run;
    this.#wrote = wrote;
  }

  async acquireConnection() {
    const before = this.#last;
    let release = () => {};
    this.#last = new Promise((resolve) => {
      release = resolve;
    });
    try {
      await this.#turnAfter(before);
    } catch (error) {
      void before.then(release);
      throw error;
    }
    this.#release = release;
    return this;
  }

  #turnAfter(before: Promise<void>): Promise<void> {
    return new Promise((resolve, refuse) => {
      this.#refusals.add(refuse);
      void before.then(() => {
        this.#refusals.delete(refuse);
        resolve();
      });
    });
  }

  async releaseConnection() {
    this.#release();
  }

  async executeQuery<Row>({ sql, parameters }: CompiledQuery): Promise<AnsweredQuery<Row>> {
    clearTimeout(this.#pause);
    const { rows, columns, changes, reads, writes } = await this.#run(sql, parameters);
    for (const table of writes) this.#written.add(table);
    if (this.#isInTransaction) this.#limitPause();
    else this.#tell();
    return { rows: rows as Row[], numAffectedRows: BigInt(changes), reads, writes, columns };
  }

  #limitPause() {
    this.#pause = setTimeout(() => this.#refuseAll(), longestPause);
  }

  /** Refuses all that wait. One of them is the statement for which the transaction itself waits: it fails then, and everything goes on. */
  #refuseAll() {
    const error = new Error('A transaction waits for a statement outside of it: inside, use only the transaction');
    for (const refuse of this.#refusals) refuse(error);
    this.#refusals.clear();
    this.#limitPause();
  }

  async beginTransaction() {
    await this.executeQuery(CompiledQuery.raw('begin immediate'));
    this.#isInTransaction = true;
    this.#limitPause();
  }

  async commitTransaction() {
    await this.executeQuery(CompiledQuery.raw('commit'));
    this.#endTransaction();
    this.#tell();
  }

  async rollbackTransaction() {
    this.#written.clear();
    // After some errors, such as a full disk, SQLite has done it already and refuses to do it again.
    await this.executeQuery(CompiledQuery.raw('rollback')).catch(() => undefined);
    this.#endTransaction();
  }

  #endTransaction() {
    clearTimeout(this.#pause);
    this.#isInTransaction = false;
  }

  #tell() {
    const tables = [...this.#written];
    this.#written.clear();
    if (tables.length) this.#wrote(tables);
  }

  // biome-ignore lint/correctness/useYield: Kysely wants it, and nobody streams from a file on the device.
  async *streamQuery(): AsyncIterableIterator<never> {
    throw new Error('Not supported');
  }

  async init() {}
  async destroy() {}
}
