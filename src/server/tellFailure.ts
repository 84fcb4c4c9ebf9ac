import { showError } from '../ui/dialogs/messages.tsx';
import { failureText, mayBeDone, StaleAnswer, wasTold } from './failure.ts';

/**
 * Tells why something has failed, unless the user has read it already or is gone. `unanswered` is told instead of a change that was sent and got no
 * answer: it may be done all the same.
 */
export async function tellFailure(failure: unknown, unanswered?: string): Promise<void> {
  if (failure instanceof StaleAnswer || wasTold(failure)) return;
  await showError(unanswered && mayBeDone(failure) ? unanswered : failureText(failure));
}
