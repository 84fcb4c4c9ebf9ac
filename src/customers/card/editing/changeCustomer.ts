import { changeToldByCaller, handledMutation } from '../../../server/handled.ts';
import type { Operation } from '../../../server/operation.ts';
import { tellFailure } from '../../../server/tellFailure.ts';
import { byKey } from '../../../text/texts.ts';
import type { Change } from '../record.ts';
import { reloadCustomer, showChange } from '../useCustomer.ts';

/**
 * Changes something of a customer on the server, and then in what the app shows of them. Answers whether it was done; if not, the user knows why,
 * and the customer is loaded again, so that they can look: a colleague may have been faster, and without an answer it may be done all the same.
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
    answer = await send(operation, variables, changeToldByCaller);
  } catch (failure) {
    void reloadCustomer(code);
    await tellFailure(failure, byKey('customer_may_be_changed'));
    return false;
  }
  const change = changeOf(answer);
  if (change) await showChange(code, change);
  return true;
}
