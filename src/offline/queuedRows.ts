import { sql, type Transaction } from 'kysely';
import { readAcKey } from '../documents/documentKeys.ts';
import type { BerthDraft } from '../documents/drafts/berthDraft.ts';
import type { DraftBase } from '../documents/drafts/draft.ts';
import type { DraftPlace } from '../documents/drafts/keeper.ts';
import { currentUser } from '../session/session.ts';
import { type SubmissionIdentity, withIdentity } from '../session/submissionIdentity.ts';
import { documentTypes } from '../session/user.ts';
import { putText, selectEntries } from '../storage/drafts/keyValues.ts';
import { queuedContexts } from '../storage/drafts/waitingDocuments.ts';
import type { Db, Queries } from '../storage/queries.ts';
import type { Schema } from '../storage/schema.ts';
import { isWaiting } from '../storage/tables/keyValues.ts';
import { isDeviceFull } from '../storage/trouble.ts';
import { truthy } from '../text/strings.ts';
import type { MadeLine } from './numbersOnDevice.ts';

/** The place of a document's draft on the device. There it also waits for the server. */
export interface QueuePlace extends DraftPlace {
  context: (typeof queuedContexts)[number];
}

/** A finished document, as far as the queue knows it. The rest of its draft stays as it is. */
export interface QueuedDraft extends Partial<DraftBase>, Pick<BerthDraft, 'triedSubmitting' | 'serverModelMimic'> {
  /** False until the customer has the bill. If the server refuses the document before that, it becomes a draft again. */
  isIssued?: boolean;
  /** The worst answer of the server that the user has read of. */
  told?: 'trouble' | 'refusal';
  /** The user and company of a berth invoice. A goods move has them in its input. */
  originApplicationUserId?: string | null;
  originCompanySettingsId?: number | null;
}

/** The document as the server would answer it for printing. */
export const printableOf = ({ serverModelTHeMoveMimic, serverModelMimic }: Partial<QueuedDraft>) =>
  serverModelTHeMoveMimic ?? serverModelMimic;

/** A document that waits for the server, without what is printed. */
export interface Queued extends QueuePlace {
  printTime?: string;
  docType?: string;
  documentCounter?: number;
  /** The key under which the customer has it. */
  printedKey?: string;
  /** What it was made of. */
  origin: Pick<DraftBase, 'fromDocAcKey' | 'fromDocAcKeys' | 'negateValues' | 'cardPayment'>;
  items?: readonly (MadeLine | null)[];
}

/** The type of a document, which may be missing in files of the earlier app, or empty. */
function typeOf({ docType, docId, printedKey = '' }: Typed & { printedKey?: string }): Typed {
  const types = documentTypes(currentUser());
  const ofKey = hasNumber(printedKey) ? readAcKey(printedKey).docType : undefined;
  const code = [docType, types.find(({ id }) => id === docId)?.type, ofKey].find(truthy) ?? undefined;
  return { docType: code, docId: docId ?? types.find(({ type }) => type === code)?.id };
}

type Typed = Pick<DraftBase, 'docType' | 'docId'>;

/** A damaged key tells nothing. */
export const hasNumber = (acKey: string) => /^.{6}\d+$/.test(acKey);

const paths = [
  '$.docType',
  '$.docId',
  '$.documentCounter',
  '$.triedSubmittingGeneric.printTime',
  '$.serverModelTHeMoveMimic.singleTHeMove.acKey',
  '$.triedSubmitting.printTime',
  '$.serverModelMimic.singleTHeMove.acKey',
  '$.triedSubmittingGeneric.items',
  '$.fromDocAcKey',
  '$.fromDocAcKeys',
  '$.negateValues',
  '$.cardPayment',
];

