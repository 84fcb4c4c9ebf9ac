import { dprint } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { isSilence, readReason } from '../server/failure.ts';
import { byItself, handledQuery } from '../server/handled.ts';
import { patience, shortPatience } from '../server/silence.ts';
import { SubmissionIdentityMismatch } from '../session/submissionIdentity.ts';
import { deleteForGood } from '../storage/drafts/keyValues.ts';
import { knownOf, noteNotTaken, noteSent } from '../storage/drafts/neverLeft.ts';
import { isDeviceFull } from '../storage/trouble.ts';
import { isDate, readDateTime } from '../text/dates.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { groupBy } from '../text/records/groupBy.ts';
import { isSameText } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { FiscalNumberQuery } from './documentNumbers.generated.ts';
import { findOvertaken, rememberKey, shareWaiting } from './documentNumbers.ts';
import type { AskedLists } from './lostAnswers/arrivedDocuments.ts';
import { noteTaken } from './lostAnswers/takenRecords.ts';
import { afterFailure, findServer, latestEnd, type News, type Reach, reachOf, triedAtAfter } from './lostAnswers/tries.ts';
import { numbersHere } from './numbersOnDevice.ts';
import { queuedKinds } from './queuedKinds.ts';
import { changeQueued, printableOf, type Queued, type QueuePlace, queuedDocuments, readQueuedDraft, withOrigin } from './queuedRows.ts';
import { oneAtATime, type Sender } from './runs.ts';
import { assignSigned } from './signedDocuments.ts';
import { forgetUnprinted, noteServerKey } from './unprintedBills.ts';

/**
 * The end of a conclusion. A document is issued without the server `because` of the answer, if there was one. `left`: it counts, and its user was
 * signed out before the customer had it.
 */
export type SendingOutcome =
  { state: 'saved'; acKey: string } | { state: 'refused'; message: string } | { state: 'issued'; because?: string } | { state: 'left' };

/** A bill that the server has under another key than the printed one. */
interface Renumbered {
  printedKey: string;
  /** The number that its customer reads. */
  number: string | undefined;
  acKey: string;
}

/** A run's memory. */
interface Memory {
  tried: Set<string>;
  /** Types of berth invoices of which the server still lacks one. */
  heldBack: Set<string>;
  lists: AskedLists;
  /** News for the user, each with the document that it is about. */
  news: { text: News | 'bills_share_numbers' | 'bills_have_other_keys'; line: string }[];
  renumbered: Renumbered[];
}

export const sendDocuments = oneAtATime(
  'documents',
  (): Memory => ({ tried: new Set(), heldBack: new Set(), lists: new Map(), news: [], renumbered: [] }),
  async (sender, memory) => {
    for (const place of await inOrder(sender.db)) {
      const tell = awaited.get(place.key);
      if (memory.tried.has(place.key) && !tell) continue;
      if (!sender.isCurrent()) break;
      memory.tried.add(place.key);
      awaited.delete(place.key);
      // The server numbers berth invoices as they arrive: one that came before the missing one would get its number.
      const series = place.context === 'qoj_invoices' ? (place.docType ?? '') : undefined;
      if (series !== undefined && memory.heldBack.has(series)) continue;
      const end = await takeTurn(place, sender, memory, { isNew: !!tell });
      if (series !== undefined && end?.state !== 'saved') memory.heldBack.add(series);
      tell?.(end);
    }
    for (const bill of memory.renumbered.splice(0)) memory.news.push(await newsOf(bill, sender));
    const news = groupBy(memory.news.splice(0), ({ text }) => text);
    const told = [...news].map(([text, lines]) => byKey(text, lines.map(({ line }) => line).join('\n')));
    if (told.length) void showInfo(told.join('\n\n'));
  },
);

/**
 * Finds out whether another customer has the number of a bill too, as happens with two tills that share a cash register number. On one till it only means
 * that the server has numbered the bills of two cashiers as they arrived.
 */
