import type { ExpressionBuilder, Selectable, Updateable } from 'kysely';
import type { Origin } from '../../session/captured.ts';
import type { Db, Queries } from '../../storage/queries.ts';
import type { Schema } from '../../storage/schema.ts';
import { type Seconds, secondsNow } from '../../storage/seconds.ts';
import { upsert } from '../../storage/upsert.ts';
import type { EInvoiceDispatchFragment, SaveEInvoicePdfArtifactMutation } from '../einvoices.generated.ts';
import { largestPdf } from './contract.ts';

// The e-invoices that are on their way. Each has one row on the device, from the moment before it is sent until the server has all of it.

type Table = Schema['einvoiceArtifactQueueEntries'];
export type InvoiceRow = Selectable<Table>;

/** Which invoice, and for whom it is issued. */
export interface InvoiceId extends Origin {
  documentUid: string;
}

const matching =
  ({ originalUserId, companySettingsId, environmentKey, documentUid }: InvoiceId) =>
  (eb: ExpressionBuilder<Schema, 'einvoiceArtifactQueueEntries'>) =>
    eb.and({ originalUserId, companySettingsId, environmentKey, documentUid });

/** In seconds: so long an invoice waits after a try. The server may still be busy with what it got then. */
const betweenTries = 60;
export const nextTry = (now: Seconds = secondsNow()) => (now + betweenTries) as Seconds;

/**
 * The unfinished e-invoices whose turn has come, ten at most: those without a time to wait for first, then those that wait longest. A time that is
 * too far away was written before the device's clock was set back.
 */
export const dueInvoices = (db: Db, { originalUserId, companySettingsId, environmentKey }: Origin, now: Seconds = secondsNow()) =>
  db
    .selectFrom('einvoiceArtifactQueueEntries')
    .select(['originalUserId', 'companySettingsId', 'environmentKey', 'documentUid'])
    .where((eb) => eb.and({ originalUserId, companySettingsId, environmentKey, statusTerminal: 0 }))
    .where((eb) => eb.or([eb('nextAttemptAt', 'is', null), eb('nextAttemptAt', '<=', now), eb('nextAttemptAt', '>', nextTry(now))]))
    .orderBy('nextAttemptAt')
    .orderBy('createdAt')
    .limit(10);

export const invoiceRow = (db: Db, id: InvoiceId): Promise<InvoiceRow | undefined> =>
  db.selectFrom('einvoiceArtifactQueueEntries').selectAll().where(matching(id)).executeTakeFirst();

export const changeRow = async (db: Db, id: InvoiceId, values: Updateable<Table>): Promise<void> => {
  await db.updateTable('einvoiceArtifactQueueEntries').set(values).where(matching(id)).execute();
};

/** The row of an invoice that was never sent, without what identifies it. */
const nothing = {
  dispatchId: null,
  acKey: null,
  dispatchJson: null,
  artifactId: null,
  acknowledged: false,
  filename: null,
  fileContent: null,
  sha256: null,
  byteLength: null,
  savedModelJson: null,
  nextAttemptAt: null,
  reasonCode: null,
  signedWorkflowAttempted: false,
  signedWorkflowConfirmed: false,
};

interface Beginning {
  documentTypeId: number;
  context: object;
  wasSent?: boolean;
  earlierTry?: EInvoiceDispatchFragment;
}

/**
 * Notes an invoice before it is sent. One that the server may have already goes on where it stood; `wasSent` says so of one that another
 * device has begun. Until there is news, the server still tells of the `earlierTry`.
 */
export const beginInvoice = (
  db: Queries['db'],
  id: InvoiceId,
  { documentTypeId, context, wasSent = false, earlierTry }: Beginning,
): Promise<void> =>
  db.transaction().execute(async (transaction) => {
    const row = await invoiceRow(transaction, id);
    const all = transaction.selectFrom('einvoiceArtifactQueueEntries').select('documentUid').where('documentUid', '=', id.documentUid);
    if ((await all.execute()).length > (row ? 1 : 0)) throw new Error('EINVOICE_ORIGIN_CHANGED');
    if (row?.createAttempted) {
      if (row.documentTypeId !== documentTypeId) throw new Error('EINVOICE_INTENT_MISMATCH');
      return changeRow(transaction, id, { statusTerminal: 0, pdfContextJson: row.pdfContextJson ?? JSON.stringify(context) });
    }
    const { originalUserId, companySettingsId, environmentKey, documentUid } = id;
    const key = { originalUserId, companySettingsId, environmentKey, documentUid };
    const begun = { documentTypeId, createdAt: secondsNow(), pdfContextJson: JSON.stringify(context), statusTerminal: false };
    const known = { createAttempted: wasSent, dispatchJson: earlierTry && JSON.stringify(earlierTry) };
    await upsert(transaction, 'einvoiceArtifactQueueEntries', { ...key, ...nothing, ...begun, ...known });
  });

