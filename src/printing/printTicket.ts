import { dprint } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { failureText } from '../server/failure.ts';
import { currentUser } from '../session/session.ts';
import { byKey } from '../text/texts.ts';
import { withOverlay } from '../ui/overlay.ts';
import { pickReceiptPrinter } from './pickReceiptPrinter.ts';
import { drivers } from './printers/drivers.ts';
import { receiptPrinter } from './printers/receiptPrinter.ts';
import { chooseWireless, wirelessPrinters } from './printers/wirelessPrinters.ts';
import { operationsOf, type Ticket } from './ticket.ts';
import { type PrintTrouble, untilPrinted } from './untilPrinted.tsx';

/**
 * Prints a ticket on the user's receipt printer, and answers whether it came out. When it didn't, the user knows why, and doesn't want to try
 * again: where several tickets are printed, this ends it. `title` is for `untilPrinted`.
 */
export const printTicket = (ticket: Ticket, title?: string): Promise<boolean> => untilPrinted(triesOf(ticket), title);

/** Each try takes the printer that the user has at that moment. A ticket that broke off is worth nothing: all of it prints again. */
function triesOf(ticket: Ticket): () => Promise<PrintTrouble | undefined> {
  return async () => {
    const printer = receiptPrinter(currentUser()?.mobileSettings);
    if (!printer) return { text: byKey('printer_not_selected_for_print'), choosePrinter: pickReceiptPrinter, lacksPrinter: true };
    const { mode, address, name } = printer;
    const wireless = wirelessPrinters[mode];
    // After a restart the browser doesn't know the printer any more. Its chooser opens only after a tap: so there is a button to tap.
    if (wireless && !(await wireless.knows(address))) {
      const choosePrinter = () => chooseWireless(wireless, address);
      return { text: byKey('printer_forgotten_by_browser', name), choosePrinter, lacksPrinter: true };
    }
    let print: () => Promise<unknown>;
    try {
      print = await withOverlay(() => drivers[mode](operationsOf(ticket(printer.paper)), printer));
    } catch (error) {
      reportError(error);
      return { text: `${byKey('print_error')}: ${failureText(error)}` };
    }
    try {
      await withOverlay(print);
    } catch (error) {
      dprint('Printing failed', error);
      return { text: byKey('print_error_try_again'), choosePrinter: pickReceiptPrinter };
    }
  };
}