async function newsOf({ printedKey, number, acKey }: Renumbered, { company }: Sender): Promise<Memory['news'][number]> {
  const other = await handledQuery(FiscalNumberQuery, { acKey: printedKey }, byItself).catch((error) =>
    dprint('Unknown who has it', error),
  );
  const isOfThisTill = (await numbersHere()).given.some(({ acKey }) => acKey === printedKey);
  const isShared = !!number && !isOfThisTill && isSameText(other?.singleVHeMoveFiscalisation?.acHrfiskalNumber, number);
  if (isShared) return { text: 'bills_share_numbers', line: number };
  return { text: 'bills_have_other_keys', line: `${number ?? asReadableKey(printedKey, company)}: ${asReadableKey(acKey, company)}` };
}

/** Callers who wait for a document that was concluded just now, by its key on the device. The server can't have it yet, so nobody asks. */
const awaited = new Map<string, (end: SendingOutcome | undefined) => void>();

/**
 * The queue takes in a document that was concluded just now, and runs until it has had its turn. Answers nothing when it goes on waiting. A run
 * that is under way may meet it at once, so the caller is noted first.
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

/**
 * Berth invoices first, as they are numbered: the clock may have been set back meanwhile. Then the moves, as they were printed. Moves whose number
 * somebody else has come last: they get another one, which would be that of the next move.
 */
async function inOrder(db: Sender['db']): Promise<Queued[]> {
  const queued = await queuedDocuments(db);
  if (queued.length < 2) return queued;
  const overtaken = await findOvertaken(queued);
  const isMove = ({ context }: Queued) => Number(context === 'generic_documents');
  const isLate = (each: Queued) => Number(isMove(each) && overtaken.has(each));
  const numberOf = (each: Queued) => (isMove(each) ? '' : (each.printedKey ?? ''));
  const printedAt = ({ printTime }: Queued) => (isDate(printTime) ? readDateTime(printTime).getTime() : 0);
  return queued.toSorted(
    (one, other) =>
      isMove(one) - isMove(other) ||
      isLate(one) - isLate(other) ||
      numberOf(one).localeCompare(numberOf(other)) ||
      printedAt(one) - printedAt(other),
  );
}

/** Sends one document, unless the server has it. A failure is noted, and the others have their turn. `isNew`: somebody waits for it. */
async function takeTurn(
  place: QueuePlace,
  sender: Sender,
  memory: Memory,
  { isNew }: { isNew: boolean },
): Promise<SendingOutcome | undefined> {
  let isSent = false;
  try {
    const stored = await readQueuedDraft(sender.db, place);
    if (!stored?.isUnsavedButFinalized) return;
    const draft = withOrigin(place, stored, sender.identity);
    const kind = queuedKinds[place.context];
    const known = isNew ? 'here' : await knownOf(place.key);
    // A full device has noted only that it was sent: at the latest when the app ended.
    const triedAt = stored.triedAt ?? (known === 'sent' ? new Date(performance.timeOrigin).toISOString() : undefined);
    const isUnknownThere = known === 'here' && !triedAt;
    const changed = stored.updateExisting ? stored.fromDocAcKey : undefined;
    const tried = { id: place.key, sent: draft, triedAt, changed };
    const outcome = isUnknownThere ? undefined : await kind.whatCameOf(tried, memory.lists);
    if (outcome?.state === 'underWay') return;
    const arrived = outcome?.state === 'there' ? outcome.name : undefined;
    inHandSince = performance.now();
    if (!arrived) {
      await findServer();
      await noteTry(place, sender);
    }
    if (!sender.isCurrent()) return;
    isSent = true;
    const acKey = arrived ?? (await kind.send(draft, isNew ? patience : patienceWith(place)));
    if (!acKey) throw new Error(byKey('server_gave_no_key'));
    // The server has it, whatever happens here: the next run finds it there.
    await settle(place, acKey, sender, memory).catch(reportError);
    return { state: 'saved', acKey };
  } catch (error) {
    dprint('Document not sent:', place.key, error);
    const reach = isSent ? reachOf(error) : 'not sent';
    if (isSent && !triedAtAfter(error)) await noteNotTaken(place.key);
    if (reach === 'unclear') timesBroken.set(place.key, (timesBroken.get(place.key) ?? 0) + 1);
    if (sender.isCurrent() && !(error instanceof SubmissionIdentityMismatch))
      return await noteFailure({ place, failure: error, reach, isNew }, sender, memory).catch((trouble) => {
        dprint('Not noted:', trouble);
        return undefined;
      });
  } finally {
    inHandSince = undefined;
  }
}

