import { expect, test, vi } from 'vitest';
import { NoAnswer } from '../../../server/failure.ts';
import { sendingOnce, type Written } from './sendingOnce.ts';

const noAnswer = new NoAnswer('No answer');

/** A server that loses answers and may be out of reach afterwards. */
function supportDesk() {
  const arrived: Written[] = [];
  const find = vi.fn(async ({ text }: Written) => (arrived.some((message) => message.text === text) ? 'found' : undefined));
  const send = vi.fn(async (written: Written) => {
    arrived.push(written);
    return 'sent';
  });
  return { arrived, find, send };
}

const written: Written = { text: 'It works', uploadIds: ['1'] };

test('a message whose answer got lost is found, and not sent again', async () => {
  const desk = supportDesk();
  const { send, isInDoubt } = sendingOnce<string>();
  desk.send.mockImplementationOnce(async (written) => {
    desk.arrived.push(written);
    throw noAnswer;
  });
  expect([await send(written, desk), isInDoubt()]).toEqual(['found', false]);
});

test('without a connection the doubt lasts until the next try, which sends only what is new', async () => {
  const desk = supportDesk();
  const { send, isInDoubt } = sendingOnce<string>();
  desk.send.mockImplementationOnce(async (written) => {
    desk.arrived.push(written);
    throw noAnswer;
  });
  desk.find.mockRejectedValueOnce(noAnswer);
  await expect(send(written, desk)).rejects.toBe(noAnswer);
  expect(isInDoubt()).toBe(true);
  await send({ text: 'It works now', uploadIds: ['1', '2'] }, desk);
  expect(desk.arrived).toEqual([written, { text: 'It works now', uploadIds: ['2'] }]);
});

test('one that never arrived is sent again, and a refusal leaves no doubt', async () => {
  const desk = supportDesk();
  const { send, isInDoubt } = sendingOnce<string>();
  desk.send.mockRejectedValueOnce(noAnswer);
  await expect(send(written, desk)).rejects.toBe(noAnswer);
  expect(await send(written, desk)).toBe('sent');
  expect(desk.arrived).toEqual([written]);

  const refusal = new Error('Ticket closed');
  desk.send.mockRejectedValueOnce(refusal);
  await expect(send(written, desk)).rejects.toBe(refusal);
  expect(isInDoubt()).toBe(false);
});
