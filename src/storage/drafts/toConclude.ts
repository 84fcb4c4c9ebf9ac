import { type ExpressionBuilder, sql } from 'kysely';
import { reportError } from '../../reports/reports.ts';
import { localData } from '../localData.ts';
import type { Db } from '../queries.ts';
import type { Schema } from '../schema.ts';
import { inSeconds } from '../seconds.ts';
import { isWaiting } from '../tables/keyValues.ts';
import { type DocumentContext, documentContexts, putText } from './keyValues.ts';

// Documents that somebody wanted to conclude without a connection, and those to which no menu leads. They are no different from other drafts, so the
// user would forget them: the order reaches no warehouse. What was concluded or deleted since isn't there any more, and so needs no word here. Beside
// them stand the work orders on which something isn't saved.

const context = 'to_conclude';

export const noteToConclude = ({ key }: { key: string }): Promise<void> => note(localData().db, key).catch(reportError);

async function note(db: Db, key: string): Promise<void> {
  await putText(db, { context, key }, '');
  // A document that was only just begun has no draft yet.
  const yesterday = inSeconds(new Date(Date.now() - 24 * 60 * 60_000));
  await db
    .deleteFrom('keyValueStorage')
    .where('context', '=', context)
    .where('createdAt', '<', yesterday)
    .where(({ not, exists, selectFrom }) =>
      not(
        exists(
          selectFrom('keyValueStorage as draft')
            .select('draft.key')
            .where('draft.context', 'in', documentContexts)
            .whereRef('draft.key', '=', 'keyValueStorage.key'),
        ),
      ),
    )
    .execute();
}

type Draft = ExpressionBuilder<Schema & { draft: Schema['keyValueStorage'] }, 'draft'>;

const isNoted = ({ exists, selectFrom }: Draft) =>
  exists(
    selectFrom('keyValueStorage as noted').select('noted.key').where('noted.context', '=', context).whereRef('noted.key', '=', 'draft.key'),
  );

/** A draft that leads to the same work order is named already. */
const hasDraft = ({ exists, selectFrom }: Draft) =>
  exists(
    selectFrom('keyValueStorage as leading')
      .select('leading.key')
      .where('leading.context', '=', 'work_orders')
      .where('leading.deletedAt', 'is', null)
      .whereRef('leading.key', '=', 'draft.key'),
  );

/** The document types that the user has. Nobody can go on with a document of another one. */
type Types = readonly { id: number }[];

const toConclude = (db: Db, types: Types) =>
  db
    .selectFrom('keyValueStorage as draft')
    .where('draft.context', 'in', [...documentContexts, 'unsaved_entries'])
    .where('draft.deletedAt', 'is', null)
    .where(
      'draft.userDocId',
      'in',
      types.map(({ id }) => id),
    )
    .where(sql.raw(isWaiting), '=', 0)
    .where((eb) =>
      eb
        .case()
        .when('draft.context', '=', 'unsaved_entries')
        .then(eb.not(hasDraft(eb)))
        .else(isNoted(eb))
        .end(),
    );

export const countToConclude = (db: Db, types: Types) => toConclude(db, types).select((eb) => eb.fn.countAll<number>().as('count'));

export const selectToConclude = (db: Db, types: Types) =>
  toConclude(db, types)
    .select(['draft.context', 'draft.key', 'draft.userDocId'])
    .$narrowType<{ context: DocumentContext | 'unsaved_entries' }>();
