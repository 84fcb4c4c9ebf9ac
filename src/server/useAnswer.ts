import { skipToken, useQuery } from '@tanstack/react-query';
import { answerKey, processUnauthorizedAccess } from './handled.ts';
import type { Operation } from './operation.ts';
import { type Sending, send } from './transport.ts';

/**
 * The server's answer to a query, for a screen that shows it and says itself what happens meanwhile. Code elsewhere makes it ask again by
 * invalidating its `answerKey` in the session's answers.
 */
export const useAnswer = <Result, Variables>(
  operation: Operation<Result, Variables>,
  variables: Variables,
  { enabled = true }: { enabled?: boolean } = {},
) =>
  useQuery({
    queryKey: answerKey(operation, variables),
    queryFn: enabled ? () => askForScreen(operation, variables) : skipToken,
  });

/** Only signs out when the session is over; the screen tells every other failure. */
export const askForScreen = <Result, Variables>(
  operation: Operation<Result, Variables>,
  variables: Variables,
  how?: Sending,
): Promise<Result> =>
  send(operation, variables, how).catch(async (failure) => {
    await processUnauthorizedAccess(failure);
    throw failure;
  });
