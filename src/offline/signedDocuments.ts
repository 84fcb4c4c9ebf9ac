import { SaveSignedDocumentWithPagesMutation } from '../documents/signedDocuments.generated.ts';
import { dprint } from '../reports/log.ts';
import { handledMutation, unnoticed } from '../server/handled.ts';
import type { Db } from '../storage/queries.ts';
import { queuedDocuments } from './queuedRows.ts';
import { oneAtATime } from './runs.ts';

/** Sends the signed PDFs whose documents the server has. Those that want pictures of their pages wait until this app can make them. */
export const sendSignedDocuments = oneAtATime(
  'signed documents',
  () => new Set<string | null>(),
  async ({ db, isCurrent }, tried) => {
    const waiting = new Set((await queuedDocuments(db)).map(({ printedKey }) => printedKey));
    const signed = await db.selectFrom('signedDocumentQueue').select(['id', 'acKey']).where('skipSavingPDFPages', '=', 1).execute();
    for (const { id, acKey } of signed) {
      if (tried.has(id) || waiting.has(acKey)) continue;
      tried.add(id);
      const row = await db.selectFrom('signedDocumentQueue').selectAll().where('id', 'is', id).executeTakeFirst();
      if (!isCurrent()) return;
      if (!row) continue;
      try {
        const { fileContent, sendByCompanyOutboundEmail, skipSavingPDFPages: _, ...names } = row;
        const file = { content: [...fileContent], pages: [], sendByCompanyOutboundEmail: !!sendByCompanyOutboundEmail };
        await handledMutation(SaveSignedDocumentWithPagesMutation, { ...names, ...file }, unnoticed);
        await db.deleteFrom('signedDocumentQueue').where('id', 'is', id).execute();
      } catch (error) {
        dprint('Signed document not sent:', acKey, error);
      }
    }
  },
);

/** The server gave a document another key than the printed one: its PDF follows it. */
export const renameSigned = (db: Db, printedKey: string, acKey: string) =>
  db.updateTable('signedDocumentQueue').set({ acKey }).where('acKey', '=', printedKey).execute();
