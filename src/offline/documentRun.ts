import { dprint } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { failureText, isUserHandlable, NoAnswer } from '../server/failure.ts';
import { patience, shortPatience } from '../server/silence.ts';
import { SubmissionIdentityMismatch } from '../session/submissionIdentity.ts';
import { deleteForGood } from '../storage/keyValues.ts';
import { isDate, readDateTime } from '../text/dates.ts';
import { asAcKey } from '../text/documentKey.ts';
import { byKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { rememberKey } from './documentNumbers.ts';
import { type Lists, queuedKinds } from './queuedKinds.ts';
import {
  changeQueued,
  type Queued,
  type QueuedDraft,
  type QueuePlace,
  queuedDocuments,
  readQueuedDraft,
  withOrigin,
  writeQueuedDraft,
} from './queuedRows.ts';
import { oneAtATime, type Sender } from './runs.ts';
import { renameSigned } from './signedDocuments.ts';

/** What became of a document that was concluded. */
export type SendingOutcome = { state: 'saved'; acKey: string } | { state: 'refused'; message: string } | { state: 'issued' };

/** What a run remembers. */
interface Memory {
  tried: Set<string>;
  lists: Lists;
  /** Documents whose customers have a bill with another number than the server's. */
  renamed: string[];
}

export const sendDocuments = oneAtATime(
  'documents',
  (): Memory => ({ tried: new Set(), lists: new Map(), renamed: [] }),
  async (sender, memory) => {
    for (const place of await inOrder(sender.db)) {
      const tell = awaited.get(place.key);
      if (memory.tried.has(place.key) && !tell) continue;
      if (!sender.isCurrent()) break;
      memory.tried.add(place.key);
      awaited.delete(place.key);
      const end = await takeTurn(place, sender, memory, { isNew: !!tell });
      tell?.(end);
    }
    const renamed = memory.renamed.splice(0);
    if (renamed.length) void showInfo(byKey('documents_got_other_numbers', renamed.join('\n')));
  },
);

/** Those who wait for a document that was concluded just now, by its key on the device. The server can't have it yet, so nobody asks. */
const awaited = new Map<string, (end: SendingOutcome | undefined) => void>();

/**
 * The queue takes in a document that was concluded just now, and runs until it has had its turn. Answers nothing when it goes on waiting. A run
 * that is under way may meet it at once, so whoever waits for it comes first.
 */
export async function turnOf(place: QueuePlace, enter: () => Promise<void>): Promise<SendingOutcome | undefined> {
  const end = new Promise<SendingOutcome | undefined>((resolve) => awaited.set(place.key, resolve));
  try {
    await enter();
    const isOver = sendDocuments().catch(reportError);
    return await Promise.race([end, isOver.then(() => undefined)]);
  } finally {
    awaited.delete(place.key);
  }
}

/** Berth invoices first; of each kind the one that was printed first. */
async function inOrder(db: Sender['db']): Promise<QueuePlace[]> {
  const isMove = ({ context }: Queued) => Number(context === 'generic_documents');
  const printedAt = ({ printTime }: Queued) => (isDate(printTime) ? readDateTime(printTime).getTime() : 0);
  const queued = await queuedDocuments(db);
  return queued.toSorted((one, other) => isMove(one) - isMove(other) || printedAt(one) - printedAt(other));
}

/** Whatever goes wrong with one document, the others have their turn. */
async function takeTurn(
  place: QueuePlace,
  sender: Sender,
  memory: Memory,
  { isNew }: { isNew: boolean },
): Promise<SendingOutcome | undefined> {
  let sentAt = Number.POSITIVE_INFINITY;
  try {
    const stored = await readQueuedDraft(sender.db, place);
    if (!stored?.isUnsavedButFinalized) return;
    const draft = withOrigin(place, stored, sender.identity);
    const kind = queuedKinds[place.context];
    const arrived = isNew ? undefined : await kind.findArrived(draft, memory.lists);
    if (!sender.isCurrent() || (!isNew && !arrived && mayBeUnderWay(place, stored))) return;
    sentAt = Date.now();
    const acKey = arrived ?? (await kind.send(draft, isNew ? patience : patienceWith(place)));
    if (!acKey) throw new Error(byKey('server_gave_no_key'));
    // The server has it, whatever happens here: the next run finds it there.
    await settle(place, acKey, sender, memory).catch(reportError);
    return { state: 'saved', acKey };
  } catch (error) {
    dprint('Document not sent:', place.key, error);
    if (error instanceof NoAnswer && Date.now() - sentAt > shortestWay)
      brokenOff.set(place.key, { at: Date.now(), times: timesBroken(place) + 1 });
    if (sender.isCurrent() && !(error instanceof SubmissionIdentityMismatch)) return noteFailure(place, error, sender);
  }
}

/** In milliseconds. Sooner than that, it was the connection that was missing: the server has heard nothing. */
const shortestWay = 1000;
const longestWay = 120_000;

/** When the connection was lost while the server had a document in hand, and how often, by the document's key on the device. */
const brokenOff = new Map<string, { at: number; times: number }>();
const timesBroken = ({ key }: QueuePlace) => brokenOff.get(key)?.times ?? 0;

/** A silent server mustn't hold up the documents behind this one, but a long document that never got ready in time needs more of it. */
const patienceWith = (place: QueuePlace) => Math.min(shortPatience * 2 ** timesBroken(place), patience);

/**
 * Nothing is known of how its sending ended, as when the connection was lost or the app was killed meanwhile: the server may still be busy with
 * it, and would book it twice. A bill that the customer has is in no hurry.
 */
function mayBeUnderWay({ key }: QueuePlace, { syncError, triedSubmittingGeneric, triedSubmitting }: QueuedDraft): boolean {
  const { printTime } = triedSubmittingGeneric ?? triedSubmitting ?? {};
  const printedAt = !syncError && isDate(printTime) ? readDateTime(printTime).getTime() : 0;
  return Date.now() - Math.max(printedAt, brokenOff.get(key)?.at ?? 0) < longestWay;
}

const settle = (place: QueuePlace, acKey: string, { db, company }: Sender, { renamed }: Memory) =>
  changeQueued(db, place, async (draft, transaction) => {
    const { docId, docType, isIssued, serverModelTHeMoveMimic, serverModelMimic } = draft;
    const printedKey = (serverModelTHeMoveMimic ?? serverModelMimic)?.singleTHeMove?.acKey;
    if (docId !== undefined && docType) await rememberKey(transaction, { id: docId, type: docType }, acKey);
    if (printedKey && printedKey !== acKey) {
      await renameSigned(transaction, printedKey, acKey);
      if (isIssued !== false) renamed.push(`${asAcKey(printedKey, company)} → ${asAcKey(acKey, company)}`);
    }
    await deleteForGood(transaction, place);
  });

/** The document waits on, with the reason. Only one that the server refuses while nobody has a bill of it becomes a draft again. */
const noteFailure = (place: QueuePlace, error: unknown, sender: Sender) =>
  changeQueued(sender.db, place, async (draft, transaction): Promise<SendingOutcome | undefined> => {
    const message = failureText(error);
    const isRefused = draft.isIssued === false && isUserHandlable(error);
    const state = isRefused ? { isUnsavedButFinalized: undefined, isIssued: undefined } : {};
    // Unchanged, it needs no new copy in the cloud.
    if (isRefused || draft.syncError !== message)
      await writeQueuedDraft(transaction, place, { ...withOrigin(place, draft, sender.identity), ...state, syncError: message });
    return isRefused ? { state: 'refused', message } : undefined;
  });
