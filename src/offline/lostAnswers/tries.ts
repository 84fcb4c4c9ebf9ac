import { isSilence, isTurnedAway, isUserHandlable, lastingReason, NoAnswer, NotSent, StaleAnswer } from '../../server/failure.ts';
import { byItself, handledQuery } from '../../server/handled.ts';
import { HealthCheckQuery } from '../../server/healthCheck.generated.ts';
import { longPatience } from '../../server/silence.ts';
import { isServerAnswering } from '../../server/transport.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import { isDate, readDateTime } from '../../text/dates.ts';
import type { QueuedDraft } from '../queuedRows.ts';

// A finished document that waits for the server is tried again after `betweenTries`, and whenever `background` sends documents
// (src/app/background.ts). A try may leave it with the server for a while: then it is held back, for the server may book again what it gets again.

/** In milliseconds. The server may have been silent only for a while, and the user at the counter never leaves the app. */
export const betweenTries = 60_000;

/** In milliseconds, from the end of its request: so long the server may be busy with a document, or not list it yet. */
export const longestWay = 120_000;

interface Looking {
  /** When the server has told what it has. */
  now?: Date;
  longestWay?: number;
  /** When this app was started. */
  startedAt?: number;
}

/** The ends of requests that were noted since this app was started. */
const notedHere = new Set<string>();

function noted(end: Date): string {
  const text = end.toISOString();
  notedHere.add(text);
  return text;
}

/** What is noted as `triedAt` before something is sent: the latest moment at which its request can end, in case nobody is there to note it. */
export const latestEnd = (patience = longPatience): string => noted(new Date(Date.now() + patience));

/**
 * The server may have in hand what was sent, since nobody knows how the request ended: the connection was lost, the app was killed, or its user has
 * left. `triedAt` is its end. A request that was under way when the app ended has ended with it. A time that lies far ahead was noted before the
 * device's clock was set right. Answers until when, in milliseconds since 1970; nothing when the server certainly hasn't.
 */
export function underWayUntil({ triedAt }: Pick<QueuedDraft, 'triedAt'>, looking: Looking = {}): number | undefined {
  const { now = new Date(), longestWay: longest = longestWay, startedAt = performance.timeOrigin } = looking;
  if (!isDate(triedAt)) return;
  const end = readDateTime(triedAt).getTime();
  const isClockReset = end - Math.max(now.getTime(), startedAt) > longPatience;
  const until = (notedHere.has(triedAt) ? end : Math.min(end, startedAt)) + longest;
  return isClockReset || until <= now.getTime() ? undefined : Math.min(until, now.getTime() + longest);
}

export const mayBeUnderWay = (tried: Pick<QueuedDraft, 'triedAt'>, looking?: Looking): boolean =>
  underWayUntil(tried, looking) !== undefined;

/**
 * Comes right before a document is sent. After a request that broke, there may be no connection at all, and of a document that breaks too nobody could
 * tell whether it has arrived. So the server is asked for a sign of life first. Without one this fails, and the document has certainly stayed here.
 */
export async function findServer(): Promise<void> {
  if (isServerAnswering() && navigator.onLine !== false) return;
  await handledQuery(HealthCheckQuery, {}, byItself).catch((failure) => {
    if (isSilence(failure)) throw new NotSent((failure as Error).message, failure);
  });
}

/** Nobody waits any more for a request that is still under way. */
export class GoesOn extends NoAnswer {}

/** How far a try came that failed. Only the server's answer says for certain that it hasn't taken the document. */
export type Reach = 'not sent' | 'not arrived' | 'unclear' | 'answered';

export function reachOf(failure: unknown): Reach {
  if (failure instanceof NotSent) return 'not arrived';
  const isAnswered = isTurnedAway(failure) || !(failure instanceof NoAnswer || failure instanceof StaleAnswer);
  return isAnswered ? 'answered' : 'unclear';
}

/**
 * The time that a draft notes after a try when it doesn't wait in the queue: since then the server may have the document. Nothing when it certainly
 * hasn't. A server that has answered is busy with it no longer, so the time goes back by as long as it could have been.
 */
export function triedAtAfter(failure: unknown, now = new Date()): string | undefined {
  if (failure instanceof GoesOn) return latestEnd();
  // What the device couldn't keep wasn't sent.
  if (failure instanceof LocalDataError) return;
  const reach = reachOf(failure);
  if (reach === 'not arrived' || isTurnedAway(failure) || isUserHandlable(failure)) return;
  return noted(new Date(now.getTime() - (reach === 'answered' ? longestWay : 0)));
}

/** News of documents for which nobody waits any more. */
export type News = 'bills_are_drafts_again' | 'server_refuses_bills';

/**
 * What becomes of a document that wasn't sent. It waits on, with the reason. But if the server refuses it before the customer has the bill, it is a
 * draft again. After that, the user hears once of trouble with it, and once of its refusal.
 */
export function afterFailure(draft: QueuedDraft, failure: unknown, reach: Reach, now = new Date()): { draft: QueuedDraft; told?: News } {
  const failed = { ...draft, syncError: lastingReason(failure) };
  if (reach === 'not sent') return { draft: failed };
  const answered = { ...failed, triedAt: reach === 'not arrived' ? undefined : triedAtAfter(failure, now) };
  if (reach !== 'answered') return { draft: answered };
  const answer = isUserHandlable(failure) ? 'refusal' : 'trouble';
  if (answer === 'refusal' && draft.isIssued === false) {
    const free = { ...answered, isUnsavedButFinalized: undefined, isIssued: undefined, told: undefined };
    return { draft: free, told: 'bills_are_drafts_again' };
  }
  const isKnown = draft.told === 'refusal' || draft.told === answer;
  return isKnown ? { draft: answered } : { draft: { ...answered, told: answer }, told: 'server_refuses_bills' };
}
