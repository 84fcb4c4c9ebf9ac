import { hashKey, type Query } from '@tanstack/react-query';
import { dprint, recordBreadcrumb } from '../reports/log.ts';
import { type PerformanceTrace, startPerformanceTrace } from '../reports/traces.ts';
import { memory } from '../storage/small/memory.ts';
import { concat } from '../text/strings.ts';
import { byKey, messageText } from '../text/texts.ts';
import { confirm, showError } from '../ui/dialogs/messages.tsx';
import { showOverlay } from '../ui/overlay.ts';
import { useAnswers } from './answers.ts';
import {
  FailedAnswer,
  failureMessages,
  failureText,
  isRequestBodyTooLargeMessage,
  isUserHandlable,
  markAsTold,
  NoAnswer,
  reasonCodes,
  StaleAnswer,
  UserHandlableException,
} from './failure.ts';
import type { Operation, OperationName } from './operation.ts';
import { shortPatience } from './silence.ts';
import { type Sending, send, sendForBytes, thisSession } from './transport.ts';

interface Options {
  /** After a failure, ask whether to try again. */
  allowRetry?: boolean;
  /** No veil over the app meanwhile. */
  hideLoading?: boolean;
  /** No dialog for an ordinary failure; the caller tells it in its own way. */
  silentErrorHandling?: boolean;
  /** No dialog either when the request was too large: the caller says of what, or the user didn't choose what is in it. */
  silentWhenTooLarge?: boolean;
  /** In milliseconds: so long the server may be silent. */
  patience?: number;
}

export interface QueryOptions extends Options {
  /** An answer that this session already has will do. Otherwise the server is always asked. */
  fromMemory?: boolean;
  /** An answer that is still on its way will do: when one article is scanned again and again, none of the scans has to wait for the last one. */
  sharesAnswer?: boolean;
  /** The session remembers the answer until its end, for when there is no connection. Others are forgotten some minutes after their last use. */
  forSession?: boolean;
}

interface MutationOptions extends Options {
  /** Repeated until it succeeds, with a message after each failure. */
  mandatory?: boolean;
  /** Shown even with `silentErrorHandling`: what the user can act on. */
  showUserHandlableErrors?: boolean;
  /** An empty answer, or `false`, means that nothing was done. It is a failure like any other. */
  mustBeDone?: boolean;
}

/** The caller tells the user what went wrong; the server's call shows only the veil. */
export const toldByCaller = { silentErrorHandling: true };

/** A change whose caller also tells when the server didn't do it. */
export const changeToldByCaller = { ...toldByCaller, mustBeDone: true };

/** Nothing is shown: no veil, and no dialog after a failure. */
export const unnoticed = { ...toldByCaller, silentWhenTooLarge: true, hideLoading: true };

/** A change without a veil, which fails when the server didn't do it. */
export const unnoticedChange = { ...unnoticed, mustBeDone: true };

/** The app's own work, for which nobody has asked: it comes again, and other work waits until it has ended. */
export const byItself = { ...unnoticed, patience: shortPatience };

type Arguments<Variables, More> =
  Record<string, never> extends Variables ? [variables?: Variables, options?: More] : [variables: Variables, options?: More];

/** Asks the server on behalf of a screen: veil, trace, messages, retry and sign-out, always in the same order. */
export function handledQuery<Result, Variables>(
  operation: Operation<Result, Variables>,
  ...[variables, options = {}]: Arguments<Variables, QueryOptions>
) {
  recordBreadcrumb(`GraphQL handledQuery: ${operation.name}`, 'GraphQL', { variables: variables ?? {}, ...options });
  return handled(operation, variables, options, fetchPolicyOf(options), () => ask(operation, variables as Variables, options));
}

/** Changes something on the server on behalf of a screen: veil, trace, messages, retry and sign-out, always in the same order. */
export function handledMutation<Result, Variables>(
  operation: Operation<Result, Variables>,
  ...[variables, options = {}]: Arguments<Variables, MutationOptions>
) {
  return handled(operation, variables, options, 'network-only', async () => {
    const answer = await send(operation, variables as Variables, { patience: options.patience });
    if (options.mustBeDone && !Object.values(answer as object).some(Boolean))
      throw new FailedAnswer([{ message: byKey('not_done') }], answer);
    return answer;
  });
}

/**
 * Work that must not be done twice: after a failure the user may try again, and then the work looks first what came of the last try, whose answer
 * may only have got lost. The question tells why it failed, and `about` names what. The failure after which the user gives up is thrown, and was told.
 */
