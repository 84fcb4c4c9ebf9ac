import { fold, quoted, type Relation, searchedText, searchIndex, type Table, type Tables, type Value } from './tables.ts';

/**
 * Which rows, in the form of the contract's `where`: `{ acName: { contains: 'vijak' }, or: [...] }`.
 * The server's own code may write `{ acIdent: '100' }` for equal and `{ acIdent: ['100', '101'] }` for one of several;
 * a filter that is undefined, null or {} lets everything through. For "is empty" write `{ eq: null }`.
 */
export type Where = { [field: string]: unknown };

/** `{ acName: 'ASC' }`, also through a relation: `{ acReceiverNavigation: { acName2: 'DESC' } }`. Several in a list, the first counts most. */
export type Order = { [field: string]: unknown };

export interface Selection {
  where?: Where | null;
  order?: Order | (Order | null | undefined)[] | null;
  /** Words that all have to occur in the fields that the domain names for searching. */
  search?: string | null;
  first?: number | null;
  /** The start of the page: an earlier page's `endCursor`. */
  after?: string | null;
}

/** The app sends empty texts and lists where it doesn't want to choose. */
export const chosen = <Value>(value: Value): Value | undefined => ((Array.isArray(value) ? value.length : value) ? value : undefined);

class OtherField {
  readonly name: string;

  constructor(name: string) {
    this.name = name;
  }
}

/** To compare two fields of one row: `{ anStock: { gt: otherField('anReserved') } }`. */
export const otherField = (name: string) => new OtherField(name);

const comparisons: Record<string, string> = { eq: '=', gt: '>', gte: '>=', lt: '<', lte: '<=' };

/** Writes selections as SQL; values are never part of the text, they are bound in the order of their question marks. */
export class Selector {
  readonly values: Value[] = [];
  private aliases = 0;
  private readonly tables: Tables;
  /** The number that a query answers, to write the next one so that it is quick. */
  private readonly ask: (sql: string, values: Value[]) => number;

  constructor(tables: Tables, ask: Selector['ask']) {
    this.tables = tables;
    this.ask = ask;
  }

  /** `FROM … WHERE …` for the rows of a table, which is called t0 in it. */
  from(table: Table, { where, search }: Selection): string {
    return this.narrowed(table, this.searched(table, wordsOf(search)), where);
  }

  /** The same for the rows without the words searched for; undefined unless most rows have them. */
  fromRowsWithoutWords(table: Table, { where, search }: Selection): string | undefined {
    const words = wordsOf(search);
    if (!words.length || !this.areCommon(table, words)) return undefined;
    return this.narrowed(table, `t0.rowid IN (${this.listed(table, words, 'NOT ')})`, where);
  }

  private narrowed(table: Table, found: string | undefined, where: Selection['where']): string {
    const conditions = [found, this.condition(table, 't0', where)].filter(Boolean);
    return `FROM ${quoted(table.name)} t0 WHERE ${conditions.join(' AND ')}`;
  }

  /**
   * Looks through the small index of searched texts first: reading 100,000 whole rows would take too long. When most rows have the words,
   * those without them make the shorter list.
   */
  private searched(table: Table, words: string[]): string | undefined {
    if (!words.length) return undefined;
    const not = this.areCommon(table, words) ? 'NOT ' : '';
    // The plus keeps SQLite from fetching all rows that were found, when a page needs only the first in some order.
    return `+t0.rowid ${not}IN (${this.listed(table, words, not)})`;
  }

  private areCommon(table: Table, words: string[]): boolean {
    if (!table.search.length) throw new Error(`${table.name} names no fields to search in`);
    return this.ask(`SELECT avg(${hasAll(table, words)}) number ${textsOf(table)}`, words) > 0.5;
  }

  private listed(table: Table, words: string[], not: 'NOT ' | ''): string {
    this.values.push(...words);
    return `SELECT rowid ${textsOf(table)} WHERE ${not}${hasAll(table, words)}`;
  }

