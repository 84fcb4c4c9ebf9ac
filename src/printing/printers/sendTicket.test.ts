import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sendTicket } from './sendTicket.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A link that writes down what happens on it, and when. */
function recordedLink(send: (bytes: Uint8Array) => Promise<void> = async () => {}) {
  const start = Date.now();
  const events: [string | number, at: number][] = [];
  const link = {
    send(bytes: Uint8Array) {
      events.push([bytes.length, Date.now() - start]);
      return send(bytes);
    },
    end: async (isSent: boolean) => void events.push([isSent ? 'end' : 'drop the rest', Date.now() - start]),
  };
  return { events, connect: async () => link };
}

const pace = { chunkSize: 512, pause: 500 };

test('a ticket goes in parts, with time for the printer between them', async () => {
  const { connect, events } = recordedLink();
  const sent = sendTicket(connect, new Uint8Array(1500), pace);
  await vi.runAllTimersAsync();
  await sent;
  expect(events).toEqual([
    [512, 500],
    [512, 1000],
    [476, 1500],
    ['end', 2000],
  ]);
});

test('a printer that takes nothing more is left free, and the ticket has failed', async () => {
  const { connect, events } = recordedLink(() => new Promise(() => {}));
  const sent = expect(sendTicket(connect, new Uint8Array(1500), pace)).rejects.toThrow('does not answer');
  await vi.runAllTimersAsync();
  await sent;
  expect(events).toEqual([
    [512, 500],
    ['drop the rest', 15_500],
  ]);
});

test('a link that opens too late does not stay open', async () => {
  const { connect, events } = recordedLink();
  const late = () => new Promise<void>((done) => setTimeout(done, 40_000)).then(connect);
  const sent = expect(sendTicket(late, new Uint8Array(1500), pace)).rejects.toThrow('does not answer');
  await vi.runAllTimersAsync();
  await sent;
  expect(events).toEqual([['drop the rest', 40_000]]);
});
