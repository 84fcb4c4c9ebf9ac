import type { CardPayment } from '../documents/drafts/cardPayment.ts';
import type { DocumentType } from '../session/user.ts';
import { byKey } from '../text/texts.ts';

/** What somebody pays for: an open document, a picking … */
export interface PaidDocument {
  readonly type: Pick<DocumentType, 'cardPaymentProvider'>;
  readonly draft: { readonly cardPayment?: CardPayment; readonly acPayMethodPaymentType?: string };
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

/**
 * Sees to it that the customer has paid exactly this by card, or nothing when the document isn't paid by card. Call it at each conclusion: an
 * earlier payment counts, and one that no longer fits is refunded first, after a question.
 */
export async function settlePayment({ type, draft }: PaidDocument, _due: Due): Promise<Payment> {
  const isByCard = type.cardPaymentProvider && type.cardPaymentProvider !== 'NONE' && draft.acPayMethodPaymentType === 'K';
  return isByCard ? { state: 'refused', message: byKey('not_available_yet') } : { state: 'paid' };
}

/** Before a draft is discarded: what was paid for it goes back, after a question. False when the draft must stay. */
export async function refundPayment({ draft }: PaidDocument): Promise<boolean> {
  return !draft.cardPayment;
}