  order(table: Table, order: Selection['order']): string {
    const entries = [order ?? []].flat().flatMap((entry) => Object.entries(entry ?? {}));
    const keys = entries.flatMap(([field, direction]) => this.sortKey(table, 't0', field, direction) ?? []);
    // Equal rows keep one order from page to page; running the same way, an index gives it without sorting.
    const last = keys.at(-1)?.endsWith(' DESC') ? 't0.rowid DESC' : 't0.rowid';
    return `ORDER BY ${[...keys, last].join(', ')}`;
  }

  private sortKey(table: Table, alias: string, field: string, direction: unknown): string | undefined {
    if (!direction) return undefined;
    if (typeof direction === 'string') return `${this.column(table, alias, field)} ${direction === 'DESC' ? 'DESC' : 'ASC'}`;
    const { target, join, inner } = this.related(table, alias, field);
    const [entry] = Object.entries(direction);
    const key = entry && this.sortKey(target, inner, ...entry);
    const [, column, way] = key?.match(/^(.*) (ASC|DESC)$/s) ?? [];
    return column && `(SELECT ${column} FROM ${quoted(target.name)} ${inner} WHERE ${join} LIMIT 1) ${way}`;
  }

  private condition(table: Table, alias: string, where: Where | null | undefined): string {
    const parts = Object.entries(where ?? {}).map(([field, filter]) => this.part(table, alias, field, filter));
    return parts.filter(Boolean).join(' AND ') || 'TRUE';
  }

  private part(table: Table, alias: string, field: string, filter: unknown): string | undefined {
    if (filter === undefined || filter === null) return undefined;
    if (field === 'and' || field === 'or') {
      const parts = [filter].flat().map((each) => `(${this.condition(table, alias, each as Where)})`);
      return parts.length ? `(${parts.join(field === 'and' ? ' AND ' : ' OR ')})` : undefined;
    }
    if (table.relations.has(field)) return this.relation(table, alias, field, filter as Where);
    const column = this.column(table, alias, field);
    if (table.columns.get(field)?.kind === 'list') return this.list(column, filter as Where);
    return this.comparison(column, filter);
  }

  private comparison(column: string, filter: unknown): string | undefined {
    if (Array.isArray(filter)) return this.compare(column, 'in', filter);
    if (typeof filter !== 'object' || filter instanceof Date) return this.compare(column, 'eq', filter);
    const parts = Object.entries(filter ?? {}).flatMap(([operator, value]) => {
      if (value === undefined) return [];
      if (operator !== 'and' && operator !== 'or') return this.compare(column, operator, value) ?? [];
      const each = [value].flat().map((one) => this.comparison(column, one) ?? 'TRUE');
      return each.length ? `(${each.join(operator === 'and' ? ' AND ' : ' OR ')})` : [];
    });
    return parts.join(' AND ') || undefined;
  }

  private compare(column: string, operator: string, value: unknown): string | undefined {
    // An empty field is "not 5" and "not greater than 5", as people expect.
    if (operator.startsWith('n')) {
      const opposite = this.compare(column, operator.slice(1), value);
      return opposite && `(${opposite}) IS NOT TRUE`;
    }
    if (operator === 'in') {
      const list = value as unknown[] | null;
      if (!list) return undefined;
      const found = `${column} IN (SELECT value FROM json_each(${this.bind(JSON.stringify(list))}))`;
      return list.includes(null) ? `(${found} OR ${column} IS NULL)` : found;
    }
    if (operator === 'eq' && value === null) return `${column} IS NULL`;
    if (value === null) return undefined;
    const comparison = comparisons[operator];
    if (comparison && value instanceof OtherField) return `${column} ${comparison} ${column.replace(/"[^"]+"$/, quoted(value.name))}`;
    if (comparison) return `${column} ${comparison} ${this.bind(value)}`;
    const text = anyCase(String(value));
    if (operator === 'contains') return `${column} GLOB ${this.bind(`*${text}*`)}`;
    if (operator === 'startsWith') return `${column} GLOB ${this.bind(`${text}*`)}`;
    if (operator === 'endsWith') return `${column} GLOB ${this.bind(`*${text}`)}`;
    throw new Error(`Unknown comparison ${operator}`);
  }

