import type { DraftBase } from '../documents/drafts/draft.ts';
import type { THeMovePDFQuery } from '../server/types.generated.ts';
import { currentSession } from '../session/session.ts';
import { deleteForGood, getText, putText, selectEntries } from '../storage/drafts/keyValues.ts';
import type { Db } from '../storage/queries.ts';
import { readJson } from '../text/json.ts';
import type { QueuePlace } from './queuedRows.ts';

// Bills that have entered the queue, and whose customers may not have them yet. The app or the session can end at any moment: at the next start or
// sign-in their user reads of them, and can still print them.

export interface UnprintedBill extends Pick<DraftBase, 'fromDocAcKeys'> {
  /** The place in which it waits for the server, or has waited. */
  place: QueuePlace;
  /** The bill as it prints without the server. */
  printable: THeMovePDFQuery;
  /** The key under which the server has it. */
  acKey?: string;
}

const entryOf = ({ key, userDocId }: QueuePlace) => ({ context: 'unprinted_bills', key, userDocId }) as const;

/** Bills that were concluded, or offered for printing, in this session. The next one offers all that are still there. */
const inHand = new Set<string>();

const nameInHand = ({ key }: Pick<QueuePlace, 'key'>) => `${currentSession()?.mark} ${key}`;

/** Notes that a bill is being printed, or offered. False: that was so already. */
export function takeInHand(place: QueuePlace): boolean {
  const isFree = !inHand.has(nameInHand(place));
  inHand.add(nameInHand(place));
  return isFree;
}

const store = (db: Db, bill: UnprintedBill) => putText(db, { ...entryOf(bill.place), isDeletable: false }, JSON.stringify(bill));

export async function keepUnprinted(db: Db, bill: UnprintedBill): Promise<void> {
  takeInHand(bill.place);
  await store(db, bill);
}

export const unprintedBill = async (db: Db, place: QueuePlace): Promise<UnprintedBill | undefined> =>
  readJson(await getText(db, entryOf(place)));

export async function noteServerKey(db: Db, place: QueuePlace, acKey: string): Promise<void> {
  const bill = await unprintedBill(db, place);
  if (bill) await store(db, { ...bill, acKey });
}

/** Forgets a bill that its customer has, or that was refused. */
export const forgetUnprinted = (db: Db, place: QueuePlace): Promise<void> => deleteForGood(db, entryOf(place));

/** Bills that were left behind when the app or the session ended. */
export async function leftUnprinted(db: Db): Promise<QueuePlace[]> {
  const entries = await selectEntries(db, { context: 'unprinted_bills' }).execute();
  return entries.filter((entry) => !inHand.has(nameInHand(entry))).flatMap(({ text }) => readJson(text)?.place ?? []);
}
