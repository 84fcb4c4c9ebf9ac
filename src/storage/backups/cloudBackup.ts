import { type ExpressionBuilder, type NotNull, sql, type Transaction } from 'kysely';
import { dprint } from '../../reports/log.ts';
import { reportError } from '../../reports/reports.ts';
import { byItself, handledMutation, handledQuery, toldByCaller } from '../../server/handled.ts';
import { turns } from '../../server/turns.ts';
import type { KeyValueStorageChangeLogInput, VamoPhoneKeyValueStorageInput } from '../../server/types.generated.ts';
import { readDateTime, writeDateTime } from '../../text/dates.ts';
import { readJson } from '../../text/json.ts';
import { deleteForGood, documentContexts, getText, putText, removeEntries } from '../drafts/keyValues.ts';
import { noteCopied } from '../drafts/neverLeft.ts';
import { type LocalData, localData, useLocalData } from '../localData.ts';
import type { Db } from '../queries.ts';
import type { Schema } from '../schema.ts';
import { fromSeconds, inSeconds, type Seconds, secondsNow } from '../seconds.ts';
import {
  CloudBackedUpKeyValueStorageCountQuery,
  CloudBackedUpKeyValueStorageEntriesQuery,
  type KeyValueStorageEntryFragment,
  SubmitKeyValueStorageChangeLogMutation,
} from './cloudBackup.generated.ts';

interface Manner {
  /** No veil and no messages: the user is doing something else. */
  inBackground?: boolean;
}

/** One exchange with the cloud follows the other, so that an older version never wins: neither there, nor here over what was deleted since. */
const inTurn = turns();

/**
 * Copies drafts and waiting documents to the server, so that a lost device loses nobody's work: in the background what changed since the last
 * time, and all of them when the user asks for it, who may have emptied the cloud. Answers whether the server has everything now. It never
 * fails: what couldn't be sent goes with the next backup.
 */
export function backUpDocuments({ inBackground = true }: Manner = {}): Promise<boolean> {
  const { data } = useLocalData.getState();
  return inTurn(async () => !!data && uploadDocuments(data, { inBackground })).catch((error) => {
    dprint('Error uploading local documents:', error);
    return false;
  });
}

async function uploadDocuments(data: LocalData, { inBackground }: Manner): Promise<true> {
  dprint('uploading local documents');
  await data.finishWriting();
  const { db } = data;
  const startedAt = new Date();
  const taken = inBackground ? await takenSinceBackup(db) : {};
  const changed = await changedSince(db, inBackground ? await lastBackup(db) : never);
  const requests = inRequests(changed.filter(({ id, changedAt }) => changedAt >= (taken[id] ?? never)));
  const deleted = await deletedHere(db);
  if (deleted.length) requests[0] ??= [];
  if (!requests.length) {
    dprint('No documents to sync');
    return true;
  }
  await noteCopied();
  for (const [index, ids] of requests.entries()) {
    const readAt = secondsNow();
    const updated = await entriesToSend(db, ids);
    await submit(data, { added: [], updated, deleted: index ? [] : deleted }, { inBackground });
    if (!index) await db.deleteFrom('deletedKeyValueIds').where('id', 'in', deleted).execute();
    for (const id of ids) taken[id] = readAt;
    await putText(db, takenDocuments, JSON.stringify(taken));
  }
  // A change that came during the upload is later than its start, so the next backup sends it.
  await putText(db, backupTime, startedAt.toISOString());
  await deleteForGood(db, takenDocuments);
  dprint('Documents synced');
  return true;
}

async function submit(data: LocalData, dto: KeyValueStorageChangeLogInput, { inBackground }: Manner) {
  if (useLocalData.getState().data !== data) throw new Error('Somebody else is signed in');
  const how = inBackground ? byItself : toldByCaller;
  const { submitKeyValueStorageChangeLog } = await handledMutation(SubmitKeyValueStorageChangeLogMutation, { dto }, how);
  if (!submitKeyValueStorageChangeLog) throw new Error('The server refused the documents');
}

const backupTime = { context: 'last_key_value_sync_time', key: 'last_key_value_sync_time' } as const;

const never = inSeconds(new Date(0));

/** Later than any change. */
const latest = new Date(Date.UTC(2100, 0));

async function lastBackup(db: Db): Promise<Seconds> {
  try {
    // Earlier versions wrote local time, without a zone.
    const time = readDateTime((await getText(db, { ...backupTime, inBin: false })) ?? '');
    // The device's clock was wrong then, and nothing would seem to have changed since.
    return time > new Date() ? never : inSeconds(time);
  } catch {
    return never;
  }
}

const takenDocuments = { context: 'last_key_value_sync_time', key: 'taken' } as const;

/**
 * The documents that the server has taken since the last complete backup, by id, with the time at which each was read. As long as the server
 * refuses one document, no backup is complete, and without this all others would be sent again each time.
 */
const takenSinceBackup = async (db: Db): Promise<Record<string, Seconds>> => readJson(await getText(db, takenDocuments)) ?? {};

/** The largest come last: one that the server refuses keeps no other from getting there. */
const changedSince = (db: Db, time: Seconds) =>
  db
    .selectFrom('keyValueStorage')
    .select(['id', sql<number>`length(value)`.as('size'), changedAt.as('changedAt')])
    .where('context', 'in', documentContexts)
    .where('id', 'is not', null)
    .where(changedAt, '>=', time)
    .orderBy('size')
    .$narrowType<{ id: NotNull }>()
    .execute();

