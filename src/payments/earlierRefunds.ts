import { cancellationsOf, described, documentsMadeOf, keptDrafts, type LinkedDocument } from '../documents/copying/linkedDocuments.ts';
import { readableKey } from '../documents/readableKey.ts';
import { reportError } from '../reports/reports.ts';
import { formatDateTime } from '../text/format.ts';
import { concat } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { type PaidDraft, type Payment, refused } from './paidDocument.ts';
import { type EarlierPayment, isRefundOf, paidAmount } from './terminalMessages.ts';
import { money } from './transaction.ts';

// A document can be cancelled as often as somebody asks for it, and in parts. Its payment goes back once.

/** Money that a customer has got back, or may have, because the same document was cancelled before. */
interface EarlierRefund {
  /** In cents. */
  amount: number;
  /** The terminal's answer, when the money went back to the card. Without it the app can't say how the customer got it, or whether at all. */
  response?: string;
  /** Who cancelled what, and when. */
  cancellation: string | undefined;
  /** The key of the cancellation, once the server has it. */
  acKey?: string | null;
}

/** In milliseconds. A customer waits for the money. */
const patience = 10_000;

/**
 * Checks what went back to the customer before. Answers a refusal when this much must not go back to the card too; nothing when it may, or when the
 * user wants it.
 */
export async function checkEarlierRefunds(
  draft: PaidDraft,
  amount: number,
  payment: EarlierPayment & { record: string },
): Promise<Payment | undefined> {
  const known = await refundsOnServer(draft, payment).catch((failure) => void reportError(failure));
  const unsent = (await refundsOnDevice(draft)).filter(({ response }) => !known?.some((saved) => response && saved.response === response));
  const refunds = [...(known ?? []), ...unsent];
  const onCard = refunds.filter(({ response }) => response);
  const paid = paidAmount(payment.record);
  const refunded = onCard.reduce((total, refund) => total + refund.amount, 0);
  // Some terminals don't say how much was paid.
  if (paid && refunded && refunded - amount > paid) {
    const again = await paidAgain(onCard).catch(reportError);
    if (again) return refused(byKey('customer_has_paid_again', again));
    // Goods that come back one by one are rounded each: their quantities are right.
    if (refunded - amount - paid <= onCard.length)
      return refused(byKey('card_has_less_left', money({ amount }), money({ amount: paid - refunded })));
    return refused(byKey('card_was_refunded', money({ amount: paid }), listed(onCard), money({ amount })));
  }
  if (known && !refunds.length) return;
  const question = refunds.length
    ? byKey('refund_card_again', listed(refunds), money({ amount }))
    : byKey('refund_card_unchecked', readableKey(draft.fromDocAcKey), money({ amount }));
  return (await confirm(question, { critical: true })) ? undefined : refused(byKey('card_not_refunded'));
}

/** Who cancels a refund has the customer pay once more. That payment goes back with the document that it belongs to, and only there. */
async function paidAgain(refunds: readonly EarlierRefund[]): Promise<string> {
  const payments = await cancellationsOf(
    refunds.flatMap(({ acKey }) => acKey ?? []),
    { patience },
  );
  return payments.map(described).join('\n');
}

const listed = (refunds: readonly EarlierRefund[]) =>
  refunds.map(({ amount, cancellation }) => concat([money({ amount }), cancellation], ' · ')).join('\n');

/** Nothing when the server doesn't know the cancelled document. */
async function refundsOnServer({ fromDocAcKey }: PaidDraft, payment: EarlierPayment): Promise<EarlierRefund[] | undefined> {
  const made = await documentsMadeOf(fromDocAcKey ?? '', { patience });
  return made?.flatMap((move) => refundBy(move, payment));
}

function refundBy(move: LinkedDocument, payment: EarlierPayment) {
  const { acKey, saved: { anForPay = 0, tHeMovePaymentRecords: records } = {} } = move;
  const cancellation = described(move);
  const responses = records?.flatMap((record) => record?.paymentResponse ?? []) ?? [];
  const onCard = responses.filter((response) => isRefundOf(response, payment));
  if (onCard.length) return onCard.map((response): EarlierRefund => ({ amount: -paidAmount(response), response, cancellation, acKey }));
  return anForPay < 0 ? [{ amount: Math.round(-anForPay * 100), cancellation }] : [];
}

/** By documents that the server doesn't have yet, or has refused. */
async function refundsOnDevice({ uid, fromDocAcKey }: PaidDraft): Promise<EarlierRefund[]> {
  if (!fromDocAcKey) return [];
  const cancellations = (await keptDrafts(uid)).filter((draft) =>
    [draft.fromDocAcKey, ...(draft.fromDocAcKeys ?? [])].includes(fromDocAcKey),
  );
  return cancellations.flatMap(({ cardPayment: { paid, asked } = {} }) => {
    const refund = paid ?? asked;
    if (!refund || refund.amount >= 0) return [];
    const cancellation = concat([byKey('cancellation_on_this_device'), formatDateTime(refund.time.replace(',', '.'))], ' · ');
    return { amount: -refund.amount, response: paid?.response, cancellation };
  });
}
