/*
 * Runs `isStray` on pairs of taps: each row overrides some fields of a first tap at 1000 ms, then
 * gives the time of the last layer change.
 */
import { expect, test } from 'vitest';
import { isStray } from './doubleTaps.ts';

const finger = { time: 1000, x: 250, y: 430, count: 1, isFinger: true };
const mouse = { ...finger, isFinger: false };

// A change at 900 precedes the first tap, so that tap caused nothing and its repeat counts.
test.each([
  ['"yes" is tapped twice, and its dialog has closed', finger, { time: 1180, x: 256 }, 1020, true],
  ['a button that stays is tapped twice', finger, { time: 1180 }, 900, false],
  ['the next question is answered in its time', finger, { time: 1600 }, 1020, false],
  ['something else is tapped quickly', finger, { time: 1250, y: 650 }, 1020, false],
  ['the second click of a mouse', mouse, { time: 1180, count: 2 }, 1020, true],
  ['a new click of a mouse', mouse, { time: 1180 }, 1020, false],
])('%s', (_, first, second, changedAt, expected) => {
  expect(isStray({ ...first, ...second }, first, changedAt)).toBe(expected);
});
