import { dprint } from '../reports/log.ts';
import { byKey } from '../text/texts.ts';
import { showError, showSnackBar } from './dialogs/messages.tsx';

/** Copies a text and says so. */
export async function copyToClipboard(text: string, told = byKey('copied_to_clipboard')) {
  try {
    await navigator.clipboard.writeText(text);
  } catch (error) {
    dprint('Copying failed', error);
    return showError(byKey('could_not_copy'));
  }
  showSnackBar(told);
}
