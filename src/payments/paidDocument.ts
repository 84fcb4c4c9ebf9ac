import type { CardPayment } from '../documents/drafts/cardPayment.ts';
import type { DocumentType } from '../session/user.ts';
import { LocalDataError } from '../storage/trouble.ts';

/** The part of a draft that tells of its payment. */
export interface PaidDraft {
  readonly uid?: string;
  readonly cardPayment?: CardPayment;
  readonly acPayMethodPaymentType?: string;
  readonly fromDocAcKey?: string;
}

/** The open document that a customer pays, as far as paying goes. */
export interface PaidDocument {
  readonly type: Pick<DocumentType, 'cardPaymentProvider' | 'functionality' | 'acType'>;
  now(): PaidDraft;
  change(change: { cardPayment: CardPayment | undefined }): void;
  /** Answers when the newest state is on the disk. */
  keep(): Promise<void>;
}

/** How a payment ended. With a message, in the user's language, the document isn't concluded, and the user reads it. */
export type Payment =
  /** Also when there was nothing to do, as for a document that is paid in cash: then there is no response to send. */
  | { state: 'paid'; response?: string }
  | { state: 'refused'; message: string }
  /** Nobody knows whether the customer was charged. It stands in the draft, and the next try begins with finding out. */
  | { state: 'unclear'; message: string };

export const refused = (message: string): Payment => ({ state: 'refused', message });

/** A payment that can't be noted doesn't begin, and a document whose payment can't be noted isn't sent. */
export async function unlessDeviceRefuses(work: () => Promise<Payment>): Promise<Payment> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof LocalDataError) return refused(error.message);
    throw error;
  }
}
