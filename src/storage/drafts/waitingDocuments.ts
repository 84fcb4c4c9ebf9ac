import { sql } from 'kysely';
import { byKey } from '../../text/texts.ts';
import type { Db } from '../queries.ts';
import { isWaiting } from '../tables/keyValues.ts';
import { documentContexts } from './keyValues.ts';

/** Counts the user's drafts and waiting documents on this device, but not those in the bin. */
export const countDocuments = (db: Db) =>
  db
    .selectFrom('keyValueStorage')
    .select((eb) => eb.fn.countAll<number>().as('count'))
    .where('context', 'in', documentContexts)
    .where('deletedAt', 'is', null);

/**
 * Finished documents that the server doesn't have yet, of one document type or of all. A draft that can't be read counts too, since it may be
 * one of them.
 */
export const countUnsavedDocuments = (db: Db, userDocId?: number) => {
  const unsaved = countDocuments(db).where(sql.raw(isWaiting), 'is not', 0);
  return userDocId === undefined ? unsaved : unsaved.where('userDocId', '=', userDocId);
};

/** The kinds of documents that are sent by themselves. */
export const queuedContexts = ['generic_documents', 'qoj_invoices'] as const;

/** Counts the finished documents that a refresh sends. */
export const countWaitingDocuments = (db: Db) =>
  countDocuments(db).where('context', 'in', queuedContexts).where(sql.raw(isWaiting), '=', 1);

/** Signed PDFs that the server doesn't have yet. */
export const countSignedDocuments = (db: Db) => db.selectFrom('signedDocumentQueue').select((eb) => eb.fn.countAll<number>().as('count'));

/** Until the server has them, finished documents, their signed PDFs and e-invoices exist only here: nothing may remove them. */
export async function refuseWhileDocumentsWait(db: Db) {
  const invoices = db
    .selectFrom('einvoiceArtifactQueueEntries')
    .select((eb) => eb.fn.countAll<number>().as('count'))
    .where('statusTerminal', '=', 0)
    // An invoice whose PDF has arrived has nothing here any more.
    .where((eb) => eb.or([eb('fileContent', 'is not', null), eb('artifactId', 'is', null)]));
  let waiting = 0;
  for (const query of [countUnsavedDocuments(db), countSignedDocuments(db), invoices])
    waiting += (await query.executeTakeFirstOrThrow()).count;
  if (waiting) throw new Error(byKey('finished_documents_wait', waiting));
}
