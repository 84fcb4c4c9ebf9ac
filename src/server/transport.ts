import { dprint } from '../reports/log.ts';
import { isListOfRows } from '../storage/erp/answerRows.ts';
import { appDetailsHeaders, memory } from '../storage/small/memory.ts';
import { byKey } from '../text/texts.ts';
import { useServer } from './environment.ts';
import { FailedAnswer, isSilence, NoAnswer, NotSent, StaleAnswer } from './failure.ts';
import type { Operation } from './operation.ts';
import { noteServerTime } from './serverTime.ts';
import { longPatience, patienceFor, watchSilence } from './silence.ts';

/** How requests leave the app. In a browser it is `fetch`; the shell has its own, since a company's server knows nothing of web pages. */
export const http: { send: typeof fetch } = { send: (...request) => fetch(...request) };

let session = new AbortController();

/** Whether the last request got an answer, or was ended for lack of patience. If so, one that gets none right afterwards may have arrived all the same. */
let isAnswering = false;
export const isServerAnswering = () => isAnswering;

/** Ends every request under way: what they would bring belongs to the session that ends here. */
export function dropPendingAnswers() {
  session.abort(new StaleAnswer());
  session = new AbortController();
}

/**
 * The session as it is now. Whatever sends more than one thing takes it before the first, and calls `throwIfAborted` before each of the others: what
 * one company's user has begun isn't done in another one. A renewed token ends no session.
 */
export const thisSession = (): AbortSignal => session.signal;

/** Waits for what is needed before something is sent, such as a file or a place. Fails when the session has ended meanwhile. */
export async function inThisSession<T>(preparing: Promise<T>): Promise<T> {
  const { signal } = session;
  const prepared = await preparing;
  signal.throwIfAborted();
  return prepared;
}

/** The headers of every request: the app, the device and who is signed in. */
export const requestHeaders = (token = memory.get('auth_token')) => ({ ...appDetailsHeaders(), Authorization: `Bearer ${token ?? ''}` });

export interface Sending {
  /** Instead of the signed-in user's, while signing in or out. */
  token?: string;
  /** Instead of the current one: where the user of this token belongs. */
  server?: string;
  /** The request outlives a change of session, and the page too. Browsers allow it 64 KB. */
  keepAlive?: boolean;
  /** PDFs of e-invoices have an entrance of their own. */
  path?: '/graphql' | '/graphql/einvoice-artifacts';
  /** In milliseconds: so long the server may be silent, besides the time that a large request needs to get there. */
  patience?: number;
}

/** Sends one operation to the current server and answers its data; throws FailedAnswer, NoAnswer or StaleAnswer. */
export const send = <Result, Variables>(operation: Operation<Result, Variables>, variables: Variables, how?: Sending): Promise<Result> =>
  sendOperation(operation, variables, how, async (response) => dataOf(response, await response.text()));

/** Sends an operation that answers a list too long to be read here. The answer stays as it came. */
export const sendForBytes = <Variables>(operation: Operation<unknown, Variables>, variables: Variables): Promise<Uint8Array> =>
  sendOperation(operation, variables, { patience: longPatience }, async (response) => {
    const answer = new Uint8Array(await response.arrayBuffer());
    if (!isListOfRows(answer)) dataOf(response, new TextDecoder().decode(answer));
    return answer;
  });

function sendOperation<Variables, Answer>(
  operation: Operation<unknown, Variables>,
  variables: Variables,
  { token, server = useServer.getState().basePath, path = '/graphql', patience, keepAlive }: Sending = {},
  read: (response: Response) => Promise<Answer>,
): Promise<Answer> {
  const body = JSON.stringify({
    operationName: operation.name || undefined,
    query: operation.text,
    variables: declared(operation, variables),
  });
  const headers = { ...requestHeaders(token), 'Content-Type': 'application/json', Accept: 'application/json' };
  return exchange(
    `${server}${path}`,
    { method: 'POST', headers, body, keepalive: keepAlive },
    patienceFor(body.length, patience),
    (response) => {
      noteServerTime(response);
      return read(response);
    },
  );
}

