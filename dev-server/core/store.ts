import { DatabaseSync, type StatementSync } from 'node:sqlite';
import type { Rows } from './rows.generated.ts';
import { utc } from './schema.ts';
import { type Selection, Selector, type Where } from './selection.ts';
import { type Column, quoted, statementsFor, type Table, type TableNotes, type Tables, type Value } from './tables.ts';

export type TypeName = keyof Rows;

/** One page of a list, in the form of the contract's connections. */
export interface Page<Row> {
  nodes: Row[];
  edges: { cursor: string; node: Row }[];
  pageInfo: { hasNextPage: boolean; hasPreviousPage: boolean; startCursor: string | null; endCursor: string | null };
  totalCount: () => number;
}

const defaultPageSize = 50;

/** The company's data: one table for each type of the schema. */
export class Store {
  readonly database: DatabaseSync;
  readonly tables: Tables;
  private readonly statements = new Map<string, StatementSync>();
  /** True: a document that a client sends again is booked again, as by servers that don't compare. */
  booksRepeats = false;
  private depth = 0;
  /** Counts of rows, by their query. Every page of a long list asks for the same ones; they hold until something changes. */
  private counted: { changes?: number; results: Map<string, number> } = { results: new Map() };

  constructor(path: string, tables: Tables, notes: Map<string, TableNotes>) {
    this.tables = tables;
    this.database = new DatabaseSync(path);
    this.database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
    const existing = (table: string) =>
      new Set(this.query<{ name: string }>('SELECT name FROM pragma_table_xinfo(?)', table).map(({ name }) => name));
    for (const statement of statementsFor(tables, notes, existing)) this.database.exec(statement);
  }

  rows<T extends TypeName>(type: T, selection: Selection = {}): Rows[T][] {
    const { table, selector, from } = this.select(type, selection);
    const limit =
      selection.first || selection.after ? ` LIMIT ${Number(selection.first ?? -1)} OFFSET ${Number(selection.after ?? 0)}` : '';
    const found = this.query<Record<string, Value>>(
      `SELECT t0.* ${from} ${selector.order(table, selection.order)}${limit}`,
      ...selector.values,
    );
    return readRows(table, found) as unknown as Rows[T][];
  }

  /** The same, some at a time, so that other questions get through while 100,000 rows are answered. */
  *parts<T extends TypeName>(type: T, selection: Selection, size = 250): Generator<Rows[T][]> {
    const { table, selector, from } = this.select(type, selection);
    const found = this.query<{ rowid: number }>(`SELECT t0.rowid rowid ${from} ORDER BY t0.rowid`, ...selector.values);
    const part = `SELECT * FROM ${quoted(type)} WHERE rowid IN (SELECT value FROM json_each(?)) ORDER BY rowid`;
    for (let start = 0; start < found.length; start += size) {
      const ids = found.slice(start, start + size).map(({ rowid }) => rowid);
      yield readRows(table, this.query(part, JSON.stringify(ids))) as unknown as Rows[T][];
    }
  }

  row<T extends TypeName>(type: T, where: Where, order?: Selection['order']): Rows[T] | undefined {
    return this.rows(type, { where, order, first: 1 })[0];
  }

  count(type: TypeName, selection: Selection = {}): number {
    // The few rows without words that most rows have are counted: the number of all rows is known, since the user has seen the whole list.
    const table = this.table(type);
    const others = this.selector();
    const without = others.fromRowsWithoutWords(table, selection);
    if (without) return this.count(type, { where: selection.where }) - this.number(`SELECT count(*) number ${without}`, others.values);
    const { selector, from } = this.select(type, selection);
    return this.number(`SELECT count(*) number ${from}`, selector.values);
  }

  page<T extends TypeName>(type: T, selection: Selection = {}): Page<Rows[T]> {
    const size = selection.first ?? defaultPageSize;
    const start = Number(selection.after ?? 0);
    const found = this.rows(type, { ...selection, first: size + 1 });
    const nodes = found.slice(0, size);
    const cursor = (index: number) => String(start + index + 1);
    return {
      nodes,
      edges: nodes.map((node, index) => ({ node, cursor: cursor(index) })),
      pageInfo: {
        hasNextPage: found.length > size,
        hasPreviousPage: start > 0,
        startCursor: nodes.length ? cursor(0) : null,
        endCursor: nodes.length ? cursor(nodes.length - 1) : null,
      },
      // The last page knows it without counting.
      totalCount: () => ((nodes.length || !start) && found.length <= size ? start + nodes.length : this.count(type, selection)),
    };
  }

