import { type RawBuilder, sql } from 'kysely';
import type { Db } from '../storage/queries.ts';
import { type Schema, type TableName, tables } from '../storage/schema.ts';
import { fromSeconds, type Seconds } from '../storage/seconds.ts';
import type { ColumnContent } from '../storage/tables/table.ts';
import { writeDateTime } from '../text/dates.ts';

type Columns<Name extends TableName> = (typeof tables)[Name]['columns'];

/** A row of the device, read. */
type Row<Name extends TableName> = { [C in keyof Columns<Name>]?: unknown };

type Value<C> = C extends 'real' | 'real required' | 'integer required'
  ? number
  : C extends 'integer'
    ? number | null
    : C extends `${string} required`
      ? string
      : string | null;

/** A row in the form in which the server sends it. */
export type ServerRecord<Name extends TableName> = {
  -readonly [C in keyof Columns<Name> as Columns<Name>[C] extends string ? C : never]: Value<Columns<Name>[C]>;
};

/** A row as the server would have sent it: times are texts, and an amount that the ERP doesn't have is 0. */
export function serverRecord<Name extends TableName>(name: Name, row: Row<Name>): ServerRecord<Name> {
  const record: Record<string, unknown> = {};
  for (const [column, kind] of Object.entries<ColumnContent>(tables[name].columns)) {
    if (typeof kind === 'string') record[column] = serverValue(kind, row[column as keyof Row<Name>]);
  }
  return record as ServerRecord<Name>;
}

function serverValue(kind: string, value: unknown) {
  if (kind.startsWith('seconds') && typeof value === 'number') return writeDateTime(fromSeconds(value as Seconds));
  return value ?? (kind === 'real' ? 0 : null);
}

/** The page that a list asks for: `cursor` is the number of rows before it. */
interface Page {
  first?: number | null;
  cursor?: string | null;
}

export const offsetOf = ({ cursor }: Page) => Number(cursor ?? 0);
export const pageLength = ({ first }: Page) => first ?? 50;

/** One page as the server sends it. A full one may have others behind it. */
export const pageOf = <Row>(nodes: Row[], page: Page) => ({
  nodes,
  totalCount: nodes.length,
  pageInfo: { hasNextPage: nodes.length === pageLength(page), endCursor: String(offsetOf(page) + nodes.length) },
});

/** Whether one of these columns has a text somewhere, in small or in capital letters. */
export function contains(text: string | null | undefined, columns: readonly (string | RawBuilder<unknown>)[]) {
  if (!text?.trim()) return sql<boolean>`true`;
  const pattern = `%${text.trim().replace(/[\\%_]/g, '\\$&')}%`;
  return sql<boolean>`(${sql.join(
    columns.map((column) => sql`${typeof column === 'string' ? sql.ref(column) : column} like ${pattern} escape '\\'`),
    sql` or `,
  )})`;
}

/**
 * The records of a table that have one of these values in each of these columns; a column without a value doesn't matter. `more` are
 * conditions and an order.
 */
export async function recordsWith<Name extends TableName>(
  db: Db,
  name: Name,
  keys: { [C in keyof Columns<Name>]?: string | readonly string[] | null },
  more = sql``,
): Promise<ServerRecord<Name>[]> {
  const wanted = Object.entries<string | readonly string[] | null | undefined>(keys).flatMap(([column, value]) =>
    value ? { column, values: [value].flat().map((text) => text.trim()) } : [],
  );
  if (wanted.some(({ values }) => !values.length)) return [];
  const conditions = wanted.map(({ column, values }) => sql`${sql.ref(column)} in (${sql.join(values)})`);
  const { rows } = await sql<Row<Name>>`select * from ${sql.table(name)} where ${sql.join(conditions, sql` and `)} ${more}`.execute(db);
  return rows.map((row) => serverRecord(name, row));
}

/** The different texts in a column of these rows, to find the records that they name. */
export const distinctTexts = <Column extends string>(rows: readonly { [C in Column]: string | null }[], column: Column) => [
  ...new Set(rows.flatMap((row) => row[column] || [])),
];

/**
 * A table that is read by one of its indexes. SQLite doesn't see by itself that an index with computed columns has all that a search looks at,
 * and would read every row.
 */
export const byIndex = <Name extends TableName, Alias extends string>(name: Name, alias: Alias, index: string) =>
  sql<Schema[Name]>`${sql.table(name)}`.as<Alias>(sql`${sql.ref(alias)} indexed by ${sql.ref(index)}`);
