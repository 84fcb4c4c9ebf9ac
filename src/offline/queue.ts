import type { BerthDraft } from '../documents/drafts/berthDraft.ts';
import type { DraftBase } from '../documents/drafts/draft.ts';
import { inTime } from '../server/inTime.ts';
import { SubmissionIdentityMismatch } from '../session/submissionIdentity.ts';
import { type SendingOutcome, sendDocuments, turnOf } from './documentRun.ts';
import { changeQueued, type QueuePlace, readQueuedDraft, withOrigin, writeQueuedDraft } from './queuedRows.ts';
import { currentSender, type Sender } from './runs.ts';
import { sendSignedDocuments } from './signedDocuments.ts';

// Finished documents that the server doesn't have yet: fiscal goods moves, berth invoices and signed PDFs. They wait on the device and go
// out by themselves (src/app/background.ts).
//
// A fiscal goods move is concluded through this queue once it is paid and has its number, print time and protective code:
//
//   const end = await submit(place, finished); // it can't get lost any more; the queue runs until it has had its turn, 12 seconds at most
//     'saved'                                  // the server has it as `end.acKey`: fetch it, print, close
//     'refused'                                // it is a draft again: say why (`end.message`)
//     'issued'                                 // the bill counts without the server: print what `finished` holds, close
//
// What is only to be sent later enters the queue by `enqueue`. Before a document is opened, or sent in another way, what waits goes first:
// await sendWaiting({ patience: 3000 }).

/** What the queue stores with a draft. A move that was numbered here also has its `documentCounter`. */
export type FinishedDocument = Pick<DraftBase, 'documentCounter'> & { docId: number; docType: string } & (
    | Required<Pick<DraftBase, 'triedSubmittingGeneric' | 'serverModelTHeMoveMimic'>>
    | Required<Pick<BerthDraft, 'triedSubmitting' | 'serverModelMimic'>>
  );

/**
 * In milliseconds: so long a customer waits for the server before he gets his bill without it. With what the server then says for printing it
 * makes 15 seconds.
 */
const longestWait = 12_000;
/** While the server is still silent about the bill before, the next customer hardly waits at all. */
const waitBehindAnother = 1000;

/** Bills that were sent and have no answer yet. */
const underWay = new Set<string>();

/** Puts a finished document into the queue. One write holds all that is needed to print it and to send it. */
export async function enqueue(place: QueuePlace, finished: FinishedDocument): Promise<void> {
  const sender = currentSender();
  if (!sender) throw new SubmissionIdentityMismatch();
  await sender.db.transaction().execute(async (transaction) => {
    const draft = await readQueuedDraft(transaction, place);
    const queued = { ...draft, ...finished, syncError: undefined, isUnsavedButFinalized: true, isIssued: false };
    await writeQueuedDraft(transaction, place, withOrigin(place, queued, sender.identity));
  });
}

/** Puts a document into the queue and sends it, after those before it. */
export async function submit(place: QueuePlace, finished: FinishedDocument): Promise<SendingOutcome> {
  const { db } = currentSender() ?? {};
  if (!db) throw new SubmissionIdentityMismatch();
  const wait = underWay.size ? waitBehindAnother : longestWait;
  underWay.add(place.key);
  const turn = turnOf(place, () => enqueue(place, finished)).finally(() => underWay.delete(place.key));
  const end = await inTime(turn, wait);
  // While it is marked as issued, the server may still have the last word.
  return end ?? (await issue(db, place)) ?? (await turn) ?? { state: 'issued' };
}

/** From here on the bill counts, whatever the server says of it. */
const issue = (db: Sender['db'], place: QueuePlace) =>
  changeQueued(db, place, async (draft, transaction): Promise<SendingOutcome> => {
    await writeQueuedDraft(transaction, place, { ...draft, isIssued: undefined });
    return { state: 'issued' };
  });

/** Sends all that waits. Answers when that is done or `patience` has ended, in milliseconds; then it goes on by itself. */
export async function sendWaiting({ patience }: { patience?: number } = {}): Promise<void> {
  const sent = sendDocuments().then(sendSignedDocuments);
  await (patience === undefined ? sent : inTime(sent, patience));
}