/** Whether the server still says of an invoice what it said before that was sent. */
export const isOldNews = ({ dispatchId, dispatchJson }: InvoiceRow, dispatch: EInvoiceDispatchFragment) =>
  !dispatchId && dispatchJson === JSON.stringify(dispatch);

/** Notes that an invoice isn't issued: a new try begins from the start. */
export const endInvoice = (db: Db, id: InvoiceId) => changeRow(db, id, { ...nothing, createAttempted: false, statusTerminal: true });

/** Changes a row by what stands in it, in one step. */
const changeBy = (db: Queries['db'], id: InvoiceId, change: (row: InvoiceRow) => Updateable<Table>) =>
  db.transaction().execute(async (transaction) => {
    const row = await invoiceRow(transaction, id);
    if (!row) throw new Error('EINVOICE_INTENT_MISSING');
    await changeRow(transaction, id, change(row));
  });

/** Notes what the server says of an invoice. It must fit what was known before, and the PDF that is kept here. */
export const noteDispatch = (db: Queries['db'], id: InvoiceId, dispatch: EInvoiceDispatchFragment) =>
  changeBy(db, id, (row) => {
    const { dispatchId, documentUid, acKey, artifactId, pdfSha256, pdfByteLength } = dispatch;
    const isSame = documentUid === id.documentUid && fits(row.dispatchId, dispatchId) && fits(row.acKey, acKey);
    if (!isSame) throw new Error('EINVOICE_DOCUMENT_MISMATCH');
    const isOwnPdf = row.sha256 === pdfSha256?.toLowerCase() && row.byteLength === pdfByteLength && fits(row.artifactId, artifactId);
    if (row.sha256 && artifactId && !isOwnPdf) throw new Error('EINVOICE_PDF_PROVENANCE_MISMATCH');
    const reasonCode = row.reasonCode === 'EINVOICE_CREATION_UNCONFIRMED' ? null : row.reasonCode;
    return { dispatchId, acKey, artifactId: artifactId ?? row.artifactId, dispatchJson: JSON.stringify(dispatch), reasonCode };
  });

const fits = (known: string | null, value: string | null) => known === null || known === value;

/** Keeps the PDF of an invoice. There is only one: where one is kept already, that one counts. */
export async function keepPdf(
  db: Queries['db'],
  id: InvoiceId,
  { dispatchId, acKey }: Pick<EInvoiceDispatchFragment, 'dispatchId' | 'acKey'>,
  file: Blob,
): Promise<void> {
  const fileContent = new Uint8Array(await file.arrayBuffer());
  const isPdf = new TextDecoder('latin1').decode(fileContent.subarray(0, 5)) === '%PDF-';
  if (!isPdf || fileContent.length > largestPdf || !acKey) throw new Error('EINVOICE_INVALID_PDF');
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', fileContent));
  const sha256 = [...digest].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  await changeBy(db, id, (row) => {
    if (!fits(row.dispatchId, dispatchId) || !fits(row.acKey, acKey)) throw new Error('EINVOICE_DOCUMENT_MISMATCH');
    if (row.sha256) return { nextAttemptAt: null };
    const pdf = { filename: `eInvoice_${acKey}.pdf`, fileContent, sha256, byteLength: fileContent.length };
    return { dispatchId, acKey, ...pdf, nextAttemptAt: null, reasonCode: null };
  });
}

type Acknowledgement = SaveEInvoicePdfArtifactMutation['saveEInvoicePdfArtifact'];

/** Notes that the server has an invoice's PDF, the very one that is kept here. A signed copy of it may still be owed. */
export const notePdfArrived = (db: Queries['db'], id: InvoiceId, answer: Acknowledgement, { owesCopy }: { owesCopy: boolean }) =>
  changeBy(db, id, (row) => {
    const { artifactId, dispatch, sha256, byteLength } = answer ?? {};
    const isOurs =
      dispatch &&
      artifactId &&
      artifactId === dispatch.artifactId &&
      fits(row.artifactId, artifactId) &&
      [sha256, dispatch.pdfSha256].every((digest) => digest?.toLowerCase() === row.sha256) &&
      [byteLength, dispatch.pdfByteLength].every((length) => length === row.byteLength) &&
      dispatch.dispatchId === row.dispatchId &&
      dispatch.documentUid === row.documentUid &&
      dispatch.acKey === row.acKey;
    if (!isOurs) throw new Error('EINVOICE_ACK_MISMATCH');
    const fileContent = owesCopy ? row.fileContent : null;
    return { artifactId, acknowledged: 1, dispatchJson: JSON.stringify(dispatch), reasonCode: null, fileContent };
  });

/** Notes that the server has an invoice's signed copy. */
export const noteCopyArrived = (db: Queries['db'], id: InvoiceId) =>
  changeBy(db, id, (row) => ({ signedWorkflowConfirmed: 1, fileContent: row.acknowledged ? null : row.fileContent }));
