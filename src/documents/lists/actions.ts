import { VerifyDocumentMutation } from '../../moves/moves.generated.ts';
import { receiptPrinter } from '../../printing/printers/receiptPrinter.ts';
import { printTicket } from '../../printing/printTicket.ts';
import type { Ticket } from '../../printing/ticket.ts';
import { handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { type DocumentType, type DocumentTypePair, documentTypes } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showToast } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import type { SavedDocument } from '../concluding/concludedKinds.ts';
import { documentTypeTitle } from '../documentTypes.ts';
import { type CreateFrom, createFrom } from '../editor/opening/createFrom.ts';
import { canBecome, functionalityGroup } from '../functionalities.ts';
import type { DocumentAction, ListedDocument } from './kind.ts';
import { type Listing, mayBecome, type Parties, typeOf } from './listing.ts';

// The actions on a document in its list. Each kind of document chooses from them.

type Fetch = (acKey: string) => Promise<SavedDocument>;

export const hasReceiptPrinter = ({ user }: Listing) => !!receiptPrinter(user?.mobileSettings);

export const printReceipt = (document: ListedDocument, list: Listing, fetch: Fetch): DocumentAction => ({
  id: 'print_to_bluetooth_printer',
  run: () => printDocument(document, list, fetch),
});

/** Prints a document's ticket as the server has it now. False: it didn't come out, and the user knows why. */
export async function printDocument(document: ListedDocument, list: Listing, fetch: Fetch): Promise<boolean> {
  const ticket = await ticketOf(document, list, fetch);
  return !!ticket && printTicket(ticket);
}

/** A document's ticket as the server has it now. Nothing when it could not be read, which the user knows then. */
export async function ticketOf({ acKey }: ListedDocument, list: Listing, fetch: Fetch): Promise<Ticket | undefined> {
  const { user } = list;
  if (!acKey || !user) return;
  const saved = await withOverlay(() => loaded(() => fetch(acKey)));
  return saved?.ticket?.({ type: typeOf({ acDocType: saved.docType }, list), user });
}

/**
 * The new document that the user came for: of the type to which the list leads, by the pair or the link that led them here. A list that leads nowhere
 * may have the pair by which its own documents were made.
 */
export const creation = ({ to, pair, link, modifierChar }: Listing, sources: Pick<CreateFrom, 'from' | 'acKeys'>): CreateFrom => ({
  ...sources,
  to,
  pair: to && pair,
  modifierChar,
  using: to && (pair ?? link)?.functionality,
});

const purposes = {
  cancel_document: { negateValues: true },
  modify_document: { updateExisting: true },
  repeat_document: { isRepeated: true },
};

type Purpose = keyof typeof purposes;

/** New documents that take back, replace or repeat one, for the same customer. */
export function again(document: ListedDocument, list: Listing, offered: readonly Purpose[]): DocumentAction[] {
  const from = typeOf(document, list);
  // An order is taken back by an order, also where people look for those that they want to pick or bill.
  const listFor = (purpose: Purpose) => (purpose === 'cancel_document' ? { ...list, to: undefined } : list);
  const start = async (purpose: Purpose) => {
    const isSecond = purpose === 'modify_document' && !replaces(from, list.to);
    if (isSecond && !(await confirm(byKey('modifying_makes_second_document')))) return false;
    const flags = isSecond ? { isSecond } : purposes[purpose];
    return createFrom({ ...creation(listFor(purpose), { from, acKeys: [document.acKey ?? ''] }), ...flags, preserveParties: true });
  };
  return offered.map((id) => ({ id, when: !!listFor(id).to?.create || !!list.types[0]?.create, run: () => start(id), changes: true }));
}

/** Whether a new document can take the place of another one: only a goods move can, and only of the same kind. */
const replaces = (from: DocumentType, to = from) => functionalityGroup(from) === 'Move' && from.functionality === to.functionality;

/** The actions that copy a document into other types. The user's own pairs say into which. */
export function copies(
  document: ListedDocument,
  list: Listing,
  { parties = {}, verb = 'copy_into' }: { parties?: Parties; verb?: 'copy_into' | 'create' },
): DocumentAction[] {
  const from = typeOf(document, list);
  const ofType = (pair: DocumentTypePair | null): pair is DocumentTypePair => pair?.fromId === from.id && pair.functionality === 'COPY';
  return (list.user?.documentTypePairs?.filter(ofType) ?? []).flatMap((pair) => {
    const to = documentTypes(list.user).find(({ id }) => id === pair.toId);
    if (!to || !canBecome(from, to) || !mayBecome(parties, pair, list.user)) return [];
    const run = () => createFrom({ from, acKeys: [document.acKey ?? ''], to, pair, using: 'COPY' });
    const label = byKey(verb, documentTypeTitle(to, list.user?.mobileSettings));
    return { id: 'copy_into', label, run, changes: true };
  });
}

export const verify = ({ acKey }: ListedDocument, { settings }: Listing): DocumentAction => ({
  id: 'verify_document',
  when: !!settings.allowManualVerifyFromDocumentOverview,
  changes: true,
  run: async () => {
    await handledMutation(VerifyDocumentMutation, { acKey: acKey ?? '', documentId: settings.id }, { mustBeDone: true });
    showToast(byKey('document_verified'));
  },
});