const changedAt = sql<Seconds>`max(coalesce(created_at, 0), coalesce(updated_at, 0), coalesce(deleted_at, 0))`;

/** In bytes. Some servers refuse requests of more than a megabyte, and on its way each byte takes up to four. */
const sizeOfRequest = 250_000;

function inRequests(entries: { id: string; size: number }[]) {
  const requests: string[][] = [];
  let size = Number.POSITIVE_INFINITY;
  for (const entry of entries) {
    size += entry.size;
    if (size > sizeOfRequest) {
      requests.push([]);
      size = entry.size;
    }
    requests.at(-1)?.push(entry.id);
  }
  return requests;
}

async function entriesToSend(db: Db, ids: string[]): Promise<VamoPhoneKeyValueStorageInput[]> {
  const entries = await db.selectFrom('keyValueStorage').selectAll().where('id', 'in', ids).execute();
  return entries.map(({ value, isDeletable, createdAt, updatedAt, deletedAt, ...entry }) =>
    withoutEmpty({
      ...entry,
      value: Array.from(value),
      isDeletable: isDeletable === null ? null : isDeletable === 1,
      createdAt: written(createdAt),
      updatedAt: written(updatedAt),
      deletedAt: written(deletedAt),
    }),
  );
}

const withoutEmpty = (entry: object) => Object.fromEntries(Object.entries(entry).filter(([, value]) => value !== null));

const written = (time: Seconds | null) => (time === null ? null : writeDateTime(fromSeconds(time)));

/** The documents that were concluded or deleted for good on this device, and that the server still has. */
const deletedHere = async (db: Db): Promise<string[]> =>
  (await db.selectFrom('deletedKeyValueIds').select('id').execute()).map(({ id }) => id);

/** How many documents the server has that this device lacks, or has in an older version. What was deleted here counts as newer. */
export async function countDocumentsInCloudOnly({ inBackground = true }: Manner = {}): Promise<number> {
  const { db } = localData();
  const here = await db
    .selectFrom('keyValueStorage')
    .select(['id', sql<Seconds>`coalesce(updated_at, created_at, 0)`.as('changedAt')])
    .where('context', 'in', documentContexts)
    .where('id', 'is not', null)
    .$narrowType<{ id: NotNull }>()
    .execute();
  const kept = here.map(({ id, changedAt }) => ({ key: id, value: writeDateTime(fromSeconds(changedAt)) }));
  const localIds = [...kept, ...(await deletedHere(db)).map((key) => ({ key, value: writeDateTime(latest) }))];
  const how = inBackground ? byItself : {};
  const { cloudBackedUpKeyValueStorageCount } = await handledQuery(CloudBackedUpKeyValueStorageCountQuery, { localIds }, how);
  return cloudBackedUpKeyValueStorageCount;
}

/** Brings the documents from the server that are missing here or older, and answers how many those were. What was deleted here stays so. */
export function restoreDocuments(): Promise<number> {
  const { db } = localData();
  return inTurn(async () => {
    const answer = await handledQuery(CloudBackedUpKeyValueStorageEntriesQuery, {}, { allowRetry: true });
    const entries = (answer.cloudBackedUpKeyValueStorageEntries ?? []).flatMap((entry) => asKeptHere(entry) ?? []);
    return db.transaction().execute(async (transaction) => {
      const deleted = await deletedHere(transaction);
      let restored = 0;
      for (const entry of entries) if (!deleted.includes(entry.id) && (await restore(transaction, entry))) restored++;
      return restored;
    });
  });
}

function asKeptHere(entry: KeyValueStorageEntryFragment | null) {
  if (!entry?.id || entry.key === null || !entry.value) return void reportError(new Error('An entry in the cloud is incomplete'));
  const { id, key, context, userDocId, version, value, isDeletable, createdAt, updatedAt, deletedAt } = entry;
  return {
    id,
    key,
    context,
    userDocId,
    version,
    isDeletable,
    value: Uint8Array.from(value),
    createdAt: createdAt === null ? null : inSeconds(createdAt),
    updatedAt: updatedAt === null ? null : inSeconds(updatedAt),
    deletedAt: deletedAt === null ? null : inSeconds(deletedAt),
  };
}

/**
 * Puts a document from the cloud into the file, unless a newer version is here. The same document may have got another id on another device. A
 * finished document that waits for the server stays in any case.
 */
async function restore(transaction: Transaction<Schema>, entry: NonNullable<ReturnType<typeof asKeptHere>>): Promise<boolean> {
  const isTheSame = (eb: ExpressionBuilder<Schema, 'keyValueStorage'>) =>
    eb.or([
      eb('id', '=', entry.id),
      eb.and([eb('key', '=', entry.key), eb('context', 'is', entry.context), eb('userDocId', 'is', entry.userDocId)]),
    ]);
  const versionsHere = await transaction.selectFrom('keyValueStorage').select(['updatedAt', 'isDeletable']).where(isTheSame).execute();
  const isNewer = versionsHere.every(
    ({ updatedAt, isDeletable }) => isDeletable !== 0 && updatedAt !== null && updatedAt < (entry.updatedAt ?? 0),
  );
  if (!isNewer) return false;
  await removeEntries(transaction, isTheSame);
  await transaction.insertInto('keyValueStorage').values(entry).execute();
  await transaction.deleteFrom('deletedKeyValueIds').where('id', '=', entry.id).execute();
  return true;
}
