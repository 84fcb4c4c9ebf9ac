import { type CardTerminal, cardTerminal } from '../device/cards/cardTerminal.ts';
import type { CardPayment, CardTransaction } from '../documents/drafts/cardPayment.ts';
import { dprint } from '../reports/log.ts';
import { inTime } from '../server/inTime.ts';
import { formatMoney } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showInfo } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { merchant } from './merchant.ts';
import { type PaidDocument, type Payment, refused } from './paidDocument.ts';
import { waitAtTerminal } from './terminalDialog.tsx';
import {
  answers,
  approvedByUser,
  type EarlierPayment,
  isAbout,
  outcomeOf,
  paymentRequest,
  readResponse,
  type TransactionOutcome,
  timeOfRequest,
} from './terminalMessages.ts';
import { cardToken, dropCardToken } from './token.ts';
import { takeTransactionNumber } from './transactionNumbers.ts';

export const money = ({ amount }: Pick<CardTransaction, 'amount'>) => formatMoney(Math.abs(amount) / 100);

/**
 * One transaction at the terminal. What it gives back is an earlier payment. `undone` is the payment that the document had when somebody decided to take it
 * back; without it, the document had none.
 */
export async function transact(
  document: PaidDocument,
  amount: number,
  earlier?: EarlierPayment,
  undone?: CardPayment['paid'],
): Promise<Payment> {
  const terminal = await cardTerminal.find();
  if (!terminal) return refused(byKey('no_card_terminal'));
  if (navigator.onLine === false) return refused(byKey('card_payments_not_available_offline'));
  const asking = await merchant();
  if ('refusal' in asking) return refused(byKey(asking.refusal));

  for (let isRetry = false; ; isRetry = true) {
    const token = await withOverlay(cardToken);
    if ('refusal' in token) return refused(token.refusal);
    const asked = { number: earlier?.number ?? (await takeTransactionNumber()), amount, time: timeOfRequest(new Date()) };
    const { paid } = document.now().cardPayment ?? {};
    // The terminal has approved an earlier try since then.
    if (paid !== undone) return paid ? refused(byKey('card_payment_stays', money(paid))) : { state: 'paid' };
    await noteAsked(document, asked);
    const request = JSON.stringify(paymentRequest(asked, asking, token.idToken, earlier?.guid));
    const answer = askTerminal(terminal, asked, request);
    const outcome = await learnOutcome(answer, terminal, asked);
    if (outcome) await note(document, withOutcome(document.now().cardPayment, outcome));
    if (outcome?.isApproved) return { state: 'paid', response: outcome.response };
    void answer.then((late) => (late && late !== outcome ? takeLate(document, undone, asked, late) : undefined));
    if (!outcome) return stillUnclear(asked);
    if (outcome.isTokenRefused) dropCardToken();
    if (!outcome.isTokenRefused || isRetry) return refused(outcome.message);
  }
}

/** On the disk, before anything else happens. */
async function note(document: PaidDocument, cardPayment: CardPayment | undefined) {
  document.change({ cardPayment });
  if (document.now().cardPayment !== cardPayment) throw new Error('A closed document takes no payment');
  await document.keep();
}

async function noteAsked(document: PaidDocument, asked: CardTransaction) {
  const before = document.now().cardPayment;
  try {
    await note(document, { ...before, asked });
  } catch (error) {
    // Nobody has asked the terminal.
    document.change({ cardPayment: before });
    throw error;
  }
}

/** A draft's card payment, once somebody knows how the transaction has ended. */
function withOutcome({ paid, asked }: CardPayment = {}, outcome: TransactionOutcome): CardPayment | undefined {
  if (!asked || !outcome.isApproved) return paid && { paid };
  return paid ? undefined : { paid: { ...asked, response: outcome.response } };
}

const stillUnclear = (asked: CardTransaction): Payment => ({ state: 'unclear', message: byKey('_softpos_unknown_error', money(asked)) });

/** Finds out how a transaction has ended that the last try left open. Answers a `Payment` when nobody knows even now. */
export async function findOutEarlier(document: PaidDocument): Promise<Payment | undefined> {
  const asked = document.now().cardPayment?.asked;
  if (!asked) return;
  const outcome = await findOut(await cardTerminal.find(), asked);
  if (!outcome) return stillUnclear(asked);
  await note(document, withOutcome(document.now().cardPayment, outcome));
}

/** Starts a transaction. The terminal's answer may tell of the customer's card, so the log hears only whether it approved. */
async function askTerminal(terminal: CardTerminal, asked: CardTransaction, request: string): Promise<TransactionOutcome | undefined> {
  const answer = await terminal.startPayment({ softpos_ecr: request }).catch((error) => void dprint('Card terminal failed:', error?.name));
  const response = readResponse(answer ?? '');
  const outcome = response && answers(response, asked) ? outcomeOf(response) : undefined;
  dprint('Card transaction', asked.number, 'approved:', outcome?.isApproved);
  return outcome;
}

/** Waits for the terminal, and asks the user when it is silent. An answer that comes meanwhile counts more than the user's. */
async function learnOutcome(answer: Promise<TransactionOutcome | undefined>, terminal: CardTerminal, asked: CardTransaction) {
  const told: { outcome?: TransactionOutcome } = {};
  const answered = answer.then((outcome) => {
    told.outcome = outcome;
  });
  await waitAtTerminal(asked.amount, answered);
  const found = told.outcome ?? (await findOut(terminal, asked));
  return told.outcome ?? found;
}

/**
 * A customer may still be charged after the user has given up. It counts, unless the document has gone on meanwhile: its payment isn't the one that was
 * to be `undone`, or another transaction is under way. Then the user must see to it. Of one that was settled without a card they hear too, since it
 * may be on its way; it may also come back refused.
 */
async function takeLate(document: PaidDocument, undone: CardPayment['paid'], asked: CardTransaction, late: TransactionOutcome) {
  const { cardPayment } = document.now();
  const isSettled = !!cardPayment && !cardPayment.paid && !cardPayment.asked;
  // The mark stays for another try, which may still be approved.
  if (isSettled && !late.isApproved) return;
  const isNoted =
    cardPayment?.paid === undone &&
    (cardPayment?.asked ?? asked) === asked &&
    (await note(document, withOutcome({ paid: undone, asked }, late)).then(
      () => true,
      () => false,
    ));
  if (!late.isApproved) return;
  if (isSettled || !isNoted) await showError(byKey('card_charged_late', money(asked)));
  // Whoever keeps the document and enters it anew would charge the customer twice.
  else if (document.now().cardPayment) await showInfo(byKey('card_payment_stays', money(asked)));
}

/** In milliseconds. The terminal only has to look. */
const patience = 10_000;

/** From the terminal, else from the user. Nothing when neither can say. */
async function findOut(terminal: CardTerminal | undefined, asked: CardTransaction): Promise<TransactionOutcome | undefined> {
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
