import { type CardTerminal, cardTerminal } from '../device/cardTerminal.ts';
import type { CardPayment, CardTransaction } from '../documents/drafts/cardPayment.ts';
import { dprint } from '../reports/log.ts';
import { inTime } from '../server/inTime.ts';
import type { DocumentType } from '../session/user.ts';
import { LocalDataError } from '../storage/trouble.ts';
import { formatMoney } from '../text/format.ts';
import { roundToCents } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { merchant } from './merchant.ts';
import { whileAtTerminal } from './terminalDialog.tsx';
import {
  approvedByUser,
  type EarlierPayment,
  earlierPayment,
  isAbout,
  type Outcome,
  outcomeOf,
  paymentRequest,
  readResponse,
  timeOfRequest,
} from './terminalMessages.ts';
import { cardToken, dropCardToken } from './token.ts';
import { nextTransactionNumber } from './transactionNumbers.ts';

/** What somebody pays for: an open document, a picking … */
export interface PaidDocument {
  readonly type: Pick<DocumentType, 'cardPaymentProvider'>;
  readonly draft: { readonly cardPayment?: CardPayment; readonly acPayMethodPaymentType?: string; readonly fromDocAcKey?: string };
  change(change: { cardPayment: CardPayment | undefined }): void;
  /** Answers when the newest state is on the disk. */
  keep(): Promise<void>;
}

/** What the customer owes. */
interface Due {
  /** The document's total, negative when he gets money back. */
  total: number;
  /** For money that goes back: what the terminal said when the cancelled document was paid (its `paymentResponse`). */
  cancelledPayment?: string | null;
}

/** How a payment ended. Whoever concludes the document shows the message, in the user's language, and stops. */
export type Payment =
  /** Also when there was nothing to do, as for a document that is paid in cash: then there is no response to send. */
  | { state: 'paid'; response?: string }
  | { state: 'refused'; message: string }
  /** Nobody knows whether the customer was charged. It stands in the draft, and the next try begins with finding out. */
  | { state: 'unclear'; message: string };

const refused = (message: string): Payment => ({ state: 'refused', message });

/**
 * Sees to it that the customer has paid exactly this by card, or nothing when the document isn't paid by card. Call it at each conclusion: an
 * earlier payment counts, and one that no longer fits is refunded first, after a question.
 */
export const settlePayment = (document: PaidDocument, { total, cancelledPayment }: Due): Promise<Payment> =>
  unlessDeviceRefuses(async () => {
    const unclear = await findOutEarlier(document);
    if (unclear) return unclear;
    const { type, draft } = document;
    const amount = isPaidByCard(document) ? Math.round(roundToCents(total) * 100) : 0;
    const paid = draft.cardPayment?.paid;
    if (paid?.amount === amount) {
      await document.keep();
      return { state: 'paid', response: paid.response };
    }
    if (paid) {
      const question = paid.amount > 0 ? 'card_total_changed' : 'card_refund_changed';
      const undone = await undo(document, paid, byKey(question, money(paid), money({ amount })));
      if (undone.state !== 'paid') return undone;
    }
    if (!amount) return { state: 'paid' };
    if (type.cardPaymentProvider !== 'SOFT_POS7_PAY_ERSTE')
      return refused(byKey('unknown_functionality_try_upgrading_the_application', type.cardPaymentProvider));
    if (amount > 0) return transact(document, amount);
    if (draft.fromDocAcKey?.trim() === '') return refused(byKey('cancelled_document_unknown'));
    const earlier = earlierPayment(cancelledPayment);
    return 'refusal' in earlier ? refused(byKey(earlier.refusal)) : transact(document, amount, earlier);
  });

/** Before a draft is discarded: what was paid for it goes back, after a question. False when the draft must stay; the user knows why. */
export async function refundPayment(document: PaidDocument): Promise<boolean> {
  const end = await unlessDeviceRefuses(async () => {
    const unclear = await findOutEarlier(document);
    const paid = document.draft.cardPayment?.paid;
    if (unclear || !paid) return unclear ?? { state: 'paid' };
    return undo(document, paid, byKey(paid.amount > 0 ? 'discards_paid_document' : 'discards_refunded_document', money(paid)));
  });
  if (end.state !== 'paid') await showError(end.message);
  return end.state === 'paid';
}

const isPaidByCard = ({ type: { cardPaymentProvider }, draft }: PaidDocument) =>
  !!cardPaymentProvider && cardPaymentProvider !== 'NONE' && draft.acPayMethodPaymentType === 'K';

const money = ({ amount }: Pick<CardTransaction, 'amount'>) => formatMoney(Math.abs(amount) / 100);

/** A payment that can't be noted doesn't begin, and a document whose payment can't be noted isn't sent. */
async function unlessDeviceRefuses(work: () => Promise<Payment>): Promise<Payment> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof LocalDataError) return refused(error.message);
    throw error;
  }
}