  /** The rows that a field of this row leads to, by the relation that its domain declares. */
  related(type: string, field: string, row: Record<string, unknown>, selection: Selection = {}): unknown {
    const table = this.table(type);
    const relation = table.relations.get(field);
    if (!relation) throw new Error(`${type}.${field} leads nowhere: declare the relation in its domain`);
    const keys = relation.keys.map(([here, there]): Where => {
      const isList = this.table(relation.target).columns.get(there)?.kind === 'list';
      return { [there]: isList ? { some: { eq: row[here] } } : Array.isArray(row[here]) ? row[here] : { eq: row[here] } };
    });
    const leadsSomewhere = relation.keys.every(([here]) => row[here] !== null && row[here] !== undefined);
    const where = { and: [...keys, selection.where ?? {}] };
    const found = leadsSomewhere
      ? this.rows(relation.target as TypeName, { ...selection, where, ...(relation.many ? {} : { first: 1 }) })
      : [];
    return relation.many ? found : found[0];
  }

  /** Adds a row and answers it as it is stored, with its number and the empty values of fields that were not given. */
  insert<T extends TypeName>(type: T, row: Partial<Rows[T]>): Rows[T] {
    this.write(type, [row]);
    const found = this.query<Record<string, Value>>(`SELECT * FROM ${quoted(type)} WHERE rowid = last_insert_rowid()`);
    return readRows(this.table(type), found)[0] as unknown as Rows[T];
  }

  insertAll<T extends TypeName>(type: T, rows: Iterable<Partial<Rows[T]>>): void {
    this.transaction(() => this.write(type, [...rows]));
  }

  /** Changes the given fields of the rows found; fields that are undefined stay. Answers the first changed row. */
  update<T extends TypeName>(type: T, where: Where, changes: Partial<Rows[T]>): Rows[T] | undefined {
    demandComplete(where);
    const table = this.table(type);
    const stamped = table.columns.has('adTimeChg') ? { adTimeChg: new Date().toISOString(), ...changes } : changes;
    const entries = Object.entries(stamped).filter(([, value]) => value !== undefined);
    const { selector, from } = this.select(type, { where });
    const ids = this.query<{ rowid: number }>(`SELECT t0.rowid rowid ${from}`, ...selector.values).map(({ rowid }) => rowid);
    const values = entries.map(([name, value]) => written(value, this.column(table, name)));
    const assignments = entries.map(([name]) => `${quoted(name)} = ?`).join(', ');
    const chosen = 'rowid IN (SELECT value FROM json_each(?))';
    if (entries.length) this.run(`UPDATE ${quoted(type)} SET ${assignments} WHERE ${chosen}`, ...values, JSON.stringify(ids));
    const changed = this.query<Record<string, Value>>(`SELECT * FROM ${quoted(type)} WHERE ${chosen} LIMIT 1`, JSON.stringify(ids));
    return readRows(table, changed)[0] as unknown as Rows[T] | undefined;
  }

  /** Changes the row that has these values, or adds one. */
  put<T extends TypeName>(type: T, key: Partial<Rows[T]>, values: Partial<Rows[T]>): Rows[T] {
    return this.update(type, key, values) ?? this.insert(type, { ...key, ...values });
  }

  /** Answers how many rows it removed. */
  remove(type: TypeName, where: Where): number {
    demandComplete(where);
    const { selector, from } = this.select(type, { where });
    return this.run(`DELETE FROM ${quoted(type)} WHERE rowid IN (SELECT t0.rowid ${from})`, ...selector.values);
  }

  /** For sums and groups that a selection can't express. */
  query<Row>(sql: string, ...values: Value[]): Row[] {
    return this.prepare(sql).all(...values) as Row[];
  }

  run(sql: string, ...values: Value[]): number {
    return Number(this.prepare(sql).run(...values).changes);
  }

