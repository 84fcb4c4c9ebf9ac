import { printTickets } from '../documents/concluding/giveOut.ts';
import { clockProblem } from '../fiscal/clockProblem.ts';
import { fiscalNow } from '../fiscal/fiscalTime.ts';
import { learnLastKey, nextKnownNumber, numberProblem } from '../offline/documentNumbers.ts';
import { findRoomForNumbers } from '../offline/numbersOnDevice.ts';
import { enqueue, sendWaiting } from '../offline/queue.ts';
import { forgetUnprinted } from '../offline/unprintedBills.ts';
import { reportError } from '../reports/reports.ts';
import { customersPatience } from '../server/silence.ts';
import type { THeMovePDFQuery } from '../server/types.generated.ts';
import { currentUser } from '../session/session.ts';
import type { DocumentType, User } from '../session/user.ts';
import { localData } from '../storage/localData.ts';
import { LocalDataError } from '../storage/trouble.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showToast } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { issuedTicket } from './berthTicket.ts';
import { invoiceInput, issuedInvoice } from './issuedInvoice.ts';
import type { OpenInvoice } from './openInvoice.ts';

/** A second tap, while the first one is still at it, must not take a number of its own. */
let isConcluding = false;

/**
 * Gives the guest the bill. The invoice waits on the device for the server, which numbers invoices as they come: so those before it go out first,
 * and its number is taken in the moment in which it is stored. True: it is out of the user's hands.
 */
export async function concludeInvoice(invoice: OpenInvoice): Promise<boolean> {
  if (isConcluding) return false;
  isConcluding = true;
  try {
    return await conclude(invoice);
  } finally {
    isConcluding = false;
  }
}

async function conclude(invoice: OpenInvoice): Promise<boolean> {
  const { type, place } = invoice;
  const user = currentUser();
  if (!user) return false;
  const { db } = localData();
  const known = await nextKnownNumber(type);
  const problem = (await clockProblem()) ?? (known && numberProblem(known));
  if (problem) {
    await showError(problem);
    return false;
  }
  const issued = await withOverlay(async () => {
    await invoice.keep();
    await findRoomForNumbers();
    await sendWaiting({ patience: customersPatience }).catch(reportError);
    await learnLastKey(type);
    // It would enter the queue of whoever has signed in meanwhile.
    if (localData().db !== db) throw new LocalDataError('closed');
    return store(invoice, user);
  });
  if (!issued) {
    const triesAgain = await confirm(byKey('document_counter_not_available_retry'));
    return triesAgain ? conclude(invoice) : false;
  }
  await printInvoice(issued, type, user);
  await forgetUnprinted(db, place).catch(reportError);
  void sendWaiting().catch(reportError);
  return true;
}

/** From this write on the invoice counts, whatever happens to its printing or sending. Nothing without a number. */
async function store(invoice: OpenInvoice, user: User): Promise<THeMovePDFQuery | undefined> {
  const { type, place } = invoice;
  const printTime = fiscalNow();
  const number = await nextKnownNumber(type, printTime);
  if (number === undefined || numberProblem(number)) return;
  const draft = { ...invoice.now(), problemAcIdent: undefined };
  const input = invoiceInput(draft, { type, printTime });
  const printable = issuedInvoice(draft, input, { type, number, printTime, user });
  await enqueue(place, {
    docId: type.id,
    docType: type.type ?? '',
    documentCounter: number,
    triedSubmitting: input,
    serverModelMimic: printable,
  });
  await invoice.close().catch(reportError);
  return printable;
}

/** As many copies as the document type wants. */
export async function printInvoice(printable: THeMovePDFQuery, type: DocumentType, user: User): Promise<void> {
  const title = byKey('invoice_x_is_issued', printable.singleVHeMoveFiscalisation?.acHrfiskalNumber);
  if (await printTickets({ ticket: (settings) => issuedTicket(printable, settings) }, { type, user, title })) showToast(title);
}
