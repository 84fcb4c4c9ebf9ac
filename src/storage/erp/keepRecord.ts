import type { InsertObject } from 'kysely';
import { dprint } from '../../reports/log.ts';
import { fieldsIn, storedValue } from '../engine/rowWriter.ts';
import { localData } from '../localData.ts';
import { type Schema, tables } from '../schema.ts';
import { upsert } from '../upsert.ts';
import type { ServerRow } from './answerRows.ts';
import { type CodebookKind, codebooks, selectAnyArticle } from './codebookRefresh.ts';

/**
 * Writes a record that the user has just added or changed into its codebook, if the device has them, so that it is found there before the next
 * download. The time of its change stays out: a download asks for what changed after the newest time here, and would miss what others changed before.
 */
export async function keepRecord(codebook: CodebookKind, record: object): Promise<void> {
  const name = codebooks[codebook];
  const { adTimeChg: _left, ...known } = record as ServerRow;
  const row = fieldsIn(tables[name], known).map(({ column, field, isTime }) => [column, storedValue(known[field], isTime)]);
  try {
    const { db } = localData();
    if (await selectAnyArticle(db).executeTakeFirst()) await upsert(db, name, Object.fromEntries(row) as InsertObject<Schema, typeof name>);
  } catch (error) {
    dprint('A record comes with the next download', error);
  }
}
