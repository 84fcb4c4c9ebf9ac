import { type SentDocument, sentMoves, sentOrders, sentWoexDocuments } from '../../offline/lostAnswers/arrivedDocuments.ts';
import type { SentKind } from '../../offline/lostAnswers/earlierTries.ts';
import type { QueuePlace } from '../../offline/queuedRows.ts';
import type { A4Paper, PdfSettings } from '../../pdf/a4.ts';
import { askForPrintable } from '../../printing/papers/corrections.ts';
import { THeOrderPDFQuery } from '../../printing/papers/printedOrder.generated.ts';
import { THfWoexPDFQuery } from '../../printing/papers/printedWoex.generated.ts';
import type { Ticket } from '../../printing/ticket.ts';
import { moveTicket } from '../../printing/tickets/moveTicket.ts';
import { orderTicket } from '../../printing/tickets/orderTicket.ts';
import type { TicketSettings } from '../../printing/tickets/parts.ts';
import { woexTicket } from '../../printing/tickets/woexTicket.ts';
import { NoAnswer } from '../../server/failure.ts';
import { handledMutation, handledQuery, unnoticed, unnoticedChange } from '../../server/handled.ts';
import { longPatience } from '../../server/silence.ts';
import type { CreateGenericDocumentFromAnotherDtoInput } from '../../server/types.generated.ts';
import { type SubmissionIdentity, withIdentity } from '../../session/submissionIdentity.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import {
  CreateMoveFromAnotherDocumentMutation,
  CreateOrderFromGenericDocumentMutation,
  CreateWoexFromAnotherDocumentMutation,
} from '../createDocument.generated.ts';
import type { Draft } from '../drafts/draft.ts';
import type { FunctionalityGroup } from '../functionalities.ts';
import { type Conclusion, documentFromAnotherInput, orderInput } from './documentInputs.ts';

/** A document that the server has, ready to print. */
export interface SavedDocument {
  acKey: string;
  /** The code of its type, which the ERP may have changed. */
  docType: string | null | undefined;
  /** Why it couldn't be had after the document was saved, when the server has said so. */
  failure?: string;
  /** None when it couldn't be had. */
  ticket?: (settings: TicketSettings) => Ticket;
  /** The same on A4. */
  paper?: (settings: PdfSettings) => Promise<A4Paper>;
  /** The PDF that was stored when the customer signed. */
  signedCopy?: ArrayLike<number> | null;
  /** Whether it has a fiscal number. Unknown when the document couldn't be had. */
  isNumbered?: boolean;
  /** An e-invoice: this PDF is the invoice, signed if that was wanted, and nothing can be changed about it. */
  isEInvoice?: boolean;
  /** A bill that counts though the server doesn't have it yet, `because` of what that has answered, if it has. It waits in this place. */
  unsent?: { place: QueuePlace; because?: string };
}

/** The steps of concluding that are special to a kind of document. Their caller shows the veil, and tells of failures. */
export interface ConcludedKind {
  /** Answers the key that the server gave it. */
  send(draft: Draft, conclusion: Conclusion, identity: SubmissionIdentity): Promise<string | null | undefined>;
  fetch(acKey: string): Promise<SavedDocument>;
  /** How one is found again whose answer got lost. */
  sent: SentKind<SentDocument, { acKey: string | null }>;
  /** A bill counts without the server too. */
  canBeIssuedOffline?: boolean;
}

/** A long document takes its time, and the user needn't wait for all of that. */
const saving = { ...unnoticedChange, patience: longPatience };

/** A saved goods move, ready to print. `deliveryNotes`: those behind an invoice of which the server can't tell them yet. */
export const savedMove = (saved: Awaited<ReturnType<typeof askForMove>>, deliveryNotes?: string): SavedDocument => ({
  acKey: saved.singleTHeMove?.acKey ?? '',
  docType: saved.singleTHeMove?.acDocType,
  ticket: (settings) => moveTicket(saved, settings),
  paper: async (settings) => (await import('../../pdf/documents/movePaper.ts')).movePaper(saved, settings, deliveryNotes),
  signedCopy: saved.signedDocument,
  isNumbered: truthy(saved.singleVHeMoveFiscalisation?.acHrfiskalNumber),
});

async function askForMove(ackey: string) {
  const saved = await askForPrintable(ackey, (operation, variables) => handledQuery(operation, variables, unnoticed));
  demandFound(saved.singleTHeMove);
  return saved;
}

/** A server that has only just saved a document may not find it yet. That counts as no answer. */
function demandFound(document: object | null) {
  if (!document) throw new NoAnswer(byKey('document_for_print_not_found'));
}

/** Answers the key that the server gave the document. */
export const saveMove = async (dto: CreateGenericDocumentFromAnotherDtoInput) =>
  (await handledMutation(CreateMoveFromAnotherDocumentMutation, { dto }, saving)).createMoveFromAnotherDocument?.acKey;

export const concludedKinds: Record<Exclude<FunctionalityGroup, 'Unknown'>, ConcludedKind> = {
  Move: {
    canBeIssuedOffline: true,
    send: (draft, conclusion, identity) => saveMove(withIdentity(documentFromAnotherInput(draft, conclusion), identity)),
    fetch: async (acKey) => savedMove(await askForMove(acKey)),
    sent: sentMoves,
  },
  Order: {
    async send(draft, conclusion, identity) {
      const dto = withIdentity(orderInput(draft, conclusion), identity);
      return (await handledMutation(CreateOrderFromGenericDocumentMutation, { dto }, saving)).createOrderFromGenericDocument?.acKey;
    },
    async fetch(ackey) {
      const saved = await handledQuery(THeOrderPDFQuery, { ackey }, unnoticed);
      demandFound(saved.singleTHeOrder);
      return {
        acKey: ackey,
        docType: saved.singleTHeOrder?.acDocType,
        ticket: (settings) => orderTicket(saved, settings),
        paper: async (settings) => (await import('../../pdf/documents/order.ts')).orderPdf(saved, settings),
      };
    },
    sent: sentOrders,
  },
  Woex: {
    async send(draft, conclusion, identity) {
      const dto = withIdentity(documentFromAnotherInput(draft, conclusion), identity);
      return (await handledMutation(CreateWoexFromAnotherDocumentMutation, { dto }, saving)).createWoexFromAnotherDocument?.acKey;
    },
    async fetch(ackey) {
      const saved = await handledQuery(THfWoexPDFQuery, { ackey }, unnoticed);
      demandFound(saved.singleTHfWoex);
      return {
        acKey: ackey,
        docType: saved.singleTHfWoex?.acDocType,
        ticket: (settings) => woexTicket(saved, settings),
        paper: async (settings) => (await import('../../pdf/documents/woex.ts')).woexPdf(saved, settings),
        signedCopy: saved.signedDocument,
      };
    },
    sent: sentWoexDocuments,
  },
};