  private relation(table: Table, alias: string, field: string, filter: Where): string {
    const { target, join, inner, many } = this.related(table, alias, field);
    const exists = (where?: unknown) =>
      `EXISTS (SELECT 1 FROM ${quoted(target.name)} ${inner} WHERE ${join} AND ${this.condition(target, inner, where as Where)})`;
    if (!many) return exists(filter);
    return this.quantified(
      filter,
      exists,
      (where) =>
        `NOT EXISTS (SELECT 1 FROM ${quoted(target.name)} ${inner} WHERE ${join} AND (${this.condition(target, inner, where)}) IS NOT TRUE)`,
    );
  }

  private list(column: string, filter: Where): string {
    const elements = `SELECT 1 FROM json_each(${column}) WHERE`;
    const each = (where: unknown) => this.comparison('value', where) ?? 'TRUE';
    return this.quantified(
      filter,
      (where) => `EXISTS (${elements} ${each(where)})`,
      (where) => `NOT EXISTS (${elements} (${each(where)}) IS NOT TRUE)`,
    );
  }

  private quantified(filter: Where, some: (where?: unknown) => string, all: (where: Where) => string): string {
    const parts = Object.entries(filter).flatMap(([word, where]) => {
      if (where === undefined || where === null) return [];
      if (word === 'any') return where ? some() : `NOT ${some()}`;
      if (word === 'some') return some(where);
      if (word === 'none') return `NOT ${some(where)}`;
      if (word === 'all') return all(where as Where);
      throw new Error(`A list is asked with some, none, all or any, not with ${word}`);
    });
    return parts.join(' AND ') || 'TRUE';
  }

  private related(table: Table, alias: string, field: string) {
    const relation = table.relations.get(field);
    const target = relation && this.tables.get(relation.target);
    if (!relation || !target) throw new Error(`${table.name}.${field} leads nowhere: declare the relation in its domain`);
    const inner = `t${++this.aliases}`;
    return { target, inner, many: relation.many, join: joinOf(relation, table, alias, target, inner) };
  }

  private column(table: Table, alias: string, field: string): string {
    const name = table.spellings.get(field) ?? field;
    if (!table.columns.has(name)) throw new Error(`${table.name} has no stored field ${field}`);
    return `${alias}.${quoted(name)}`;
  }

  private bind(value: unknown): string {
    this.values.push(value instanceof Date ? value.toISOString() : typeof value === 'boolean' ? Number(value) : (value as Value));
    return '?';
  }
}

const wordsOf = (search: Selection['search']) =>
  fold(search ?? '')
    .split(/\s+/)
    .filter(Boolean);

const textsOf = (table: Table) => `FROM ${quoted(table.name)} INDEXED BY ${searchIndex(table)}`;

const hasAll = (table: Table, words: string[]) => `(${words.map(() => `instr(${searchedText(table)}, ?) > 0`).join(' AND ')})`;

function joinOf({ keys }: Relation, table: Table, alias: string, target: Table, inner: string): string {
  const pairs = keys.map(([here, there]) => {
    const [ours, theirs] = [`${alias}.${quoted(here)}`, `${inner}.${quoted(there)}`];
    if (table.columns.get(here)?.kind === 'list') return `${theirs} IN (SELECT value FROM json_each(${ours}))`;
    if (target.columns.get(there)?.kind === 'list') return `${ours} IN (SELECT value FROM json_each(${theirs}))`;
    return `${theirs} = ${ours}`;
  });
  return pairs.join(' AND ');
}

/** A pattern for SQLite's GLOB, which itself knows small and capital letters only apart. */
const anyCase = (text: string) =>
  [...text]
    .map((letter) => {
      const [small, capital] = [letter.toLowerCase(), letter.toUpperCase()];
      if (small !== capital) return `[${small}${capital}]`;
      return /[*?[]/.test(letter) ? `[${letter}]` : letter;
    })
    .join('');
