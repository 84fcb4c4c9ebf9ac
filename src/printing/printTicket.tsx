import { dprint } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { failureText } from '../server/failure.ts';
import { currentUser } from '../session/session.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { drivers } from './printers/drivers.ts';
import { type ReceiptPrinter, receiptPrinter } from './printers/receiptPrinter.ts';
import { chooseIfForgotten } from './printers/wirelessPrinters.tsx';
import { operationsOf, type Ticket } from './ticket.ts';

/**
 * Prints a ticket on the user's receipt printer, and answers whether all copies came out. When one didn't, the user knows why, and doesn't want
 * to try again: whoever prints several tickets stops then.
 */
export async function printTicket(ticket: Ticket, { copies = 1 } = {}): Promise<boolean> {
  const printer = receiptPrinter(currentUser()?.mobileSettings);
  if (!printer) {
    await showError(byKey('printer_not_selected_for_print'));
    return false;
  }
  const print = await withOverlay(() => prepare(ticket, printer));
  if (!print || !(await chooseIfForgotten(printer))) return false;
  for (let copy = 0; copy < copies; copy++) if (!(await untilPrinted(print))) return false;
  return true;
}

async function prepare(ticket: Ticket, printer: ReceiptPrinter) {
  try {
    return await drivers[printer.mode](operationsOf(ticket(printer.paper)), printer);
  } catch (error) {
    reportError(error);
    await showError(`${byKey('print_error')}: ${failureText(error)}`);
  }
}

/** A ticket that broke off is worth nothing: all of it prints again. */
async function untilPrinted(print: () => Promise<unknown>): Promise<boolean> {
  for (;;) {
    try {
      await withOverlay(print);
      return true;
    } catch (error) {
      dprint('Printing failed', error);
      if (!(await confirm(byKey('print_error_try_again')))) return false;
    }
  }
}
