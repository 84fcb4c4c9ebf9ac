import { GetSignedDocumentQuery } from '../../documents/signedDocuments.generated.ts';
import { CreateMoveFromAnotherDocumentMutation } from '../../moves/moves.generated.ts';
import { rememberKey } from '../../offline/documentNumbers.ts';
import { type QueuePlace, readDraft, withOrigin, writeDraft } from '../../offline/queuedRows.ts';
import { sendSignedCopy } from '../../offline/signedDocuments.ts';
import { dprint } from '../../reports/log.ts';
import { FailedAnswer, failureText } from '../../server/failure.ts';
import { countEntries, deleteForGood } from '../../storage/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import type { Queries } from '../../storage/queries.ts';
import { readDateTime } from '../../text/dates.ts';
import { byKey, messageText, type TextKey } from '../../text/texts.ts';
import {
  EInvoiceDispatchByDocumentUidQuery,
  type EInvoiceDispatchFragment,
  SaveEInvoicePdfArtifactMutation,
} from '../einvoices.generated.ts';
import { type Ask, askAs } from './asking.ts';
import { nextStep, type Standing, type Step } from './nextStep.ts';
import { invoiceWriter } from './pdf.ts';
import { contextOf, owesCopy } from './pdfContext.ts';
import {
  changeRow,
  endInvoice,
  type InvoiceId,
  type InvoiceRow,
  invoiceRow,
  keepPdf,
  noteCopyArrived,
  noteDispatch,
  notePdfArrived,
} from './queue.ts';

/** How far a run has come. */
export interface End {
  /** What comes next, or was the last. */
  step: Step;
  dispatch?: EInvoiceDispatchFragment | null;
  /** Why there is no invoice. */
  refusal?: string;
}

interface Run extends End, Pick<Standing, 'isConcluded'> {
  readonly id: InvoiceId;
  readonly db: Queries['db'];
  readonly ask: Ask;
  readonly tried: Set<Step>;
  row: InvoiceRow;
}

/** By the invoice's id on the device. */
const underWay = new Map<string, Promise<unknown>>();

export const isUnderWay = ({ documentUid }: Pick<InvoiceId, 'documentUid'>) => underWay.has(documentUid);

/**
 * Brings an invoice as far as it comes now; one run after the other. `isConcluded`: the user has just asked for it. Then the run ends as soon as he
 * can have the paper, and what the server still has to get follows later.
 */
export async function issue(id: InvoiceId, { isConcluded = false } = {}): Promise<End> {
  while (isUnderWay(id)) await underWay.get(id.documentUid);
  const end = run(id, isConcluded);
  const settled = end.then(
    () => underWay.delete(id.documentUid),
    () => underWay.delete(id.documentUid),
  );
  underWay.set(id.documentUid, settled);
  return end;
}

async function run(id: InvoiceId, isConcluded: boolean): Promise<End> {
  const { db } = localData();
  const state: Run = { id, db, ask: askAs(id), isConcluded, tried: new Set(), step: 'lookUp', row: await storedRow(db, id) };
  for (; ; state.row = await storedRow(db, id)) {
    state.step = nextStep(await standingOf(state));
    const work = steps[state.step];
    if (!work) await noteWaiting(state);
    if (!work || (isConcluded && later.has(state.step))) return state;
    await work(state);
    if (last.has(state.step)) return state;
  }
}

async function storedRow(db: Run['db'], id: InvoiceId): Promise<InvoiceRow> {
  const row = await invoiceRow(db, id);
  if (!row) throw new Error('EINVOICE_INTENT_MISSING');
  return row;
}

/** What nobody at the counter waits for. */
const later = new Set<Step>(['sendSignedCopy', 'upload', 'finish']);
const last = new Set<Step>(['free', 'finish']);

const waitingTexts: Partial<Record<Step, TextKey>> = {
  concludeAgain: 'einvoice_save_failed',
  awaitCommit: 'einvoice_awaits_the_server',
  sign: 'einvoice_awaits_signature',
};

/** For what an invoice waits; nothing when the user has no more to do with it. */
export function waitingText(step: Step): string | undefined {
  const key = waitingTexts[step];
  return key && byKey(key);
}

/** The user reads it among his unfinished documents. */
async function noteWaiting(state: Run) {
  const syncError = waitingText(state.step);
  const place = draftOf(state);
  await state.db.transaction().execute(async (transaction) => {
    const draft = syncError && (await readDraft(transaction, place));
    if (draft && draft.syncError !== syncError) await writeDraft(transaction, place, { ...draft, syncError });
  });
}

async function standingOf(state: Run): Promise<Standing> {
  const { db, row, dispatch, isConcluded, tried } = state;
  const { count } = await countEntries(db, draftOf(state)).executeTakeFirstOrThrow();
  return {
    ...{ row, dispatch, isConcluded, tried, hasDraft: count > 0 },
    wantsSignature: !!contextOf(row)?.doc.requireASignature,
    isRefused: state.refusal !== undefined,
    mayBeUnderWay: dispatch === null && isConcluded && (await wasSentJustNow(state)),
  };
}

const draftOf = ({ id, row }: Run): QueuePlace => ({ context: 'generic_documents', key: id.documentUid, userDocId: row.documentTypeId });

/** In milliseconds. When the app was killed while it sent an invoice, or the connection was cut, the server may still be busy with it. */
const longestWay = 30_000;
const betweenLooks = 1000;

