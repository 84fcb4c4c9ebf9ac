import { GetSignedDocumentQuery, SaveSignedDocumentWithPagesMutation } from '../documents/signedDocuments.generated.ts';
import { dprint } from '../reports/log.ts';
import { failureMessages, isRequestBodyTooLargeMessage } from '../server/failure.ts';
import type { Operation } from '../server/operation.ts';
import { patience, shortPatience } from '../server/silence.ts';
import { askForScreen } from '../server/useAnswer.ts';
import type { DocumentType } from '../session/user.ts';
import { deleteForGood, getText, putText } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import type { Db } from '../storage/queries.ts';
import { findServer, latestEnd, mayBeUnderWay, reachOf } from './lostAnswers/tries.ts';
import { type QueuePlace, readQueuedDraft } from './queuedRows.ts';
import { oneAtATime, type Sender } from './runs.ts';
import { unprintedBill } from './unprintedBills.ts';

interface SignedCopy {
  /** The server's, or the printed one. */
  acKey: string;
  fileContent: Uint8Array;
  fileName: string;
}

type Copy = ArrayLike<number> | null | undefined;

/**
 * Puts a signed PDF into the queue, from which it can't get lost. It takes the place of an older one of the same document. That may have waited in a
 * `place` when the customer began to read it: then the copy belongs to it, whatever key it gets.
 */
export async function keepSignedCopy({ place, ...copy }: SignedCopy & { place?: QueuePlace }, type: DocumentType): Promise<void> {
  await localData()
    .db.transaction()
    .execute(async (transaction) => {
      const owner = { acKey: copy.acKey, documentUid: null, ...(place && (await ownerIn(transaction, place))) };
      await transaction
        .deleteFrom('signedDocumentQueue')
        .where('acKey', '=', owner.acKey)
        .where('documentUid', 'is', owner.documentUid)
        .where('fileCategory', 'is', null)
        .execute();
      await transaction
        .insertInto('signedDocumentQueue')
        .values({ id: crypto.randomUUID(), ...asSent(copy, type), ...owner })
        .execute();
    });
  void sendSignedDocuments();
}

/** The document that waits in this place, or the key that the server has given it meanwhile. */
async function ownerIn(db: Db, place: QueuePlace): Promise<{ documentUid: string } | { acKey: string } | undefined> {
  if ((await readQueuedDraft(db, place))?.isUnsavedButFinalized) return { documentUid: place.key };
  const acKey = (await unprintedBill(db, place))?.acKey;
  return acKey ? { acKey } : undefined;
}

/** The copies of documents that the server has. */
const ofSaved = (db: Db) => db.selectFrom('signedDocumentQueue').where('documentUid', 'is', null);

const asSent = (copy: SignedCopy, type: DocumentType) => ({
  ...copy,
  documentId: type.id,
  sendByCompanyOutboundEmail: !!type.sendDocumentPDFToContactUsingCompanyOutboundEmail,
  skipSavingPDFPages: !!type.dontSaveIndividualPDFPages,
});

/** Sends a signed PDF that waits elsewhere. True: the server has it. */
export async function sendSignedCopy(copy: SignedCopy, type: DocumentType, ask: Ask): Promise<boolean> {
  const sent = asSent(copy, type);
  return (await hasArrived(sent, ask)) || save(sent, await pagesOf(sent), ask);
}

/** The newest PDF of a document: what was signed last, or the e-invoice. It may still be on this device only, whatever the server has. */
export async function newestCopy(acKey: string, onServer: Copy): Promise<Copy> {
  const { db } = localData();
  const signed = await ofSaved(db).select('fileContent').where('acKey', '=', acKey).executeTakeFirst();
  if (signed || onServer?.length) return signed?.fileContent ?? onServer;
  const invoice = db.selectFrom('einvoiceArtifactQueueEntries').select('fileContent').where('acKey', '=', acKey);
  return (await invoice.executeTakeFirst())?.fileContent;
}

