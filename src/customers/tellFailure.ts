import { FailedAnswer, failureText, NoAnswer, UserHandlableException } from '../server/failure.ts';
import { endsSession } from '../server/handled.ts';
import { showError } from '../ui/dialogs/messages.tsx';

/** Tells why a change was refused. Without an answer it may be done all the same, which is what `unanswered` says. */
export async function tellFailure(failure: unknown, unanswered: string) {
  if (failure instanceof NoAnswer) {
    await showError(unanswered);
  } else if (failure instanceof UserHandlableException || (failure instanceof FailedAnswer && !endsSession(failure))) {
    await showError(failureText(failure));
  } else if (!(failure instanceof FailedAnswer)) throw failure;
}