/** Sends a request and reads its answer. Throws NoAnswer, also when the server says nothing for so many milliseconds, or StaleAnswer. */
export async function exchange<Answer>(
  address: string,
  request: RequestInit,
  milliseconds: number,
  read: (response: Response) => Promise<Answer>,
): Promise<Answer> {
  const exchanging = new AbortController();
  const silence = watchSilence(milliseconds);
  const signal = firstOf([silence.signal, request.keepalive ? undefined : session.signal], exchanging.signal);
  const Failure = navigator.onLine === false ? NotSent : NoAnswer;
  try {
    const response = await http.send(address, { ...request, signal });
    const answer = await read(silence.brokenBy(response));
    isAnswering = true;
    return answer;
  } catch (error) {
    if (signal.reason instanceof StaleAnswer) throw signal.reason;
    isAnswering = error instanceof FailedAnswer || (error instanceof NoAnswer && !isSilence(error)) || silence.signal.aborted;
    if (signal.aborted) throw new NoAnswer(byKey('server_did_not_answer_in_time'), signal.reason);
    throw error instanceof TypeError ? new Failure(byKey('vamo_server_not_reachable'), error) : error;
  } finally {
    silence.end();
    exchanging.abort();
  }
}

/** Does a server of ours answer at this address? One that sends us elsewhere, perhaps to an unsafe address, could take no operation. */
export async function checkURL(address: string): Promise<boolean> {
  try {
    const { status } = await http.send(`${address}/graphql?query={healthCheck}`, {
      redirect: 'error',
      signal: AbortSignal.timeout(10_000),
    });
    return status === 200;
  } catch (error) {
    dprint('checkURL failed!', error);
    return false;
  }
}

/** Does the same as AbortSignal.any, which old terminals lack. It listens until `end`: a session lasts for days and has many requests. */
function firstOf(signals: (AbortSignal | undefined)[], end: AbortSignal): AbortSignal {
  const controller = new AbortController();
  for (const signal of signals) {
    if (signal?.aborted) controller.abort(signal.reason);
    signal?.addEventListener('abort', () => controller.abort(signal.reason), { signal: end });
  }
  return controller.signal;
}

function dataOf<Result>(response: Response, text: string): Result {
  let answer: { data?: Result | null; errors?: FailedAnswer['errors'] } | undefined;
  try {
    answer = JSON.parse(text);
  } catch {
    // A proxy's error page, for example.
  }
  if (answer?.errors?.length) throw new FailedAnswer(answer.errors, answer.data);
  const { status } = response;
  if (status === 413) throw new NoAnswer('Request body too large', status);
  const isTurnedAway = status >= 400 && status < 500;
  if (!answer?.data) throw new NoAnswer(`${byKey(isTurnedAway ? 'request_turned_away' : 'vamo_server_not_reachable')} (${status})`, status);
  return answer.data;
}

/** Only variables that the document declares are sent, and none without a value: a setting that nobody made is null, which asks for something else. */
function declared<Variables>(operation: Operation<unknown, Variables>, variables: Variables) {
  const given = variables as Record<string, unknown> | undefined;
  return Object.fromEntries(
    operation.variables.flatMap((name) => (given?.[name] == null ? [] : [[name, withoutEmptyFields(given[name])]])),
  );
}

/** Also within a record, what has no value isn't sent. The entries of a list keep their places; one of numbers, perhaps a file, has no empty ones. */
function withoutEmptyFields(value: unknown): unknown {
  if (Array.isArray(value)) return typeof value[0] === 'number' ? value : value.map(withoutEmptyFields);
  if (value?.constructor !== Object) return value;
  return Object.fromEntries(Object.entries(value).flatMap(([name, field]) => (field == null ? [] : [[name, withoutEmptyFields(field)]])));
}
