import {
  type GraphQLObjectType,
  type GraphQLOutputType,
  type GraphQLSchema,
  getNamedType,
  getNullableType,
  isEnumType,
  isListType,
  isNonNullType,
  isObjectType,
} from 'graphql';
import { plainLetters, removeDiacritics } from '../../src/text/strings.ts';
import { isStored } from './rowTypes.ts';

export type Value = string | number | null | Uint8Array;

export interface Column {
  kind: 'text' | 'integer' | 'real' | 'boolean' | 'list' | 'bytes';
  /** The value of a required field that nobody has set; undefined for a row's number, which counts by itself. */
  empty: Value | undefined;
}

export interface Relation {
  target: string;
  many: boolean;
  /** Pairs of columns that are equal, here and there; of two columns one may hold a list of the other's values. */
  keys: [here: string, there: string][];
}

export interface Table {
  name: string;
  columns: Map<string, Column>;
  /** The columns whose values SQLite holds in another form. */
  encoded: [name: string, kind: Column['kind']][];
  /** The contract spells an ERP field in two ways, acFieldSa and acFieldsA: the second leads to the first's column. */
  spellings: Map<string, string>;
  relations: Map<string, Relation>;
  /** The fields that a search text is looked for in. */
  search: string[];
}

export type Tables = Map<string, Table>;

/** Facts about a type that its fields don't tell. */
export interface TableNotes {
  relations?: { [field: string]: { [here: string]: string } };
  search?: string[];
  /** Fields by which long lists are filtered or sorted; several in one index are joined with a comma. */
  indexes?: string[];
}

const epoch = '1970-01-01T00:00:00.000Z';

export function tablesOf(schema: GraphQLSchema, notes: Map<string, TableNotes>): Tables {
  const roots = [schema.getQueryType(), schema.getMutationType()];
  const types = Object.values(schema.getTypeMap()).filter(isObjectType);
  const stored = types.filter((type) => !type.name.startsWith('__') && !roots.includes(type));
  const tables: Tables = new Map(stored.map((type) => [type.name, tableOf(type, notes.get(type.name) ?? {})]));
  for (const table of tables.values()) checkNames(table, tables);
  return tables;
}

function tableOf(type: GraphQLObjectType, { relations = {}, search = [] }: TableNotes): Table {
  const fields = type.getFields();
  const columns = new Map<string, Column>();
  const spellings = new Map<string, string>();
  for (const { name, type, args } of Object.values(fields)) {
    if (!isStored(type) || args.length) continue;
    const first = [...columns.keys()].find((known) => known.toLowerCase() === name.toLowerCase());
    if (first) spellings.set(name, first);
    else columns.set(name, columnOf(name, type));
  }
  const related = Object.entries(relations).map(([name, keys]): [string, Relation] => {
    const target = fields[name]?.type;
    if (!target) throw new Error(`${type.name} has no field ${name}`);
    return [name, { target: getNamedType(target).name, many: isListType(getNullableType(target)), keys: Object.entries(keys) }];
  });
  const encoded = [...columns].flatMap(([name, { kind }]): Table['encoded'] =>
    kind === 'boolean' || kind === 'list' ? [[name, kind]] : [],
  );
  return { name: type.name, columns, encoded, spellings, relations: new Map(related), search };
}

function checkNames(table: Table, tables: Tables) {
  const check = (name: string, of = table) => {
    if (!of.columns.has(name)) throw new Error(`${of.name} has no field ${name}, which ${table.name} wants to use`);
  };
  for (const name of table.search) check(name);
  for (const { target, keys } of table.relations.values())
    for (const [here, there] of keys) {
      check(here);
      check(there, tables.get(target));
    }
}

