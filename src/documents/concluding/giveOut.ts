import type { PdfSettings } from '../../pdf/a4.ts';
import { documentPdf } from '../../pdf/documentPdf.ts';
import { printPdf } from '../../pdf/printPdf.ts';
import { printTicket } from '../../printing/printTicket.tsx';
import { reportError } from '../../reports/reports.ts';
import { failureText } from '../../server/failure.ts';
import type { DocumentType, User } from '../../session/user.ts';
import { documentTypes } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import type { SavedDocument } from './concludedKinds.ts';
import { haveSigned, isSignedOnScreen } from './signing.ts';

type Settings = PdfSettings & { user: User };

/** Gives the customer the papers of a saved document. Whatever goes wrong with them, the document is saved. */
export async function giveOutSaved(saved: SavedDocument, type: DocumentType, user: User): Promise<void> {
  const isGivenOut = await (saved.isEInvoice ? giveOutEInvoice : giveOut)(saved, type, user).catch((error) => {
    reportError(error);
    return false;
  });
  if (!isGivenOut) await showInfo(byKey('document_saved_printing_error'));
}

/** It is signed already, and its PDF is there: that comes first. */
async function giveOutEInvoice(saved: SavedDocument, type: DocumentType, user: User): Promise<boolean> {
  const wantsView = type.documentOnCreateMakePDF && !type.requireASignature;
  const failure = await showPaper(saved, { type: { ...type, documentOnCreateMakePDF: wantsView }, user }).catch((error: Error) => error);
  if (failure) reportError(failure);
  return (await printTickets(saved, { type, user })) && !failure;
}

/** What the customer signs and gets of a document that was just concluded. False: not all of it came out. */
async function giveOut(saved: SavedDocument, type: DocumentType, user: User): Promise<boolean> {
  const outputs = typeOf(saved, type, user);
  if (!outputs) return true;
  const settings = { type: outputs, user };
  const signed = isSignedOnScreen(outputs) ? await haveSigned(saved, settings) : undefined;
  // What the server has was signed before the document was changed.
  return printOut({ ...saved, signedCopy: undefined, ...signed }, { ...settings, signature: signed?.signature });
}

/** The ERP can book a document as one of another type, whose settings hold then. */
const typeOf = ({ docType }: SavedDocument, type: DocumentType, user: User) =>
  !docType || type.type === docType ? type : documentTypes(user).find((other) => other.type === docType);

/** Gives out a document's receipt and A4 paper, as its type wants them. Answers whether the receipt came out. */
export async function printOut(saved: SavedDocument, settings: Settings): Promise<boolean> {
  const isPrinted = await printTickets(saved, settings);
  await showPaper(saved, settings);
  return isPrinted;
}

async function showPaper(saved: SavedDocument, settings: Settings): Promise<void> {
  const { documentOnCreateMakeA4Print, documentOnCreateMakePDF } = settings.type;
  if (!documentOnCreateMakeA4Print && !documentOnCreateMakePDF) return;
  const file = await withOverlay(() => documentPdf(saved, settings));
  // Nobody waits for the printer.
  if (documentOnCreateMakeA4Print) void printPdf(file).catch((error) => showError(`${byKey('print_error')}: ${failureText(error)}`));
  else await open('pdf', { name: saved.acKey, file, allowDocumentActions: !saved.isEInvoice });
}

async function printTickets(saved: SavedDocument, settings: Settings): Promise<boolean> {
  if (!settings.type.documentOnCreateMakeBluetoothPrint) return true;
  const ticket = saved.ticket?.(settings);
  if (!ticket) return false;
  const copies = settings.type.bluetoothPrintCopiesNumber;
  for (let copy = 1; ; copy++) {
    if (!(await printTicket(ticket))) return false;
    if (copy >= copies || !(await confirm(byKey('continue_printing_nth', copy + 1, copies)))) return true;
  }
}
