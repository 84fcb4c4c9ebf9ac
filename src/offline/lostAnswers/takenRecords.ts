import { sql } from 'kysely';
import { putText } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import type { Db } from '../../storage/queries.ts';
import { inSeconds } from '../../storage/seconds.ts';

// The records that the server has made of what this user has sent. When the answer to something else gets lost, none of these has come of it.

const context = 'taken_records';

/** In milliseconds: so long a draft may wait until somebody goes on with it. */
const longestWait = 60 * 24 * 60 * 60_000;

/** Notes that a record has come of what has this id on the device. */
export async function noteTaken(db: Db, name: string, id: string): Promise<void> {
  const old = inSeconds(new Date(Date.now() - longestWait));
  await db.deleteFrom('keyValueStorage').where('context', '=', context).where('createdAt', '<', old).execute();
  await putText(db, { context, key: name }, id);
}

/** Those of these records that have come of something else. */
export async function takenByOthers(names: readonly string[], id: string): Promise<ReadonlySet<string>> {
  const taken = names.length
    ? await localData()
        .db.selectFrom('keyValueStorage')
        .select(['key', sql<string>`cast(value as text)`.as('by')])
        .where('context', '=', context)
        .where('key', 'in', names)
        .execute()
    : [];
  return new Set(taken.flatMap(({ key, by }) => (by === id ? [] : key)));
}