async function wasSentJustNow(state: Run): Promise<boolean> {
  const { triedAt } = (await readDraft(state.db, draftOf(state))) ?? {};
  return !!triedAt && Date.now() - readDateTime(triedAt).getTime() < longestWay;
}

const steps: Partial<Record<Step, (state: Run) => Promise<unknown>>> = {
  /** Whatever the answer is, only the server's record of it tells what has become of the invoice. */
  async send(state) {
    const { db, id, ask, tried } = state;
    const place = draftOf(state);
    const sender = { applicationUserId: id.originalUserId, companySettingsId: id.companySettingsId };
    const draft = withOrigin(place, (await readDraft(db, place)) ?? {}, sender);
    const { triedSubmittingGeneric: dto } = draft;
    if (!dto) throw new Error('EINVOICE_INTENT_MISSING');
    await db.transaction().execute(async (transaction) => {
      await writeDraft(transaction, place, { ...draft, triedAt: new Date().toISOString() });
      await changeRow(transaction, id, { createAttempted: 1 });
    });
    tried.add('send');
    await ask(CreateMoveFromAnotherDocumentMutation, { dto }).catch((error) => {
      dprint('E-invoice not confirmed:', id.documentUid, error);
      if (error.cause instanceof FailedAnswer) state.refusal = failureText(error.cause);
    });
    state.dispatch = undefined;
  },

  async lookUp(state) {
    const { db, id, ask } = state;
    const { eInvoiceDispatchByDocumentUid: dispatch } = await ask(EInvoiceDispatchByDocumentUidQuery, { documentUid: id.documentUid });
    if (dispatch) await noteDispatch(db, id, dispatch);
    else await changeRow(db, id, { reasonCode: 'EINVOICE_CREATION_UNCONFIRMED' });
    state.dispatch = dispatch;
  },

  async lookAgain(state) {
    await new Promise((resolve) => setTimeout(resolve, betweenLooks));
    state.dispatch = undefined;
  },

  async makePdf({ db, id, ask, dispatch }) {
    if (!dispatch) return;
    const { write } = await invoiceWriter({ db, id, ask, dispatch });
    await keepPdf(db, id, dispatch, await write());
  },

  async removeDraft(state) {
    const { db, row, dispatch } = state;
    const type = contextOf(row)?.doc;
    await db.transaction().execute(async (transaction) => {
      if (type && dispatch?.acKey) await rememberKey(transaction, type, dispatch.acKey);
      await deleteForGood(transaction, draftOf(state));
    });
  },

  /** The buyer gets it by e-mail: once, also when the server's answer gets lost. */
  async sendSignedCopy({ db, id, ask, tried, row }) {
    tried.add('sendSignedCopy');
    const type = contextOf(row)?.doc;
    const { acKey, filename, fileContent, signedWorkflowAttempted } = row;
    if (!type || !acKey || !filename || !fileContent) return;
    try {
      const isThere = signedWorkflowAttempted && !!(await ask(GetSignedDocumentQuery, { ackey: acKey })).signedDocument?.length;
      if (!isThere) {
        await changeRow(db, id, { signedWorkflowAttempted: 1 });
        if (!(await sendSignedCopy({ acKey, fileContent, fileName: filename }, type, ask))) return;
      }
      await noteCopyArrived(db, id);
    } catch (error) {
      dprint('Signed copy not confirmed:', acKey, error);
    }
  },

  async upload(state) {
    const { db, id, ask, row } = state;
    const { dispatchId, filename, fileContent, sha256, byteLength } = row;
    if (!dispatchId || !filename || !fileContent || !sha256 || !byteLength) throw new Error('EINVOICE_INVALID_PDF');
    const input = {
      ...{ dispatchId, documentUid: id.documentUid },
      ...{ originApplicationUserId: id.originalUserId, originCompanySettingsId: id.companySettingsId },
      ...{ filename, byteLength, sha256, contentBase64: base64(fileContent) },
    };
    const { saveEInvoicePdfArtifact: answer } = await ask(SaveEInvoicePdfArtifactMutation, { input }, '/graphql/einvoice-artifacts');
    await notePdfArrived(db, id, answer, { owesCopy: owesCopy(row) });
    state.dispatch = answer?.dispatch;
  },

  /** It can be changed and concluded anew, or thrown away. */
  async free(state) {
    const { db, id, dispatch } = state;
    state.refusal ??= byKey('einvoice_not_issued_save_failed', messageText(dispatch?.reasonCode ?? byKey('unknown')));
    const place = draftOf(state);
    await db.transaction().execute(async (transaction) => {
      const draft = await readDraft(transaction, place);
      const free = { triedSubmittingGeneric: undefined, triedAt: undefined, syncError: state.refusal };
      if (draft) await writeDraft(transaction, place, { ...draft, ...free });
      await endInvoice(transaction, id);
    });
  },

  finish: ({ db, id }) => changeRow(db, id, { statusTerminal: 1, fileContent: null, nextAttemptAt: null }),
};

/** In pieces whose texts fit together: a browser takes only so many arguments at once. */
function base64(bytes: Uint8Array): string {
  const pieces = Array.from({ length: Math.ceil(bytes.length / 8190) }, (_, index) => bytes.subarray(index * 8190, (index + 1) * 8190));
  return pieces.map((piece) => btoa(String.fromCharCode(...piece))).join('');
}
