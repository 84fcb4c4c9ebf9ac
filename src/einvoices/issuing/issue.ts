import type { DraftPlace } from '../../documents/drafts/keeper.ts';
import { isBeingIssued } from '../../documents/drafts/storedDraft.ts';
import { mayBeUnderWay } from '../../offline/lostAnswers/tries.ts';
import { readQueuedDraft, writeQueuedDraft } from '../../offline/queuedRows.ts';
import { listEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { readDateTime } from '../../text/dates.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { askAs } from './asking.ts';
import { type IssuingStep, nextStep, type Standing } from './nextStep.ts';
import { contextOf } from './pdfContext.ts';
import { type InvoiceId, type InvoiceRow, invoiceRow } from './queue.ts';
import { type IssuingRun, type IssuingState, steps } from './steps.ts';

/** By the invoice's id on the device. */
const underWay = new Map<string, Promise<unknown>>();

/** The ids of invoices that the user is concluding, also while a question is open. */
const inHand = new Set<string>();

export async function whileInHand<T>({ documentUid }: InvoiceId, work: Promise<T>): Promise<T> {
  inHand.add(documentUid);
  return work.finally(() => inHand.delete(documentUid));
}

export const isBusyWith = ({ documentUid }: Pick<InvoiceId, 'documentUid'>) => inHand.has(documentUid) || underWay.has(documentUid);

/**
 * Brings an invoice as far as it comes now; one run after the other. `isConcluded`: the user has just asked for it. Then the run ends as soon as the
 * paper can be had, and the server gets the rest later.
 */
export async function issue(id: InvoiceId, { isConcluded = false } = {}): Promise<IssuingState> {
  while (underWay.has(id.documentUid)) await underWay.get(id.documentUid);
  const end = run(id, isConcluded);
  const settled = end.then(
    () => underWay.delete(id.documentUid),
    () => underWay.delete(id.documentUid),
  );
  underWay.set(id.documentUid, settled);
  return end;
}

async function run(id: InvoiceId, isConcluded: boolean): Promise<IssuingState> {
  const { db } = localData();
  const ask = askAs(id, { isAwaited: isConcluded });
  const state: IssuingRun = { id, db, ask, isConcluded, tried: new Set(), step: 'lookUp', row: await storedRow(db, id) };
  for (; ; state.row = await storedRow(db, id)) {
    state.step = nextStep(await standingOf(state));
    const work = steps[state.step];
    if (!work) await noteWaiting(state);
    if (!work || (isConcluded && later.has(state.step))) return state;
    await work(state);
    if (last.has(state.step)) return state;
  }
}

async function storedRow(db: IssuingRun['db'], id: InvoiceId): Promise<InvoiceRow> {
  const row = await invoiceRow(db, id);
  if (!row) throw new Error('EINVOICE_INTENT_MISSING');
  return row;
}

/** Steps for which nobody at the counter waits. */
const later = new Set<IssuingStep>(['sendSignedCopy', 'upload', 'finish']);
const last = new Set<IssuingStep>(['free', 'finish']);

const waitingTexts: Partial<Record<IssuingStep, TextKey>> = {
  concludeAgain: 'einvoice_save_failed',
  awaitArrival: 'einvoice_may_still_arrive',
  awaitCommit: 'einvoice_awaits_the_server',
  sign: 'einvoice_awaits_signature',
};

/** For what an invoice waits; nothing when the user has no more to do with it. */
export function waitingText(step: IssuingStep): string | undefined {
  const key = waitingTexts[step];
  return key && byKey(key);
}

/** Notes in the invoice's draft what it waits for, to be read among the unfinished documents. A draft that can be changed again waits for nothing. */
async function noteWaiting({ db, step, place }: IssuingRun) {
  const syncError = step === 'concludeAgain' ? byKey('einvoice_unconfirmed_go_on') : waitingText(step);
  if (!syncError || !place) return;
  await db.transaction().execute(async (transaction) => {
    const draft = await readQueuedDraft(transaction, place);
    if (draft && isBeingIssued(draft) && draft.syncError !== syncError) await writeQueuedDraft(transaction, place, { ...draft, syncError });
  });
}

async function standingOf(state: IssuingRun): Promise<Standing> {
  const { db, row, dispatch, isConcluded, tried } = state;
  state.place = await placeOf(db, row);
  const { triedAt } = (state.place && (await readQueuedDraft(db, state.place))) ?? {};
  // What has just been sent isn't waited for twice.
  state.sentAt ??= triedAt ? performance.now() - Math.max(Date.now() - readDateTime(triedAt).getTime(), 0) : Number.NEGATIVE_INFINITY;
  return {
    row,
    dispatch,
    isConcluded,
    tried,
    hasDraft: !!state.place,
    wantsSignature: !!contextOf(row)?.doc.requireASignature,
    isRefused: state.refusedBecause !== undefined,
    isHeldBack: mayBeUnderWay({ triedAt }),
    isWorthWaiting: isConcluded && performance.now() - state.sentAt < (dispatch ? usualWay : longestWay),
  };
}

/** Invoices are entered, or come of an order that was picked. */
async function placeOf(db: IssuingRun['db'], { documentUid: key }: InvoiceRow): Promise<DraftPlace | undefined> {
  for (const context of ['generic_documents', 'picking_documents'] as const) {
    const draft = await listEntries(db, { context, key }).executeTakeFirst();
    if (draft) return { context, key, userDocId: draft.userDocId ?? undefined };
  }
}

/** In milliseconds. So long the user waits for what may come of an earlier try; after that they can turn to something else. */
const longestWay = 30_000;
/** Soon after it has got an invoice, the server has booked it. */
const usualWay = 5000;