/** On the disk, before anything else happens. */
async function note(document: PaidDocument, cardPayment: CardPayment | undefined) {
  document.change({ cardPayment });
  if (document.draft.cardPayment !== cardPayment) throw new Error('A closed document takes no payment');
  await document.keep();
}

/** Takes money back, or charges it again, when the document no longer says so. */
async function undo(document: PaidDocument, paid: NonNullable<CardPayment['paid']>, question: string): Promise<Payment> {
  if (!(await confirm(question))) return refused(byKey('card_payment_stays', money(paid)));
  if (paid.amount < 0) return transact(document, -paid.amount);
  const earlier = earlierPayment(paid.response);
  return 'refusal' in earlier ? refused(byKey(earlier.refusal)) : transact(document, -paid.amount, earlier);
}

/** One transaction at the terminal. What it gives back is an earlier payment. */
async function transact(document: PaidDocument, amount: number, earlier?: EarlierPayment): Promise<Payment> {
  const terminal = await cardTerminal.find();
  if (!terminal) return refused(byKey('no_card_terminal'));
  if (navigator.onLine === false) return refused(byKey('card_payments_not_available_offline'));
  const asking = await merchant();
  if ('refusal' in asking) return refused(byKey(asking.refusal));

  for (let isRetry = false; ; isRetry = true) {
    const token = await withOverlay(cardToken);
    if ('refusal' in token) return refused(token.refusal);
    const asked = { number: earlier?.number ?? (await nextTransactionNumber()), amount, time: timeOfRequest(new Date()) };
    await noteAsked(document, asked);
    const request = JSON.stringify(paymentRequest(asked, asking, token.idToken, earlier?.guid));
    const outcome = await outcomeAt(terminal, asked, request);
    if (!outcome) return stillUnclear(asked);
    await note(document, afterOutcome(document.draft.cardPayment, outcome));
    if (outcome.isApproved) return { state: 'paid', response: outcome.response };
    if (outcome.isTokenRefused) dropCardToken();
    if (!outcome.isTokenRefused || isRetry) return refused(outcome.message);
  }
}

async function noteAsked(document: PaidDocument, asked: CardTransaction) {
  const before = document.draft.cardPayment;
  try {
    await note(document, { ...before, asked });
  } catch (error) {
    // Nobody has asked the terminal.
    document.change({ cardPayment: before });
    throw error;
  }
}

/** What stays with the draft once somebody knows what became of the transaction. */
function afterOutcome({ paid, asked }: CardPayment = {}, outcome: Outcome): CardPayment | undefined {
  if (!asked || !outcome.isApproved) return paid && { paid };
  return paid ? undefined : { paid: { ...asked, response: outcome.response } };
}

const stillUnclear = (asked: CardTransaction): Payment => ({ state: 'unclear', message: byKey('_softpos_unknown_error', money(asked)) });

/** What became of a transaction that the last try left open; a `Payment` when nobody knows even now. */
async function findOutEarlier(document: PaidDocument): Promise<Payment | undefined> {
  const asked = document.draft.cardPayment?.asked;
  if (!asked) return;
  const outcome = await findOut(await cardTerminal.find(), asked);
  if (!outcome) return stillUnclear(asked);
  await note(document, afterOutcome(document.draft.cardPayment, outcome));
}

async function outcomeAt(terminal: CardTerminal, asked: CardTransaction, request: string): Promise<Outcome | undefined> {
  // An answer that comes late, while the user is asked, knows more than he does.
  const told: { outcome?: Outcome } = {};
  await whileAtTerminal(asked.amount, async () => {
    // What a terminal says may tell of the customer's card: only that it said something is logged.
    const answer = await terminal.startPayment(request).catch((error) => void dprint('Card terminal failed:', error?.name));
    told.outcome = answer === undefined ? undefined : outcomeOf(readResponse(answer));
    dprint('Card transaction', asked.number, 'approved:', told.outcome?.isApproved);
  });
  const found = told.outcome ?? (await findOut(terminal, asked));
  return told.outcome ?? found;
}

/** In milliseconds. The terminal only has to look. */
const patience = 10_000;

/** From the terminal, else from the user. Nothing when neither can say. */
async function findOut(terminal: CardTerminal | undefined, asked: CardTransaction): Promise<Outcome | undefined> {
  const last = await withOverlay(() => inTime(lastTransaction(terminal), patience));
  const outcome = last && isAbout(last, asked) ? outcomeOf(last) : undefined;
  if (outcome) return outcome;
  const isDone = await confirm(byKey(asked.amount < 0 ? 'was_card_refunded' : 'was_card_charged', money(asked)), { critical: true });
  if (isDone === undefined) return;
  return isDone ? approvedByUser(asked) : { isApproved: false, message: byKey('_softpos_platform_error') };
}

const lastTransaction = async (terminal: CardTerminal | undefined) =>
  terminal
    ?.lastTransactionInfo()
    .then(readResponse)
    .catch(() => undefined);
