import { databaseCopy } from '../files/databaseCopy.ts';
import { AddSavedFileMutation } from '../files/savedFiles.generated.ts';
import { handledMutation } from '../server/handled.ts';
import { tellFailure } from '../server/tellFailure.ts';
import { inThisSession } from '../server/transport.ts';
import { formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { showManualInputDialog } from '../ui/dialogs/manualInput.tsx';
import { confirm, showError, showToast } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';

/** Sends support what the user has to say, together with the data of this device. They may close the dialog meanwhile, and read all the same that it is sent. */
export async function reportProblem() {
  await showManualInputDialog(byKey('report_a_problem'), {
    hint: byKey('report_a_problem_hint'),
    bottomText: byKey('report_a_problem_hint_under_title'),
    onConfirm: sendReport,
  });
}

async function sendReport(description: string): Promise<boolean> {
  const file = await withOverlay(() => inThisSession(databaseCopy())).catch(tellFailure);
  if (!file) return false;
  const megabytes = formatNumber(Math.max(file.data.length / 1e6, 0.1), { decimalDigits: 1 });
  if (!(await confirm(byKey('problem_report_contents', megabytes)))) return false;
  const report = { file: { ...file, description, isProblemSubmission: true } };
  try {
    const { createSavedFile } = await handledMutation(AddSavedFileMutation, report, { allowRetry: true, showUserHandlableErrors: true });
    if (createSavedFile) showToast(byKey('problem_successfully_reported'));
    else await showError(byKey('unknown_error_occurred'));
    return createSavedFile !== null;
  } catch {
    // The user has heard of it, and didn't want to try again.
    return false;
  }
}
