import { printPage } from '../device/printers/print.ts';
import { printTicket } from '../printing/printTicket.ts';
import { testTicket } from '../printing/testTicket.ts';
import { failureText } from '../server/failure.ts';
import { currentUser } from '../session/session.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';

export const printTestTicket = () => printTicket(testTicket(currentUser()?.companySettings?.pantheonCompanyImage));

export async function printA4TestPage() {
  try {
    await withOverlay(() => printPage('<h1>Test print</h1>'));
  } catch (error) {
    await showError(failureText(error));
  }
}
