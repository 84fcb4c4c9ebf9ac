/*
 * Checks the codes that palletCode makes of a user and a time of day, and how long each of them
 * lasts. Days of 23 and 25 hours are included, which needs a time zone that changes its clocks on
 * the dates used.
 */
import { expect, test } from 'vitest';
import type { User } from '../session/user.ts';
import { palletCode, palletCodeOfYear, untilNextPalletCode } from './palletCode.ts';

const user = (pantheonAnUserId: number, encodedUserId?: string) => ({ pantheonUser: { pantheonAnUserId, encodedUserId } }) as User;
const at = (time: string, day = '2026-03-05') => new Date(`${day}T${time}`);

// A slot of an ordinary day lasts 86400 / 1296, or about 66.67 seconds, so 00:01:00 is still in
// slot 0 and 00:01:07 in slot 1. Noon is slot 648, which is 18 times 36: 'I0'.
test.each([
  ['00:01:00', user(35), 'Z00'],
  ['00:01:07', user(35), 'Z01'],
  ['12:00:00', user(36), '10I0'],
  ['23:59:59', user(35, ' 7K '), '7KZZ'],
  ['12:00:00', undefined, 'I0'],
])('at %s', (time, who, code) => {
  expect(palletCode(who, at(time))).toBe(code);
});

// Slot 0 ends at 66.67 seconds, 6.67 after 00:01:00, rounded up to 7. Codes without two final
// digits or letters give 0.
test.each([
  ['Z00', '00:01:00', 7],
  ['z00 ', '00:01:07', 0],
  ['ZZZ', '23:59:00', 60],
  ['7', '00:00:00', 0],
  ['Ž-', '00:00:00', 0],
])('after %s at %s another code comes in %d seconds', (code, time, seconds) => {
  expect(Math.ceil(untilNextPalletCode(code, at(time)) / 1000)).toBe(seconds);
});

test('on the day on which an hour comes twice, no two pallets have one code, and none has a sign more', () => {
  const midnight = at('00:00:00+02:00', '2026-10-25').getTime();
  // These 1125 steps of 80 seconds fill 25 hours. A slot then lasts about 69.4 seconds, so each
  // step reaches a new one.
  const codes = Array.from({ length: 25 * 45 }, (_, index) => palletCode(user(35), new Date(midnight + index * 80_000)));
  expect(new Set(codes).size).toBe(codes.length);
  expect(codes.filter((code) => !/^Z[0-9A-Z]{2}$/.test(code))).toEqual([]);
});

test.each(['2026-03-05', '2026-03-29', '2026-10-25'])('on %s each code lasts until the next one begins, to the millisecond', (day) => {
  const end = at('00:00:00', day).setHours(24);
  const codes = new Set<string>();
  for (let time = at('00:00:00', day).getTime(); time < end; ) {
    const code = palletCode(user(35), new Date(time));
    const next = time + untilNextPalletCode(code, new Date(time));
    // The code must be new, and still hold in the last millisecond before the next.
    expect([codes.has(code), palletCode(user(35), new Date(next - 1))]).toEqual([false, code]);
    codes.add(code);
    time = next;
  }
  expect(codes.size).toBe(36 * 36);
});

test('codes of the year count half seconds', () => {
  // 18.4 seconds hold 36 whole half seconds, written '10' in base 36 and padded to five signs.
  expect(palletCodeOfYear(at('00:00:18.400', '2026-01-01'))).toBe('00010');
});
