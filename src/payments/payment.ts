import type { CardPayment } from '../documents/drafts/cardPayment.ts';
import { LocalDataError } from '../storage/trouble.ts';
import type { Refusal } from '../text/refusal.ts';
import { roundToCents } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError } from '../ui/dialogs/messages.tsx';
import { type PaidDocument, type Payment, refused } from './paidDocument.ts';
import { type EarlierPayment, earlierPayment, paidAmount } from './terminalMessages.ts';
import { findOutEarlier, money, transact } from './transaction.ts';

/** What the customer owes. */
interface Due {
  /** The document's total, negative when he gets money back. */
  total: number;
  /** For money that goes back: what the terminal said when the cancelled document was paid (its `paymentResponse`). */
  cancelledPayment?: string | null;
  /** The same of a document that this one replaces: it is paid already. */
  replacedPayment?: string | null;
}

/**
 * Sees to it that the customer has paid exactly this by card, or nothing when the document isn't paid by card. Call it at each conclusion: an
 * earlier payment counts, and one that no longer fits is refunded first, after a question.
 */
export const settlePayment = (document: PaidDocument, { total, cancelledPayment, replacedPayment }: Due): Promise<Payment> =>
  unlessDeviceRefuses(async () => {
    const unclear = await findOutEarlier(document);
    if (unclear) return unclear;
    const { type, draft } = document;
    const amount = isPaidByCard(document) ? Math.round(roundToCents(total) * 100) : 0;
    if (replacedPayment) {
      const before = paidAmount(replacedPayment);
      const isSame = before === amount;
      return isSame
        ? { state: 'paid', response: replacedPayment }
        : refused(byKey('replaced_document_was_paid', money({ amount: before })));
    }
    const paid = draft.cardPayment?.paid;
    if (paid?.amount === amount) {
      await document.keep();
      return { state: 'paid', response: paid.response };
    }
    if (amount && type.cardPaymentProvider !== 'SOFT_POS7_PAY_ERSTE')
      return refused(byKey('unknown_functionality_try_upgrading_the_application', type.cardPaymentProvider));
    const earlier = amount < 0 ? paymentBehind(draft, amount, cancelledPayment) : undefined;
    if (earlier && 'refusal' in earlier) return refused(byKey(earlier.refusal, ...(earlier.values ?? [])));
    if (paid) {
      const question = paid.amount > 0 ? 'card_total_changed' : 'card_refund_changed';
      const undone = await undo(document, paid, byKey(question, money(paid), money({ amount })));
      if (undone.state !== 'paid') return undone;
    }
    if (!amount) return { state: 'paid' };
    return transact(document, amount, earlier);
  });

/** The payment from which this much goes back. */
function paymentBehind({ fromDocAcKey }: PaidDocument['draft'], amount: number, record: Due['cancelledPayment']): EarlierPayment | Refusal {
  if (fromDocAcKey?.trim() === '') return { refusal: 'cancelled_document_unknown' };
  const earlier = earlierPayment(record);
  if ('refusal' in earlier) return earlier;
  const paid = paidAmount(record ?? '');
  // Some terminals don't say how much it was.
  return paid && -amount > paid
    ? { refusal: 'card_refund_exceeds_payment', values: [money({ amount }), money({ amount: paid })] }
    : earlier;
}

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

/** A payment that can't be noted doesn't begin, and a document whose payment can't be noted isn't sent. */
async function unlessDeviceRefuses(work: () => Promise<Payment>): Promise<Payment> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof LocalDataError) return refused(error.message);
    throw error;
  }
}

/** Takes money back, or charges it again, when the document no longer says so. */
async function undo(document: PaidDocument, paid: NonNullable<CardPayment['paid']>, question: string): Promise<Payment> {
  if (!(await confirm(question))) return refused(byKey('card_payment_stays', money(paid)));
  if (paid.amount < 0) return transact(document, -paid.amount);
  const earlier = earlierPayment(paid.response);
  return 'refusal' in earlier ? refused(byKey(earlier.refusal)) : transact(document, -paid.amount, earlier);
}
