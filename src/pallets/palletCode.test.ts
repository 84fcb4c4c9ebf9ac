import { expect, test } from 'vitest';
import type { User } from '../session/user.ts';
import { palletCode, palletCodeOfYear, untilNextPalletCode } from './palletCode.ts';

const user = (pantheonAnUserId: number, encodedUserId?: string) => ({ pantheonUser: { pantheonAnUserId, encodedUserId } }) as User;
const at = (time: string, day = '2026-03-05') => new Date(`${day}T${time}`);

test.each([
  ['00:01:00', user(35), 'Z00'],
  ['00:01:07', user(35), 'Z01'],
  ['12:00:00', user(36), '10I0'],
  ['23:59:59', user(35, ' 7K '), '7KZZ'],
  ['12:00:00', undefined, 'I0'],
])('at %s', (time, who, code) => {
  expect(palletCode(who, at(time))).toBe(code);
});

test.each([
  ['Z00', '00:01:00', 7],
  ['z00 ', '00:01:07', 0],
  ['ZZZ', '23:59:00', 60],
  ['7', '00:00:00', 0],
  ['Ž-', '00:00:00', 0],
])('after %s at %s another code comes in %d seconds', (code, time, seconds) => {
  expect(Math.ceil(untilNextPalletCode(code, at(time)) / 1000)).toBe(seconds);
});

test('the hour that comes twice in autumn gives no code twice', () => {
  const [first, second] = ['02:30:00+02:00', '02:30:00+01:00'].map((time) => palletCode(user(35), at(time, '2026-10-25')));
  expect(first).not.toBe(second);
});

test('codes of the year count half seconds', () => {
  expect(palletCodeOfYear(at('00:00:18.400', '2026-01-01'))).toBe('00010');
});
