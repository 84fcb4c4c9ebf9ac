import type { Insertable, InsertObject, Kysely } from 'kysely';
import type { Db } from './queries.ts';
import { type Schema, type TableName, tables } from './schema.ts';
import type { Table } from './tables/table.ts';

/** Kysely can't follow the types of a table whose name is a parameter; `upsert` has checked them. */
type AnyDb = Kysely<Record<string, Record<string, unknown>>>;

/**
 * Adds a row, or changes the one with the same key: `undefined` leaves a value as it is, `null` empties it. What stands in `whenNew` holds
 * when the row is added, and only then.
 */
export async function upsert<Name extends TableName>(
  db: Db,
  name: Name,
  row: InsertObject<Schema, Name>,
  whenNew: Partial<Insertable<Schema[Name]>> = {},
): Promise<void> {
  const { key, emptyKeysAreEqual }: Table = tables[name];
  const values = row as Record<string, unknown>;
  const hasWholeKey = key.every((column) => values[column] != null);

  const table: string = name;
  const given = Object.entries(values).filter(([, value]) => value !== undefined);
  const insert = async (into: AnyDb) => {
    const added = into.insertInto(table).values({ ...values, ...whenNew });
    await added
      .onConflict((conflict) =>
        conflict.columns([...key]).doUpdateSet(({ ref }) =>
          // The new row's own values, so that a large one isn't sent twice.
          Object.fromEntries(given.map(([column, value]) => [column, column in whenNew ? value : ref(`excluded.${column}`)])),
        ),
      )
      .execute();
  };
  /** SQLite's own check for the same key never finds an empty one. */
  const updateOrInsert = async (into: AnyDb) => {
    let update = into.updateTable(table).set(values);
    for (const column of key) update = update.where(column, 'is', values[column] ?? null);
    const { numUpdatedRows } = await update.executeTakeFirstOrThrow();
    if (!numUpdatedRows) await insert(into);
  };

  const any = db as unknown as AnyDb;
  if (hasWholeKey || !emptyKeysAreEqual) await insert(any);
  else if (any.isTransaction) await updateOrInsert(any);
  else await any.transaction().execute(updateOrInsert);
}
