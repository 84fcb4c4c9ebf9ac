import { printTicket } from '../../printing/printTicket.tsx';
import type { DocumentType, User } from '../../session/user.ts';
import { documentTypes } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showInfo } from '../../ui/dialogs/messages.tsx';
import type { SavedDocument } from './kinds.ts';

/** What the customer gets of a saved document. False: not all of it came out, and the user knows why. */
export async function giveOut(saved: SavedDocument, type: DocumentType, user: User): Promise<boolean> {
  const outputs = typeOf(saved, type, user);
  if (!outputs) return true;
  const isPrinted = !outputs.documentOnCreateMakeBluetoothPrint || (await printCopies(saved, outputs, user));
  if (outputs.requireASignature || outputs.documentOnCreateMakeA4Print || outputs.documentOnCreateMakePDF)
    await showInfo(byKey('signature_and_pdf_not_available_yet'));
  return isPrinted;
}

/** The ERP can book a document as one of another type, whose settings hold then. */
const typeOf = ({ docType }: SavedDocument, type: DocumentType, user: User) =>
  !docType || type.type === docType ? type : documentTypes(user).find((other) => other.type === docType);

async function printCopies(saved: SavedDocument, type: DocumentType, user: User): Promise<boolean> {
  const ticket = saved.ticket?.({ type, user });
  if (!ticket) return false;
  const copies = type.bluetoothPrintCopiesNumber;
  for (let copy = 1; ; copy++) {
    if (!(await printTicket(ticket))) return false;
    if (copy >= copies || !(await confirm(byKey('continue_printing_nth', copy + 1, copies)))) return true;
  }
}
