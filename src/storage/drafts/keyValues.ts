import { type ExpressionBuilder, sql, type Transaction } from 'kysely';
import type { Db } from '../queries.ts';
import type { Schema } from '../schema.ts';
import { type Seconds, secondsNow } from '../seconds.ts';
import { upsert } from '../upsert.ts';

/** The drafts and waiting documents of all kinds; they are copied to the cloud. */
export const documentContexts = [
  'fixed_assets',
  'generic_documents',
  'qoj_invoices',
  'moves',
  'orders',
  'picking_documents',
  'work_orders',
] as const;

export type DocumentContext = (typeof documentContexts)[number];

/** The kind of an entry. Its name is stored with the entry. */
export type KeyValueContext =
  | DocumentContext
  | 'codebook_warehouses'
  | 'device_reports'
  | 'document_ackeys'
  | 'last_key_value_sync_time'
  | 'last_pallet'
  | 'port_offers'
  | 'qoj_invoice_location'
  | 'signatures'
  | 'signed_copy_tries'
  | 'taken_records'
  | 'task_outcomes'
  | 'to_conclude'
  | 'unprinted_bills'
  | 'unsaved_entries'
  | 'unfinished_load';

interface Place {
  context: KeyValueContext;
  key?: string;
  /** The id of the user's document type; without one, the entry belongs to none. */
  userDocId?: number;
  /** False keeps it when the user deletes all drafts of a list. */
  isDeletable?: boolean;
}

/** Stores a text, and takes the place of an earlier one. Once this is done, the text is on the disk. An entry in the bin stays there. */
export const putText = (db: Db, place: Place, text: string) => putBytes(db, place, encoded(text));

const encoder = new TextEncoder();

/** The bytes of a text. Chrome's `encode` takes five times as long as `encodeInto`, and a draft may have a megabyte. */
export function encoded(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length * 3);
  return bytes.slice(0, encoder.encodeInto(text, bytes).written);
}

export function putBytes(db: Db, { context, key = '', userDocId, isDeletable = true }: Place, value: Uint8Array): Promise<void> {
  const now = secondsNow();
  const entry = { key, context, userDocId: userDocId ?? null, value, isDeletable, updatedAt: changedNow() };
  return upsert(db, 'keyValueStorage', entry, { id: crypto.randomUUID(), createdAt: now, updatedAt: now });
}

/**
 * Changes the text of an entry that is there, neither in the bin nor a finished document that waits for the server or becomes an e-invoice; else
 * nothing happens.
 */
export const rewriteBytes = async (db: Db, { context, key, userDocId, isDeletable = true }: Place, value: Uint8Array): Promise<void> => {
  await db
    .updateTable('keyValueStorage')
    .set({ value, isDeletable: isDeletable ? 1 : 0, updatedAt: changedNow() })
    .where(matching({ context, key, userDocId, inBin: false }))
    .where(sql<boolean>`instr(value, '"isUnsavedButFinalized":true') = 0`)
    .where(sql<boolean>`instr(value, '"expectedEInvoiceRoute":"F2"') = 0`)
    .execute();
};

/** When the device's clock was set back, the copy in the cloud must not seem newer than what the user has just entered. */
const changedNow = () => sql<Seconds>`max(${secondsNow()}, coalesce(updated_at, 0))`;

/** Repairs an entry, wherever it lies. One that may not be deleted stays so, whatever its new text says. */
export async function replaceText(db: Db, { isDeletable, ...entry }: OneEntry & { isDeletable: boolean }, text: string): Promise<void> {
  await db
    .updateTable('keyValueStorage')
    .set({ value: encoded(text), isDeletable: isDeletable ? 1 : 0, updatedAt: changedNow() })
    .where(matching(entry))
    .execute();
}

/** Which entries are meant. What isn't given doesn't matter: without `userDocId`, those of all document types. */
export interface Entries {
  context: KeyValueContext;
  key?: string;
  userDocId?: number;
  /** Without it, both those in the bin and the others. */
  inBin?: boolean;
}

