/*
 * Drives the wrapper around server calls down to a replaced `http.send`, and watches which dialogs
 * the user would see. A test queues replies with `serverAnswers` and clicks in `answers`, runs a
 * query or a mutation, then reads `shown` for what was told and `sent` for what was asked. Those
 * arrays are emptied between tests, but `http.send`, `session.end` and the token in `memory` keep
 * what an earlier test gave them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { forwardBreadcrumbs } from '../reports/log.ts';
import { memory } from '../storage/small/memory.ts';
import { forgetAnswers } from './answers.ts';
import { FailedAnswer, type ServerError, StaleAnswer, UserHandlableException } from './failure.ts';
import { handledMutation, handledQuery, repeatable, session, toldByCaller, unnoticed } from './handled.ts';
import { loaded } from './loaded.ts';
import type { Operation } from './operation.ts';
import { dropPendingAnswers, http, inThisSession } from './transport.ts';

const shown: string[] = [];
/**
 * The user's clicks, used up from the front. When none is left, `confirm` gives undefined, which
 * counts as a no.
 */
const answers: boolean[] = [];
// Vitest moves this mock above the imports. That works because the two arrays are touched only
// when a dialog is called, long after they exist.
vi.mock('../ui/dialogs/messages.tsx', () => ({
  showError: async (text: string) => void shown.push(text),
  confirm: async (text: string) => {
    shown.push(text);
    return answers.shift();
  },
}));

const question: Operation<{ name: string }, { id?: string }> = { name: 'Name', kind: 'query', variables: ['id'], text: 'query Name' };
const sent: { variables: object }[] = [];

/** The server's next answers, one a request. */
function serverAnswers(...next: (ServerError[] | 'ok' | 'broken' | 'nothing')[]) {
  http.send = async (_, request) => {
    sent.push(JSON.parse(String(request?.body)));
    const answer = next.shift();
    if (answer === 'broken') throw new TypeError('fetch failed');
    if (answer === 'nothing') return Response.json({ data: { name: null } });
    return Response.json(answer === 'ok' ? { data: { name: 'Ana' } } : { data: null, errors: answer });
  };
}

beforeEach(() => {
  // Emptied in place, since the mocked dialogs and `http.send` hold on to these very arrays.
  shown.length = answers.length = sent.length = 0;
});

const no = [{ message: 'Nema robe', extensions: { UserHandlable: true, ReasonCode: 'NO_STOCK' } }];

test('a request that was answered no longer listens to the session', async () => {
  const signals: (AbortSignal | null | undefined)[] = [];
  http.send = async (_, request) => {
    signals.push(request?.signal);
    return Response.json({ data: { name: 'Ana' } });
  };
  await handledQuery(question);
  dropPendingAnswers();
  expect(signals[0]?.aborted).toBe(false);
});

test('a file that was being read when its session ended is for nobody', async () => {
  const read = inThisSession(Promise.resolve('račun.pdf'));
  dropPendingAnswers();
  await expect(read).rejects.toThrow(StaleAnswer);
  expect(await inThisSession(Promise.resolve('primka.pdf'))).toBe('primka.pdf');
});

test('a question isn’t answered by what the server said to an earlier one, whose answer is late', async () => {
  const late: ((answer: Response) => void)[] = [];
  http.send = () => new Promise((answer) => late.push(answer));
  const asked = [handledQuery(question), handledQuery(question)];
  // Both requests must have reached `http.send` by now, or the loop would find nobody to answer.
  // The second question cancelled the first one's fetch, so "answer 1" is dropped and both callers
  // get "answer 2".
  for (const [index, answer] of late.entries()) answer(Response.json({ data: { name: `answer ${index + 1}` } }));
  expect(await Promise.all(asked)).toEqual([{ name: 'answer 2' }, { name: 'answer 2' }]);
});

test('whoever signs out while the server is silent reads nothing of a question that is dropped', async () => {
  http.send = () => new Promise(() => {});
  const asked = loaded(() => handledQuery(question));
  // Puts a new client in place, by which `ask` recognises the dropped question and throws a
  // `StaleAnswer`. `handled` passes that on without a dialog.
  forgetAnswers();
  await asked;
  expect(shown).toEqual([]);
});

test('a failure is shown once and then thrown with its reason', async () => {
  serverAnswers(no);
  const failure = await handledMutation(question).catch((error) => error);
  expect(failure).toBeInstanceOf(UserHandlableException);
  expect(failure).toMatchObject({ message: 'Nema robe', reasonCodes: ['NO_STOCK'] });
  expect(shown).toEqual(['Nema robe']);
});

test('what wasn’t done is a failure, also when the server doesn’t call it an error', async () => {
  serverAnswers('nothing', 'nothing', 'ok');
  // Without `mustBeDone` an answer of nothing but null is a success. With it, one truthy value
  // among the answer's fields is enough, as 'Ana' is below.
  expect(await handledMutation(question)).toEqual({ name: null });
  await expect(handledMutation(question, {}, { mustBeDone: true })).rejects.toBeInstanceOf(FailedAnswer);
  expect(shown).toEqual(['not_done']);
  expect(await handledMutation(question, {}, { mustBeDone: true })).toEqual({ name: 'Ana' });
});

test('a silent caller hears of the failure alone, unless the user can act on it', async () => {
  // 'Kvar' carries no `UserHandlable`, so it stays silent; the second failure does, and is shown
  // because the caller asks for that.
  serverAnswers([{ message: 'Kvar' }], no);
  await expect(handledMutation(question, {}, { silentErrorHandling: true })).rejects.toBeInstanceOf(FailedAnswer);
  expect(shown).toEqual([]);
  await expect(handledMutation(question, {}, { silentErrorHandling: true, showUserHandlableErrors: true })).rejects.toThrow();
  expect(shown).toEqual(['Nema robe']);
});