  /** All or nothing. */
  transaction<Result>(work: () => Result): Result {
    const name = `level${this.depth++}`;
    this.database.exec(`SAVEPOINT ${name}`);
    try {
      const result = work();
      this.database.exec(`RELEASE ${name}`);
      return result;
    } catch (error) {
      this.database.exec(`ROLLBACK TO ${name}; RELEASE ${name}`);
      throw error;
    } finally {
      this.depth--;
    }
  }

  close() {
    this.statements.clear();
    this.database.close();
  }

  private write(type: string, rows: Record<string, unknown>[]) {
    const now = new Date().toISOString();
    // Most rows fill a few of a type's many fields; the table itself knows what the others hold. SQL wants one at least.
    const given = new Set(stamps);
    for (const row of rows) for (const name in row) given.add(name);
    const columns = [...this.table(type).columns].filter(([name], index) => index === 0 || given.has(name));
    const names = columns.map(([name]) => quoted(name)).join(', ');
    const statement = this.prepare(`INSERT INTO ${quoted(type)} (${names}) VALUES (${columns.map(() => '?').join(', ')})`);
    for (const row of rows)
      statement.run(...columns.map(([name, column]) => written(row[name] ?? (stamps.has(name) ? now : undefined), column)));
  }

  private number(sql: string, values: Value[]): number {
    const ask = () => this.query<{ number: number }>(sql, ...values)[0]?.number ?? 0;
    // A transaction's changes may still be undone, and nothing would tell.
    if (this.database.isTransaction) return ask();
    const asked = `${sql} ${JSON.stringify(values)}`;
    const changes = this.query<{ changes: number }>('SELECT total_changes() changes')[0]?.changes;
    if (this.counted.changes !== changes) this.counted = { changes, results: new Map() };
    const number = this.counted.results.get(asked) ?? ask();
    this.counted.results.set(asked, number);
    return number;
  }

  private select(type: string, selection: Selection) {
    const table = this.table(type);
    const selector = this.selector();
    return { table, selector, from: selector.from(table, selection) };
  }

  private selector() {
    return new Selector(this.tables, (sql, values) => this.number(sql, values));
  }

  private table(type: string): Table {
    const table = this.tables.get(type);
    if (!table) throw new Error(`The schema has no type ${type}`);
    return table;
  }

  private column(table: Table, name: string): Column {
    const column = table.columns.get(name);
    if (!column) throw new Error(`${table.name} has no stored field ${name}`);
    return column;
  }

  private prepare(sql: string): StatementSync {
    let statement = this.statements.get(sql);
    if (!statement) {
      statement = this.database.prepare(sql);
      this.statements.set(sql, statement);
    }
    return statement;
  }
}

/** The ERP notes by itself when a row was made and changed. */
const stamps = new Set(['adTimeIns', 'adTimeChg']);

/** A filter that isn't set lets everything through: fine for a list, a disaster for a change. */
function demandComplete(where: Where) {
  for (const [field, filter] of Object.entries(where)) {
    const parts = filter instanceof Object && !Array.isArray(filter) ? Object.values(filter) : [filter ?? undefined];
    if (parts.includes(undefined)) throw new Error(`To change rows, ${field} must be given`);
  }
}

function written(value: unknown, { kind, empty }: Column): Value {
  if (value === undefined || value === null) return empty ?? null;
  if (kind === 'boolean') return value ? 1 : 0;
  if (kind === 'list') return JSON.stringify(value);
  if (kind === 'bytes') return value instanceof Uint8Array ? value : Uint8Array.from(value as number[]);
  return value instanceof Date ? utc(value) : (value as Value);
}

/** SQLite knows neither truth values nor lists, and each column by one name only. */
function readRows({ encoded, spellings }: Table, rows: Record<string, Value>[]): Record<string, unknown>[] {
  for (const row of rows as Record<string, unknown>[]) {
    for (const [name, kind] of encoded) {
      const value = row[name];
      if (value !== null) row[name] = kind === 'boolean' ? value === 1 : JSON.parse(value as string);
    }
    for (const [name, first] of spellings) row[name] = row[first];
  }
  return rows;
}
