import { showError } from '../ui/dialogs/messages.tsx';
import { failureText, StaleAnswer } from './failure.ts';

/** The answer of an operation that leaves its failures to the caller. After a failure it is nothing, and the user has read why. */
export async function loaded<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load();
  } catch (failure) {
    if (!(failure instanceof StaleAnswer)) await showError(failureText(failure));
  }
}