export async function queuedDocuments(db: Db): Promise<Queued[]> {
  const rows = await db
    .selectFrom('keyValueStorage')
    // All at once, so that a long text is read once.
    .select(['context', 'key', 'userDocId', sql<string>`json_extract(cast(value as text), ${sql.join(paths)})`.as('values')])
    .where('context', 'in', queuedContexts)
    .where('deletedAt', 'is', null)
    .where(sql.raw(isWaiting), '=', 1)
    .execute();
  return rows.map(({ context, key, userDocId, values }) => {
    const [docType, docId, documentCounter, ofMove, moveKey, ofInvoice, invoiceKey, items, ...origin] = JSON.parse(values);
    const [fromDocAcKey, fromDocAcKeys, negateValues, cardPayment] = origin.map((value: unknown) => value ?? undefined);
    const printedKey = moveKey ?? invoiceKey ?? undefined;
    return {
      context: context as QueuePlace['context'],
      key,
      userDocId: userDocId ?? undefined,
      docType: typeOf({ docType, docId: docId ?? userDocId ?? undefined, printedKey }).docType,
      documentCounter: documentCounter ?? undefined,
      printTime: ofMove ?? ofInvoice ?? undefined,
      printedKey,
      origin: { fromDocAcKey, fromDocAcKeys, negateValues, cardPayment },
      items: items ?? undefined,
    };
  });
}

/** The document that is stored in this place, be it still a draft or waiting for the server. */
export async function readQueuedDraft(db: Db, place: DraftPlace): Promise<QueuedDraft | undefined> {
  const entry = await selectEntries(db, { ...place, inBin: false }).executeTakeFirst();
  if (!entry) return;
  const draft: QueuedDraft = JSON.parse(entry.text);
  const printedKey = printableOf(draft)?.singleTHeMove?.acKey ?? undefined;
  const noted = draft.isUnsavedButFinalized && unnoted.get(place.key);
  return { ...draft, ...noted, ...typeOf({ docType: draft.docType, docId: draft.docId ?? entry.userDocId ?? undefined, printedKey }) };
}

type Noted = Pick<QueuedDraft, 'isIssued' | 'triedAt'>;

/** What a full device hasn't noted of documents that wait, by their keys there. It counts until the app ends, or until the next change is noted. */
const unnoted = new Map<string, Noted>();

/**
 * Changes a document while it waits, in one step with whatever else `change` does. Nothing happens when it waits no longer: the server has it,
 * or it is a draft again. What a full device refuses to `write` fails, and counts all the same.
 */
export async function changeQueued<T>(
  db: Queries['db'],
  place: QueuePlace,
  change: (draft: QueuedDraft, transaction: Transaction<Schema>, write: (changed: QueuedDraft) => Promise<void>) => Promise<T>,
): Promise<T | undefined> {
  let noted: Noted | undefined;
  const work = db.transaction().execute(async (transaction) => {
    const draft = await readQueuedDraft(transaction, place);
    if (!draft?.isUnsavedButFinalized) return;
    return change(draft, transaction, (changed) => {
      noted = { isIssued: changed.isIssued, triedAt: changed.triedAt };
      return writeQueuedDraft(transaction, place, changed);
    });
  });
  try {
    const end = await work;
    if (noted) unnoted.delete(place.key);
    return end;
  } catch (error) {
    if (noted && isDeviceFull(error)) unnoted.set(place.key, noted);
    throw error;
  }
}

/** Stores a draft or a document that waits. One that waits, or that somebody has paid for, can't be deleted then. */
export const writeQueuedDraft = (db: Db, place: DraftPlace, draft: QueuedDraft) =>
  putText(
    db,
    {
      ...place,
      isDeletable:
        !draft.isUnsavedButFinalized && !draft.cardPayment && !draft.triedAt && !draft.triedSubmittingGeneric?.paymentProviderResponse,
    },
    JSON.stringify(draft),
  );

/** Stamps a document with the user who finished it, unless it is stamped already. Another user's is refused. */
export function withOrigin(place: QueuePlace, draft: QueuedDraft, identity: SubmissionIdentity): QueuedDraft {
  if (place.context === 'qoj_invoices') return withIdentity(draft, identity);
  const { triedSubmittingGeneric: sent } = draft;
  return sent ? { ...draft, triedSubmittingGeneric: withIdentity(sent, identity) } : draft;
}