export async function repeatable<T>(work: (isRepeated: boolean) => Promise<T>, about?: string): Promise<T> {
  const session = thisSession();
  for (let isRepeated = false; ; isRepeated = true) {
    session.throwIfAborted();
    try {
      return await work(isRepeated);
    } catch (failure) {
      const isFinal = failure instanceof StaleAnswer || endsSession(failure) || failureMessages(failure).some(isRequestBodyTooLargeMessage);
      if (isFinal) throw failure;
      const reason = concat([about, failureText(failure)], ': ');
      if (await confirm(`${reason}\n\n${byKey('error_retry')}`)) continue;
      markAsTold(failure);
      throw failure;
    }
  }
}

/** Adds one thing to those that `count` counts, also when the user has to try again. `about` names it. */
export function addOnce(count: () => Promise<number>, add: () => Promise<unknown>, about?: string): Promise<void> {
  let before: number | undefined;
  return repeatable(async () => {
    const now = await count();
    before ??= now;
    if (now === before) await add();
  }, about);
}

/** A codebook for the device: its answer as it came, which may have 90 MB. Nothing of it is kept here. */
export const handledDownload = <Variables>(operation: Operation<unknown, Variables>, variables: Variables, options: Options) =>
  handled(operation, variables, options, 'network-only', () => sendForBytes(operation, variables));

/** Asks the server with nothing but a trace: nothing is shown, and a failure is the caller's business. */
export async function rawQuery<Result, Variables>(
  operation: Operation<Result, Variables>,
  ...[variables, options]: Arguments<Variables, QueryOptions>
) {
  const trace = startPerformanceTrace('graphql.query', `graphql.${operation.name}`, operation.name);
  describe(trace, operation, fetchPolicyOf(options));
  return traced(trace, () => ask(operation, variables as Variables, options));
}

/** The same past the answers that are known, for who is only just signing in. */
export function rawSend<Result, Variables>(operation: Operation<Result, Variables>, variables: Variables, how?: Sending): Promise<Result> {
  const trace = startPerformanceTrace('graphql.query', `graphql.${operation.name}`, operation.name);
  describe(trace, operation, 'network-only');
  return traced(trace, () => send(operation, variables, how));
}

async function ask<Result, Variables>(
  operation: Operation<Result, Variables>,
  variables: Variables,
  options: QueryOptions = {},
): Promise<Result> {
  recordBreadcrumb(`GraphQL _gquery: ${operation.name}`, 'GraphQL', { variables: variables ?? {}, fetchPolicy: fetchPolicyOf(options) });
  const { client } = useAnswers.getState();
  const queryFn = () => send(operation, variables, { patience: options.patience });
  const kept = options.fromMemory && { staleTime: untilChanged };
  const remembered = options.forSession && { gcTime: Number.POSITIVE_INFINITY };
  const queryKey = answerKey(operation, variables);
  // An answer that is still on its way may be older than what the user has done since. Whoever waits for it gets the new one.
  if (!options.fromMemory && !options.sharesAnswer)
    void client.getQueryCache().get(hashKey(queryKey))?.cancel({ revert: true, silent: true });
  return client.fetchQuery<Result>({ queryKey, queryFn, ...kept, ...remembered }).catch((failure) => {
    // The session's answers are gone, and the library has a name of its own for that.
    throw client === useAnswers.getState().client ? failure : new StaleAnswer();
  });
}

/** An answer lasts until the app itself changes what it is about. One that couldn't be renewed is still the best that there is. */
const untilChanged = <Result>({ state }: Pick<Query<Result>, 'state'>) => (state.status === 'error' ? 'static' : Number.POSITIVE_INFINITY);

export const answerKey = <Variables>(operation: Operation<unknown, Variables>, variables?: Variables) => [operation.name, variables ?? {}];

/** What the server has answered in this session, perhaps a while ago. */
export const knownAnswer = <Result, Variables>(operation: Operation<Result, Variables>, variables: Variables): Result | undefined =>
  useAnswers.getState().client.getQueryData(answerKey(operation, variables));

