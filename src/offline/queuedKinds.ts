import { AddQOJInvoiceMutation, CreateMoveFromAnotherDocumentMutation } from '../documents/createDocument.generated.ts';
import { handledMutation, unnoticed } from '../server/handled.ts';
import { type AskedLists, sentBerthInvoices, sentBills } from './lostAnswers/arrivedDocuments.ts';
import { type Outcome, type Try, whatCameOf } from './lostAnswers/earlierTries.ts';
import type { QueuedDraft, QueuePlace } from './queuedRows.ts';

/** A kind of document, as far as the queue treats it in its own way. */
interface QueuedKind {
  /** Answers the key that the server gave the document. */
  send(draft: QueuedDraft, patience: number): Promise<string | null | undefined>;
  /** Looks for a document that may have arrived before, when only the answer got lost. */
  whatCameOf(tried: Try<QueuedDraft>, lists: AskedLists): Promise<Outcome<unknown>>;
}

export const queuedKinds: Record<QueuePlace['context'], QueuedKind> = {
  qoj_invoices: {
    async send({ triedSubmitting: invoice, docId }, patience) {
      if (!invoice || docId === undefined) throw new Error('Nothing to send');
      const { submitQOJInvoice } = await handledMutation(AddQOJInvoiceMutation, { invoice, docType: docId }, { ...unnoticed, patience });
      return submitQOJInvoice;
    },
    whatCameOf: (tried, lists) => whatCameOf(sentBerthInvoices(lists), tried),
  },
  generic_documents: {
    async send({ triedSubmittingGeneric: dto }, patience) {
      if (!dto) throw new Error('Nothing to send');
      const { createMoveFromAnotherDocument } = await handledMutation(
        CreateMoveFromAnotherDocumentMutation,
        { dto },
        { ...unnoticed, patience },
      );
      return createMoveFromAnotherDocument?.acKey;
    },
    whatCameOf: (tried, lists) => whatCameOf(sentBills(lists), tried),
  },
};
