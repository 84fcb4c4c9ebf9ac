import { plainLetters } from '../../text/strings.ts';
import { nameInFile, quoted } from '../engine/names.ts';
import type { ColumnContent, Table, ValueKind } from './table.ts';

const typesInFile: Record<ValueKind, string> = {
  text: 'TEXT',
  integer: 'INTEGER',
  real: 'REAL',
  bytes: 'BLOB',
  seconds: 'INTEGER',
  flag: 'INTEGER',
};

/** The statement that makes a table. */
export function tableDefinition(name: string, { key, columns, check }: Table): string {
  const parts = [
    ...Object.keys(columns).map((column) => columnDefinition(column, columns)),
    `PRIMARY KEY (${key.map(quoted).join(', ')})`,
    ...(check ? [`CHECK (${check})`] : []),
  ];
  return `CREATE TABLE IF NOT EXISTS ${quoted(name)} (${parts.join(', ')})`;
}

/** The names of a table's indexes, each with the statement that makes it. */
export const indexDefinitions = (name: string, { indexes = {} }: Table) =>
  Object.entries(indexes).map(([index, columns]): [name: string, definition: string] => {
    const parts = columns.map((column) => (typeof column === 'string' ? quoted(column) : column.sql));
    return [nameInFile(index), `CREATE INDEX IF NOT EXISTS ${quoted(index)} ON ${quoted(name)} (${parts.join(', ')})`];
  });

/** A column as it is added to a table that is there already. Where something is required, the table's rows get 0 or an empty text. */
export function laterColumnDefinition(name: string, columns: Record<string, ColumnContent>): string {
  const definition = columnDefinition(name, columns);
  const [kind, condition] = String(columns[name]).split(' ');
  return condition === 'required' ? `${definition} DEFAULT ${nothing[kind as ValueKind]}` : definition;
}

const nothing: Record<ValueKind, string> = { text: "''", integer: '0', real: '0', bytes: "x''", seconds: '0', flag: '0' };

function columnDefinition(name: string, columns: Record<string, ColumnContent>): string {
  const column = columns[name];
  if (column === undefined) throw new RangeError(`No column ${name}`);
  if (typeof column === 'object') {
    return `${quoted(name)} TEXT NULL GENERATED ALWAYS AS (${withoutDiacritics(nameInFile(column.withoutDiacritics))}) VIRTUAL`;
  }
  const [kind = ''] = column.split(' ');
  return [
    quoted(name),
    typesInFile[kind as ValueKind],
    column === kind ? 'NULL' : 'NOT NULL',
    ...(column === 'flag off at first' ? ['DEFAULT 0'] : []),
    ...(kind === 'flag' ? [`CHECK (${quoted(name)} IN (0, 1))`] : []),
  ].join(' ');
}

/** SQLite's lower() and LIKE know English letters only, so a search for "cavao" finds "čavao" by a column without the others. */
export const withoutDiacritics = (column: string) =>
  Object.entries(plainLetters).reduce((text, [letter, plain]) => `REPLACE(${text}, '${letter}', '${plain}')`, column);