async function handled<Result>(
  operation: OperationName,
  variables: unknown,
  options: MutationOptions,
  policy: FetchPolicy,
  run: () => Promise<Result>,
) {
  const trace = startPerformanceTrace('graphql.wait', `graphql.${operation.name}`, operation.name);
  describe(trace, operation, policy);
  trace.setData('graphql.retry_count', 0);
  trace.setData('ui.loading', !options.hideLoading);
  const session = thisSession();
  return traced(trace, async () => {
    for (let attempt = 1; ; attempt++) {
      session.throwIfAborted();
      recordBreadcrumb(`GraphQL _errorHandlingWrapper: ${operation.name}`, 'GraphQL', { variables: variables ?? {}, attempt, ...options });
      const lift = options.hideLoading ? undefined : showOverlay();
      try {
        const span = trace.startChild(operation.name, `graphql.${operation.kind}`);
        describe(span, operation, policy);
        span.setData('graphql.attempt', attempt);
        return await traced(span, run);
      } catch (failure) {
        if (!(failure instanceof FailedAnswer || failure instanceof NoAnswer)) throw failure;
        dprint(`${operation.name} failed`, failure);
        if (endsSession(failure) || !(await tellAndAskForRetry(failure, options))) {
          // The sign-in page asks by itself too: there nobody's session ends.
          if (!options.silentErrorHandling || memory.get('auth_token')) await processUnauthorizedAccess(failure);
          throw isUserHandlable(failure) ? new UserHandlableException(failureText(failure), reasonCodes(failure), failure) : failure;
        }
        trace.setData('graphql.retry_count', attempt);
      } finally {
        lift?.();
      }
    }
  });
}

/** Tells the user what went wrong, as far as the caller wants it; true when the operation shall run again. */
async function tellAndAskForRetry(failure: FailedAnswer | NoAnswer, options: MutationOptions): Promise<boolean> {
  const messages = failureMessages(failure);
  if (messages.some(isRequestBodyTooLargeMessage)) {
    if (!options.silentWhenTooLarge) await tell(failure);
    return false;
  }
  if (options.mandatory) {
    await showError(byKey('error_retry_mandatory', messages.map((message) => messageText(message)).join('\n')));
    return true;
  }
  if (options.allowRetry) return (await confirm(byKey('error_retry'))) === true;
  if (!options.silentErrorHandling || (options.showUserHandlableErrors && isUserHandlable(failure))) await tell(failure);
  return false;
}

async function tell(failure: unknown) {
  markAsTold(failure);
  await showError(failureText(failure));
}

/** The words with which the server ends a session. They are its own and are never translated. */
const endOfSession = ['Pokušajte se ponovno prijaviti!', 'Ovaj korisnik nije aktivan!'];

/** How a session ends that the server no longer accepts. The code that signs people in and out puts its way here. */
export const session: { end?: () => Promise<void> } = {};

export const endsSession = (failure: unknown) =>
  failure instanceof FailedAnswer && failure.errors.some(({ message }) => endOfSession.includes(message));

let ending: Promise<void> | undefined;

/** Signs out, and says so, when the server no longer accepts the session: once, however many answers say it. */
export async function processUnauthorizedAccess(failure: unknown) {
  if (!endsSession(failure)) return;
  markAsTold(failure);
  ending ??= endSession(failure).finally(() => {
    ending = undefined;
  });
  await ending;
}

async function endSession(failure: unknown) {
  const token = memory.get('auth_token');
  await showError(failureMessages(failure).join(', '));
  // Meanwhile another tab may have signed in somebody else.
  if (token && token === memory.get('auth_token')) await session.end?.();
}

/** The places from which an answer may come, in the words of the traces. */
type FetchPolicy = 'cache-first' | 'cache-and-network' | 'network-only';

const fetchPolicyOf = (options?: QueryOptions): FetchPolicy => (options?.fromMemory ? 'cache-first' : 'cache-and-network');

function describe(trace: PerformanceTrace, operation: OperationName, policy: FetchPolicy) {
  trace.setData('graphql.operation.name', operation.name);
  trace.setData('graphql.operation.type', operation.kind);
  trace.setData('graphql.fetch_policy', policy);
}

export async function traced<T>(trace: PerformanceTrace, work: () => Promise<T>): Promise<T> {
  try {
    const result = await work();
    trace.finish('ok');
    return result;
  } catch (error) {
    trace.setThrowable(error);
    trace.finish(isTimeOut(error) ? 'deadlineExceeded' : 'internalError');
    throw error;
  }
}

const isTimeOut = (error: unknown) => error instanceof NoAnswer && error.cause instanceof Error && error.cause.name === 'TimeoutError';
