import { showError } from '../ui/dialogs/messages.tsx';
import { failureText } from './failure.ts';

/** What an operation answers that shows no failure by itself; nothing when it failed, and the user knows why. */
export async function loaded<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load();
  } catch (failure) {
    await showError(failureText(failure));
  }
}