/** Sends the signed PDFs whose documents the server has. */
export const sendSignedDocuments = oneAtATime(
  'signed documents',
  () => new Set<string | null>(),
  async (sender, tried) => {
    const { db } = sender;
    for (const { id, acKey } of await ofSaved(db).select(['id', 'acKey']).execute()) {
      if (tried.has(id)) continue;
      tried.add(id);
      const row = await db.selectFrom('signedDocumentQueue').selectAll().where('id', 'is', id).executeTakeFirst();
      if (!row) continue;
      try {
        // Of any copy of the document: the server could put an older one, which it still has in hand, over a newer one.
        const lastTry = { context: 'signed_copy_tries', key: acKey } as const;
        if (!(await hasArrived(row, askBriefly)) && !(await sendQueued(row, lastTry, sender))) continue;
        await db.deleteFrom('signedDocumentQueue').where('id', 'is', id).execute();
        await deleteForGood(db, lastTry);
      } catch (error) {
        dprint('Signed document not sent:', acKey, error);
      }
    }
  },
);

/**
 * Sends a copy that the server doesn't have. False: it may be busy with the copy since a try that got no answer, or nobody may send it any more.
 * `lastTry` is where the device remembers when that began.
 */
async function sendQueued(copy: Sent, lastTry: Parameters<typeof deleteForGood>[1], { db, isCurrent }: Sender): Promise<boolean> {
  if (mayBeUnderWay({ triedAt: await getText(db, lastTry) })) return false;
  const pages = await pagesOf(copy);
  if (!isCurrent()) return false;
  await findServer();
  await putText(db, lastTry, latestEnd(patience));
  try {
    if (await save(copy, pages, askForScreen)) return true;
    throw new Error('The server did not store it');
  } catch (failure) {
    if (isCurrent()) await (reachOf(failure) === 'unclear' ? putText(db, lastTry, latestEnd(0)) : deleteForGood(db, lastTry));
    throw failure;
  }
}

/**
 * An earlier try has got through, and only its answer was lost: the customer would get a second e-mail. A copy that was signed before the document
 * was changed is another one.
 */
async function hasArrived({ acKey, fileCategory, fileContent }: Sent, ask: Ask): Promise<boolean> {
  const { signedDocument } = await ask(GetSignedDocumentQuery, { ackey: acKey, fileCategory: fileCategory ?? undefined });
  return signedDocument?.length === fileContent.length && fileContent.every((byte, index) => byte === signedDocument[index]);
}

/** Pictures of the pages, which the archive shows without having to draw the PDF. */
async function pagesOf({ fileContent, skipSavingPDFPages }: Pick<Sent, 'fileContent' | 'skipSavingPDFPages'>): Promise<number[][]> {
  if (skipSavingPDFPages) return [];
  try {
    const { pageImages } = await import('../pdf/viewer/pageImages.ts');
    const images = await pageImages(new Blob([Uint8Array.from(fileContent)]));
    return await Promise.all(images.map(async (image) => [...new Uint8Array(await image.arrayBuffer())]));
  } catch (error) {
    dprint('No pictures of the pages:', error);
    return [];
  }
}

type Ask = <Result, Variables>(operation: Operation<Result, Variables>, variables: Variables) => Promise<Result>;

/** Asks with little patience: the copies behind this one wait for the answer. */
const askBriefly: Ask = (operation, variables) => askForScreen(operation, variables, { patience: shortPatience });

interface Sent extends SignedCopy {
  documentId: number;
  fileCategory?: string | null;
  sendByCompanyOutboundEmail: boolean | 0 | 1;
  skipSavingPDFPages: boolean | 0 | 1;
}

async function save(copy: Sent, pages: number[][], ask: Ask): Promise<boolean> {
  const { acKey, documentId, fileCategory, fileName, fileContent, sendByCompanyOutboundEmail } = copy;
  const file = { content: [...fileContent], pages, sendByCompanyOutboundEmail: !!sendByCompanyOutboundEmail };
  try {
    // The user isn't told that a file is too large: that is settled here.
    const answer = await ask(SaveSignedDocumentWithPagesMutation, {
      acKey,
      documentId,
      fileName,
      ...file,
      fileCategory: fileCategory ?? undefined,
    });
    return answer.saveSignedDocumentWithPages;
  } catch (failure) {
    if (!pages.length || !isTooLarge(failure)) throw failure;
    return save(copy, [], ask);
  }
}

const isTooLarge = (failure: unknown) =>
  [failure, (failure as Error).cause].some((each) => failureMessages(each).some(isRequestBodyTooLargeMessage));

/** Gives a document's signed PDF the key under which the server has the document. From now on it can be sent. */
export const assignSigned = (db: Db, { key }: QueuePlace, acKey: string) =>
  db.updateTable('signedDocumentQueue').set({ acKey, documentUid: null }).where('documentUid', '=', key).execute();
