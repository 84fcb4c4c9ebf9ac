import { FailedAnswer, failureText, NoAnswer, UserHandlableException } from '../../../server/failure.ts';
import { endsSession, handledMutation } from '../../../server/handled.ts';
import type { Operation } from '../../../server/operation.ts';
import { byKey } from '../../../text/texts.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import type { Change } from '../record.ts';
import { reloadCustomer, showChange } from '../useCustomer.ts';

/**
 * Changes something of a customer on the server, and then in what the app shows of him. Answers whether it was done; if not, the user knows
 * why. Without an answer it may be done all the same: the customer is loaded again, so that the user can look.
 */
export async function changeCustomer<Result, Variables>(
  code: string,
  operation: Operation<Result, Variables>,
  variables: Variables,
  changeOf: (answer: Result) => Change | null | undefined,
): Promise<boolean> {
  let answer: Result;
  try {
    const send = handledMutation as (...all: unknown[]) => Promise<Result>;
    answer = await send(operation, variables, { silentErrorHandling: true, mustBeDone: true });
  } catch (failure) {
    await tell(failure, code);
    return false;
  }
  const change = changeOf(answer);
  if (change) await showChange(code, change);
  return true;
}

async function tell(failure: unknown, code: string) {
  if (failure instanceof NoAnswer) {
    void reloadCustomer(code);
    await showError(byKey('customer_may_be_changed'));
  } else if (failure instanceof UserHandlableException || (failure instanceof FailedAnswer && !endsSession(failure))) {
    await showError(failureText(failure));
  } else if (!(failure instanceof FailedAnswer)) throw failure;
}
