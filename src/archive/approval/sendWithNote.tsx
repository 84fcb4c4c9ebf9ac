import { suffix } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import type { Verdict } from './verdict.ts';

/**
 * Asks for the note to a verdict on the document with this name, and has it sent. After a failure, when `send` answers nothing, the note stays open to
 * be sent again. Answers what the last try did, also when the user has closed the note before it ended.
 */
export async function sendWithNote<Outcome>(
  verdict: Verdict,
  name: string | undefined,
  send: (note: string) => Promise<Outcome | undefined>,
) {
  let last: Promise<Outcome | undefined> | undefined;
  const hint = byKey(verdict === 'confirm' ? 'enter_confirmation_note' : 'enter_rejection_message');
  await showManualInputDialog(suffix(hint, name), {
    hint,
    lines: 5,
    bottomTextLabel: verdict,
    onConfirm: async (note) => {
      last = send(note);
      return (await last) !== undefined;
    },
  });
  return last;
}
