import type { CardPayment } from '../documents/drafts/cardPayment.ts';
import type { Refusal } from '../text/refusal.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError } from '../ui/dialogs/messages.tsx';
import { type PaidDocument, type PaidDraft, type Payment, refused, unlessDeviceRefuses } from './paidDocument.ts';
import { type EarlierPayment, earlierPayment, paidAmount } from './terminalMessages.ts';
import { findOutEarlier, money, transact } from './transaction.ts';

type Paid = NonNullable<CardPayment['paid']>;

/** The total has changed since the customer paid, or it isn't paid by card any more: the first payment goes back, after a question. */
export const refundBecauseChanged = (document: PaidDocument, paid: Paid, amount: number): Promise<Payment> =>
  undo(document, paid, byKey(paid.amount > 0 ? 'card_total_changed' : 'card_refund_changed', money(paid), money({ amount })));

/** Before a draft is discarded: what was paid for it goes back, after a question. False when the draft must stay; the user knows why. */
export async function refundPayment(document: PaidDocument): Promise<boolean> {
  const end = await unlessDeviceRefuses(async () => {
    const unclear = await findOutEarlier(document);
    const paid = document.now().cardPayment?.paid;
    if (unclear || !paid) return unclear ?? { state: 'paid' };
    return undo(document, paid, byKey(paid.amount > 0 ? 'discards_paid_document' : 'discards_refunded_document', money(paid)));
  });
  if (end.state !== 'paid') await showError(end.message);
  return end.state === 'paid';
}

/** The payment of a cancelled document, from which this much goes back; or why it can't. `record` is what the terminal said of it then. */
export function refundablePayment(
  { fromDocAcKey }: PaidDraft,
  amount: number,
  record: string | null | undefined,
): EarlierPayment | Refusal {
  if (fromDocAcKey?.trim() === '') return { refusal: 'cancelled_document_unknown' };
  const earlier = earlierPayment(record);
  if ('refusal' in earlier) return earlier;
  const paid = paidAmount(record ?? '');
  // Some terminals don't say how much it was.
  return paid && -amount > paid
    ? { refusal: 'card_refund_exceeds_payment', values: [money({ amount }), money({ amount: paid })] }
    : earlier;
}

/** Takes money back, or charges it again, when the document no longer says so. */
async function undo(document: PaidDocument, paid: Paid, question: string): Promise<Payment> {
  if (!(await confirm(question))) return refused(byKey('card_payment_stays', money(paid)));
  if (paid.amount < 0) return transact(document, -paid.amount, undefined, paid);
  const earlier = earlierPayment(paid.response);
  return 'refusal' in earlier ? refused(byKey(earlier.refusal)) : transact(document, -paid.amount, earlier, paid);
}