/** Since when a document is on its way that has no answer yet, by the clock of `performance`, which nobody can set. */
let inHandSince: number | undefined;

/** In milliseconds: so long a customer waits behind another one's bill. */
export const waitBehindAnother = 1000;

export const isServerSilent = () => inHandSince !== undefined && performance.now() - inHandSince > waitBehindAnother;

/**
 * Notes that a document is about to leave. The next try has to know, perhaps after a restart: so when the user's data are too full for it, at least the
 * browser must have noted it.
 */
async function noteTry(place: QueuePlace, { db }: Sender) {
  const triedAt = latestEnd(patience);
  const refusal = await changeQueued(db, place, (draft, _, write) => write({ ...draft, triedAt })).catch((error) => {
    if (isDeviceFull(error)) return error;
    throw error;
  });
  const isNoted = await noteSent(place.key);
  if (refusal && !isNoted) throw refusal;
}

/** How often a document has got no answer since the app has started, by its key on the device. */
const timesBroken = new Map<string, number>();

/** A silent server mustn't hold up the documents behind this one, but a long document that never got ready in time needs more of it. */
const patienceWith = ({ key }: QueuePlace) => Math.min(shortPatience * 2 ** (timesBroken.get(key) ?? 0), patience);

const settle = (place: QueuePlace, acKey: string, { db, identity }: Sender, { renumbered }: Memory) =>
  changeQueued(db, place, async (draft, transaction) => {
    const { docId, docType } = draft;
    const { singleTHeMove: move, singleVHeMoveFiscalisation: fiscal } = printableOf(draft) ?? {};
    const printedKey = move?.acKey;
    // On a full device this makes room for all the rest.
    await deleteForGood(transaction, place);
    if (docId !== undefined && docType) await rememberKey(transaction, { id: docId, type: docType }, acKey);
    if (printedKey && printedKey !== acKey) {
      renumbered.push({ printedKey, number: fiscal?.acHrfiskalNumber ?? undefined, acKey });
    }
    await noteTaken(transaction, acKey, place.key);
    await assignSigned(transaction, place, acKey);
    await noteServerKey(transaction, place, acKey);
    await shareWaiting(transaction, identity.applicationUserId);
  });

interface Failed {
  place: QueuePlace;
  failure: unknown;
  reach: Reach;
  isNew: boolean;
}

const noteFailure = ({ place, failure, reach, isNew }: Failed, sender: Sender, { news }: Memory) =>
  changeQueued(sender.db, place, async (before, transaction, write): Promise<SendingOutcome | undefined> => {
    const { draft, told } = afterFailure(before, failure, reach);
    const { reason } = readReason(draft.syncError);
    const isRefused = !draft.isUnsavedButFinalized;
    const isAwaited = isNew && before.isIssued === false;
    const after = isAwaited ? { ...draft, isIssued: undefined } : draft;
    // Unchanged, it needs no new copy in the cloud.
    if (JSON.stringify(after) !== JSON.stringify(before)) await write(withOrigin(place, after, sender.identity));
    if (isRefused) {
      await forgetUnprinted(transaction, place);
      await shareWaiting(transaction, sender.identity.applicationUserId);
    }
    if (isAwaited)
      return isRefused ? { state: 'refused', message: reason } : { state: 'issued', because: isSilence(failure) ? undefined : reason };
    const number = printableOf(draft)?.singleVHeMoveFiscalisation?.acHrfiskalNumber;
    if (told) news.push({ text: told, line: `${number}: ${reason}` });
  });