function columnOf(name: string, type: GraphQLOutputType): Column {
  const required = isNonNullType(type);
  const bare = getNullableType(type);
  const { name: kind } = getNamedType(type);
  if (isListType(bare))
    return kind === 'Byte' ? { kind: 'bytes', empty: required ? new Uint8Array() : null } : { kind: 'list', empty: required ? '[]' : null };
  const empty = (value: Value) => (required ? value : null);
  if (isRowNumber(name, kind)) return { kind: 'integer', empty: undefined };
  if (isEnumType(bare)) return { kind: 'text', empty: empty(bare.getValues()[0]?.name ?? '') };
  if (kind === 'Int' || kind === 'Byte') return { kind: 'integer', empty: empty(0) };
  if (kind === 'Float' || kind === 'Decimal') return { kind: 'real', empty: empty(0) };
  if (kind === 'Boolean') return { kind: 'boolean', empty: empty(0) };
  if (kind === 'Any') return { kind: 'list', empty: null };
  return { kind: 'text', empty: empty(kind === 'DateTime' ? epoch : '') };
}

/** The ERP numbers its rows in anQid; the server's own tables call it id. */
const isRowNumber = (name: string, kind: string) => kind === 'Int' && /^(id|anQId)$/i.test(name);

const sqlTypes = { text: 'TEXT COLLATE NOCASE', integer: 'INTEGER', real: 'REAL', boolean: 'INTEGER', list: 'TEXT', bytes: 'BLOB' };

export const quoted = (name: string) => `"${name}"`;

/** Brings a database to the current types: missing tables, columns and indexes are added, and nothing is lost. */
export function statementsFor(tables: Tables, notes: Map<string, TableNotes>, existing: (table: string) => Set<string>): string[] {
  const stored = [...tables.values()].filter(({ columns }) => columns.size);
  return [
    ...stored.flatMap((table) => columnStatements(table, existing(table.name))),
    ...new Set(stored.flatMap((table) => indexStatements(table, notes.get(table.name)?.indexes ?? []))),
  ];
}

function columnStatements({ name, columns }: Table, known: Set<string>): string[] {
  const definitions = [...columns].map(([field, column]) => definition(field, column));
  if (!known.size) return [`CREATE TABLE ${quoted(name)} (${definitions.join(', ')})`];
  return definitions
    .filter((_, index) => !known.has([...columns.keys()][index] ?? ''))
    .map((text) => `ALTER TABLE ${quoted(name)} ADD COLUMN ${text}`);
}

function indexStatements(table: Table, indexes: string[]): string[] {
  const searched = `CREATE INDEX IF NOT EXISTS ${searchIndex(table)} ON ${quoted(table.name)} (${searchedText(table)})`;
  return [
    ...indexes.map((fields) => indexOn(table.name, fields.split(/, */))),
    ...[...table.relations.values()].map(({ target, keys }) =>
      indexOn(
        target,
        keys.map(([, there]) => there),
      ),
    ),
    ...(table.search.length ? [searched] : []),
  ];
}

const definition = (name: string, { kind, empty }: Column) => {
  if (empty === undefined) return `${quoted(name)} INTEGER PRIMARY KEY`;
  if (empty === null) return `${quoted(name)} ${sqlTypes[kind]}`;
  const value = typeof empty === 'number' ? empty : typeof empty === 'string' ? `'${empty}'` : "x''";
  return `${quoted(name)} ${sqlTypes[kind]} NOT NULL DEFAULT ${value}`;
};

const indexOn = (table: string, columns: string[]) =>
  `CREATE INDEX IF NOT EXISTS ${quoted(`${table} by ${columns.join(', ')}`)} ON ${quoted(table)} (${columns.map(quoted).join(', ')})`;

/** Its name tells what it is made of, so that other fields make another index. */
export const searchIndex = ({ name, search }: Table) => quoted(`${name} by the text of ${search.join(', ')}`);

/** Small letters without their marks: who types "zarulja" finds "Žarulja". */
export const fold = (text: string) => removeDiacritics(text).toLowerCase();

/** The same for the fields that a table is searched in; SQLite's `lower` leaves capitals with marks alone. */
export function searchedText({ search }: Table): string {
  const text = search.map((name) => `coalesce(${quoted(name)}, '')`).join(" || ' ' || ");
  return `lower(${Object.entries(plainLetters).reduce((sql, [letter, plain]) => `replace(${sql}, '${letter}', '${plain}')`, text)})`;
}
