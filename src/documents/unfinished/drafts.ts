import { sql } from 'kysely';
import { mayDiscardPicking } from '../../picking/lastTry.ts';
import { pickingDraftForm } from '../../picking/pickingDraft.ts';
import { releaseOrder } from '../../picking/pickOrder.ts';
import type { DocumentType } from '../../session/user.ts';
import { type DocumentContext, deleteForGood, type Entries, moveToBin, selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import type { Db, Queries } from '../../storage/queries.ts';
import { isRecord } from '../../text/records/isRecord.ts';
import { byKey } from '../../text/texts.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { mayBeDeleted, readDraft } from '../drafts/storedDraft.ts';

/** The drafts of a document type. */
export interface DraftList {
  type: DocumentType;
  context: DocumentContext;
}

/** One draft on the device. */
export interface ListedDraft {
  context: DocumentContext;
  key: string;
  userDocId: number;
  inBin: boolean;
}

/** Moves drafts into the bin, and those in the bin out of it for good; one of them or all, but none that would be a loss. */
export const removeDrafts = (db: Queries['db'], wanted: Entries & { inBin: boolean }): Promise<void> =>
  db.transaction().execute(async (transaction) => {
    const drafts = await selectEntries(transaction, wanted).execute();
    for (const { key } of drafts.filter(mayBeDeleted)) await (wanted.inBin ? deleteForGood : moveToBin)(transaction, { ...wanted, key });
  });

/** Throws drafts away, or tells the user why it isn't possible. An order that they no longer pick is free for others. */
export async function discardDrafts(wanted: Entries & { inBin: boolean }): Promise<void> {
  const { db } = localData();
  if (wanted.context === 'picking_documents' && !wanted.inBin) {
    const removed = (await selectEntries(db, wanted).execute()).filter(mayBeDeleted);
    const drafts = removed.map((stored) => readDraft(pickingDraftForm, stored).draft);
    for (const draft of drafts) {
      // The server may be saving it: picked anew, the order would be delivered twice.
      if (draft && !(await mayDiscardPicking(draft))) return;
      // Nobody could ever delete the picking of an order that is reserved no longer, or gone.
      if (draft && !(await releaseOrder(draft)) && !(await confirm(byKey('order_not_released_delete_anyway'), { destructive: true })))
        return;
    }
  }
  await removeDrafts(db, wanted);
}

/**
 * All that would be a loss, as it is now, and the last numbers of bills. Also where it lies: a trigger could remove it later, and something else of the
 * same name take its place.
 */
export async function irreplaceable(db: Db): Promise<string> {
  const entries = await db.selectFrom('keyValueStorage').selectAll().select(sql<string>`cast(value as text)`.as('text')).execute();
  const kept = entries.filter((entry) => !mayBeDeleted(entry) || entry.context === 'document_ackeys');
  const copies = await db.selectFrom('signedDocumentQueue').selectAll().execute();
  const invoices = await db.selectFrom('einvoiceArtifactQueueEntries').selectAll().execute();
  const { rows: places } = await sql`
    select type, name, sql from (select * from sqlite_schema union all select * from sqlite_temp_schema)
    where type = 'trigger' or lower(name) in ('key_value_storage', 'signed_document_queue', 'einvoice_artifact_queue_entries')`.execute(db);
  return JSON.stringify([kept, copies, invoices, places], (_, value) => (value instanceof Uint8Array ? decoder.decode(value) : value));
}

/** Each byte becomes a letter of its own. */
const decoder = new TextDecoder('latin1');

const ownNumbers = [...'abcdefghijk'].map((letter) => `anFieldN${letter}`);

type Stored = Record<string, unknown>;

/** Drafts of older versions have customers without the company's own numbers. What is there stays. */
export function withCustomerNumbers(draft: Stored): Stored {
  const { customer } = draft;
  if (!isRecord(customer)) return draft;
  const { acPayerNavigation: payer } = customer;
  return { ...draft, customer: { ...withNumbers(customer), ...(isRecord(payer) && { acPayerNavigation: withNumbers(payer) }) } };
}

const withNumbers = (subject: Stored): Stored => ({
  ...subject,
  ...Object.fromEntries(ownNumbers.filter((name) => subject[name] == null).map((name) => [name, 0])),
});
