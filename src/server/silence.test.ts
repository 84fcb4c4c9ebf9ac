import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useOverlay } from '../ui/overlay.ts';
import { byItself, handledMutation, handledQuery } from './handled.ts';
import type { Operation } from './operation.ts';
import { http, isServerAnswering, sendForBytes } from './transport.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: vi.fn() }));

const name: Operation<{ name: string }, { id?: string }> = { name: 'Name', kind: 'query', variables: ['id'], text: 'query Name' };
const file = { id: 'x'.repeat(5_000_000) };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Ends a request as a browser does. */
const untilEnded = ({ signal }: RequestInit) =>
  new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason), { once: true }));

test.each([
  ['whoever waits sees the veil for less than a minute', () => handledQuery(name), 50],
  ['what runs by itself ends sooner', () => handledQuery(name, {}, byItself), 15],
  ['a question that may stay open ends soonest', () => handledQuery(name, {}, { patience: 3000 }), 3],
  ['a file gets the time that a slow line needs', () => handledMutation(name, file, byItself), 215],
  ['so does a codebook', () => sendForBytes(name, {}), 300],
])('when the server is silent, %s', async (_, ask, seconds) => {
  http.send = (_, request = {}) => untilEnded(request);
  const failed = vi.fn();
  ask().catch(failed);
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 100);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  expect(failed.mock.calls[0]?.[0]?.message).toBe('server_did_not_answer_in_time');
  expect(useOverlay.getState().works).toEqual([]);
  // What is sent next may arrive.
  expect(isServerAnswering()).toBe(true);
});

test('an answer that comes slowly is an answer', async () => {
  const pieces = ['{"data":', '{"name":', '"Ana"}}'].map((piece) => new TextEncoder().encode(piece));
  const body = new ReadableStream({
    async pull(answer) {
      await new Promise((resolve) => setTimeout(resolve, 40_000));
      const piece = pieces.shift();
      piece ? answer.enqueue(piece) : answer.close();
    },
  });
  http.send = async () => new Response(body);
  const answer = handledQuery(name);
  await vi.advanceTimersByTimeAsync(160_000);
  expect(await answer).toEqual({ name: 'Ana' });
});
