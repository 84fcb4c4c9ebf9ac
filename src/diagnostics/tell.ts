import { reportError } from '../reports/reports.ts';
import { failureText } from '../server/failure.ts';
import { showError } from '../ui/dialogs/messages.tsx';

/** Does something and tells why it failed: otherwise a tester would take the old result for the new one. */
export async function tell(run: () => unknown): Promise<void> {
  try {
    await run();
  } catch (error) {
    reportError(error);
    await showError(failureText(error));
  }
}