test.each([
  ['is too large to be sent', () => new Response('', { status: 413 }), 'request_body_too_large'],
  ['ends the session', () => Response.json({ errors: [{ message: 'Ovaj korisnik nije aktivan!' }] }), 'Ovaj korisnik nije aktivan!'],
  ['isn’t tried again', () => Response.json({ errors: [{ message: 'Kvar' }] }), 'Kvar\n\nerror_retry'],
])('a failure is told once, also by a caller who tells failures, when what they ask for %s', async (_, answer, text) => {
  // A silent caller's session is ended, and the user told, only while there is a token. Without it
  // the second case would show nothing.
  memory.set('auth_token', 'valid');
  http.send = async () => answer();
  // The first two failures are told inside `handled`, and `repeatable` throws them on without a
  // question. The third is told by the question itself: no click is queued, so the user gives up
  // and the failure is marked as told.
  expect(await loaded(() => repeatable(() => handledMutation(question, {}, toldByCaller)))).toBeUndefined();
  expect(shown).toEqual([text]);
});

test('what must succeed is repeated until it does; what may be repeated asks first', async () => {
  serverAnswers('broken', no, 'ok');
  expect(await handledMutation(question, {}, { mandatory: true })).toEqual({ name: 'Ana' });
  expect(shown).toHaveLength(2);

  serverAnswers('broken', 'broken', 'ok');
  // Yes after the first failure, no after the second: the queued 'ok' is never fetched. The
  // refused question is itself the message, so two dialogs are added and not three.
  answers.push(true, false);
  await expect(handledQuery(question, {}, { allowRetry: true })).rejects.toThrow();
  expect(shown).toHaveLength(4);
});

// The server's words must match to the letter: a small first letter and a missing exclamation mark
// make an ordinary failure. Without a token the message is still shown, but there is no session to
// end.
test.each([
  { token: 'valid', message: 'Ovaj korisnik nije aktivan!', ends: true },
  { token: 'valid', message: 'ovaj korisnik nije aktivan', ends: false },
  { token: undefined, message: 'Ovaj korisnik nije aktivan!', ends: false },
])('with the token $token the answer "$message" ends the session: $ends', async ({ token, message, ends }) => {
  session.end = vi.fn(async () => {});
  memory.set('auth_token', token);
  serverAnswers([{ message }]);
  await expect(handledMutation(question)).rejects.toThrow();
  expect(shown).toEqual([message]);
  expect(session.end).toHaveBeenCalledTimes(ends ? 1 : 0);
});

test('the end of a session is told once, however many answers tell it, and not to the sign-in page', async () => {
  const refused = [{ message: 'Pokušajte se ponovno prijaviti!' }];
  session.end = vi.fn(async () => {
    // Keeps the first ending under way while the other refusal comes in, so that both wait for the
    // same promise.
    await new Promise((done) => setTimeout(done, 20));
    // With the token gone, the third call is like one of the sign-in page: its refusal is thrown,
    // but not shown.
    memory.set('auth_token', undefined);
  });
  memory.set('auth_token', 'valid');
  serverAnswers(refused, refused, refused);
  await Promise.allSettled([handledMutation(question), handledMutation(question, {}, unnoticed)]);
  await expect(handledMutation(question, {}, unnoticed)).rejects.toThrow();
  expect(shown).toEqual(['Pokušajte se ponovno prijaviti!']);
  expect(session.end).toHaveBeenCalledOnce();
});

test('what must succeed is not repeated for somebody who is no longer let in', async () => {
  serverAnswers([{ message: 'Pokušajte se ponovno prijaviti!' }]);
  // The end of a session is looked for before `mandatory` is, or this would be asked again without
  // end.
  await expect(handledMutation(question, {}, { mandatory: true })).rejects.toThrow();
  expect(sent).toHaveLength(1);
});

test('an error report tells what was asked, but no secrets', async () => {
  let last: unknown;
  forwardBreadcrumbs(({ data }) => (last = data?.variables));
  serverAnswers('ok');
  // The cast lets a variable through that the operation doesn't name; the breadcrumb tells it all
  // the same, with its value hidden.
  await handledMutation(question, { id: '7', password: 'demo' } as object);
  expect(last).toEqual({ id: '7', password: '<hidden>' });
});

test.each([{ id: undefined }, { id: null }, { other: 1 }])('of the variables %o none goes to the server', async (variables) => {
  serverAnswers('ok');
  await handledQuery(question, variables as object);
  expect(sent.map((request) => request.variables)).toEqual([{}]);
});

test('what a record has no value for isn’t sent either, but each entry of a list keeps its place', async () => {
  serverAnswers('ok');
  // Null fields are left out, also inside a list's records, but a null entry stays, or the lines
  // after it would move up. Zeros are values and are kept.
  const id = { name: null, lines: [null, { anQty: 0, acNote: null }], picture: [0, 255] };
  await handledQuery(question, { id } as object);
  expect(sent.map((request) => request.variables)).toEqual([{ id: { lines: [null, { anQty: 0 }], picture: [0, 255] } }]);
});

test('an answer that couldn’t be renewed is still known', async () => {
  serverAnswers('ok', 'broken');
  // The client outlives a single test, so an id of its own keeps other tests' answers out of this
  // one.
  const ask = (fromMemory: boolean) => handledQuery(question, { id: '8' }, { ...unnoticed, fromMemory });
  await ask(false);
  await expect(ask(false)).rejects.toThrow();
  // The failed renewal left the query in the state 'error' with its old data. `untilChanged` then
  // answers 'static', so the data is given back and nothing is asked.
  expect(await ask(true)).toEqual({ name: 'Ana' });
});