const matching =
  ({ context, key, userDocId, inBin }: Entries) =>
  (eb: ExpressionBuilder<Schema, 'keyValueStorage'>) =>
    eb.and([
      eb('context', '=', context),
      ...(key === undefined ? [] : [eb('key', '=', key)]),
      ...(userDocId === undefined ? [] : [eb('userDocId', '=', userDocId)]),
      ...(inBin === undefined ? [] : [eb('deletedAt', inBin ? 'is not' : 'is', null)]),
    ]);

/**
 * The entries of a list, without their texts: `useLive((db) => listEntries(db, { context: 'orders', inBin: false }))`. It costs next to nothing,
 * however large the texts are. Each row reads its own text, and does it again when its `revision` is another one.
 */
export const listEntries = (db: Db, entries: Entries) =>
  db
    .selectFrom('keyValueStorage')
    .select(['id', 'key', 'userDocId', 'isDeletable', 'createdAt', 'updatedAt', 'deletedAt', revision.as('revision')])
    .where(matching(entries))
    .orderBy(oldestFirst);

/** An entry may change more than once within a second, so for the last ones the number of all changes stands in it too. */
const revision = sql<string>`updated_at || case when updated_at >= unixepoch() - 1 then '/' || total_changes() else '' end`;

const oldestFirst = sql`rowid`;

/** Entries with their whole texts. */
export const selectEntries = (db: Db, entries: Entries) =>
  db
    .selectFrom('keyValueStorage')
    .select(['id', 'key', 'userDocId', 'isDeletable', 'createdAt', 'updatedAt', 'deletedAt', sql<string>`cast(value as text)`.as('text')])
    .where(matching(entries))
    .orderBy(oldestFirst);

export const countEntries = (db: Db, entries: Entries) =>
  db
    .selectFrom('keyValueStorage')
    .select((eb) => eb.fn.countAll<number>().as('count'))
    .where(matching(entries));

export async function getText(db: Db, entries: Entries): Promise<string | undefined> {
  const entry = await selectEntries(db, entries).limit(1).executeTakeFirst();
  return entry?.text;
}

export async function getBytes(db: Db, entries: Entries): Promise<Uint8Array | undefined> {
  const entry = await db.selectFrom('keyValueStorage').select('value').where(matching(entries)).limit(1).executeTakeFirst();
  return entry?.value;
}

type OneEntry = Entries & { key: string };

/** Moves an entry into the bin, from which the user can bring it back. */
export const moveToBin = (db: Db, entry: OneEntry) => mark(db, { ...entry, inBin: false }, secondsNow());

export const restoreFromBin = (db: Db, entries: Entries) => mark(db, { ...entries, inBin: true }, null);

async function mark(db: Db, entries: Entries, deletedAt: Seconds | null) {
  await db.updateTable('keyValueStorage').set({ deletedAt, updatedAt: changedNow() }).where(matching(entries)).execute();
}

export const deleteForGood = (db: Db, entry: OneEntry) => inTransaction(db, (transaction) => removeEntries(transaction, matching(entry)));

/** Deletes entries for good. The next backup deletes their copies in the cloud too. */
export async function removeEntries(transaction: Transaction<Schema>, which: ReturnType<typeof matching>) {
  const copied = transaction
    .selectFrom('keyValueStorage')
    .select((eb) => eb.ref('id').$notNull().as('id'))
    .where(which)
    .where('context', 'in', documentContexts)
    .where('id', 'is not', null);
  await transaction
    .insertInto('deletedKeyValueIds')
    .columns(['id'])
    .expression(copied)
    .onConflict((conflict) => conflict.doNothing())
    .execute();
  await transaction.deleteFrom('keyValueStorage').where(which).execute();
}

const inTransaction = <T>(db: Db, work: (transaction: Transaction<Schema>) => Promise<T>) =>
  db.isTransaction ? work(db as Transaction<Schema>) : db.transaction().execute(work);
