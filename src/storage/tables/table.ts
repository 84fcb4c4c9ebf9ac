import type { ColumnType, GeneratedAlways } from 'kysely';
import type { Seconds } from '../seconds.ts';

/**
 * The content of a column. It may be empty (NULL) unless it says "required". Names follow from the declaration: `acUM2` is `ac_u_m2` in
 * the file.
 */
export type ColumnContent = ValueKind | `${ValueKind} required` | 'flag off at first' | { withoutDiacritics: string };
export type ValueKind = 'text' | 'integer' | 'real' | 'bytes' | 'seconds' | 'flag';

export interface Table {
  readonly key: readonly string[];
  readonly columns: Readonly<Record<string, ColumnContent>>;
  /** Two rows whose keys are empty in the same places are the same row. To SQLite they are two. */
  readonly emptyKeysAreEqual?: boolean;
  /** Columns that the server's records have under another name. */
  readonly serverNames?: Readonly<Record<string, string>>;
  /** For queries that would take too long without: the columns of each index, by its name, and what is computed from them. */
  readonly indexes?: Readonly<Record<string, readonly (string | { sql: string })[]>>;
  /** A rule over several columns, in the file's own names. */
  readonly check?: string;
}

type Declared<Columns> = Omit<Table, 'columns'> & { readonly columns: Columns };
type Columns = Record<string, ColumnContent>;

/**
 * Declares a table; its place in the file is in schema.ts. Files that users have get new columns and indexes by themselves. The key, the check
 * and the columns that are there stay in them as they were made.
 */
export const table = <const C extends Columns>(declaration: Table & { key: readonly (keyof C)[]; columns: C }): Declared<C> => declaration;

/** A copy of one of the ERP's codebooks. */
export const codebook = <const C extends Columns>(
  key: readonly (keyof C & string)[],
  columns: C,
  serverNames?: Table['serverNames'],
): Declared<C> => ({ key, columns, serverNames, emptyKeysAreEqual: true });

interface Values {
  text: string;
  integer: number;
  real: number;
  bytes: Uint8Array;
  seconds: Seconds;
  /** Read as 0 or 1; true and false can be written too. */
  flag: ColumnType<0 | 1, 0 | 1 | boolean, 0 | 1 | boolean>;
}

type OrEmpty<Value> =
  Value extends ColumnType<infer Read, infer Added, infer Changed>
    ? ColumnType<Read | null, Added | null | undefined, Changed | null>
    : Value | null;

type Value<C> = C extends ValueKind
  ? OrEmpty<Values[C]>
  : C extends `${infer K extends ValueKind} required`
    ? Values[K]
    : C extends 'flag off at first'
      ? ColumnType<0 | 1, 0 | 1 | boolean | undefined, 0 | 1 | boolean>
      : GeneratedAlways<string | null>;

export type RowOf<T extends Table> = { -readonly [Name in keyof T['columns']]: Value<T['columns'][Name]> };
