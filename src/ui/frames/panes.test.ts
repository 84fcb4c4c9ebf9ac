import { expect, test } from 'vitest';
import { sideWidth } from './panes.ts';

const usual = { useWiderColumns: false };

test.each([
  ['a phone', 360, usual, 'none'],
  ['exactly the limit', 800, usual, 'none'],
  ['just above it', 800.5, usual, '50%'],
  ['a tablet', 1200, usual, '50%'],
  ['a tablet with fixed columns', 1000, { useWiderColumns: true }, '300px'],
  ['a wide screen', 1201, usual, '300px'],
  ['a wide screen of a user who wants one pane', 1280, { ...usual, useTabletMode: false }, 'none'],
  ['a phone of a user who wants two', 360, { ...usual, useTabletMode: true }, '50%'],
  ['a phone of a user who wants two, with fixed columns', 360, { useWiderColumns: true, useTabletMode: true }, '50%'],
] as const)('%s of %d pixels', (_, available, settings, expected) => {
  expect(sideWidth(available, settings)).toBe(expected);
});

test('a side can ask for more room where its width is fixed, or for less on tablets', () => {
  expect(sideWidth(1280, usual, 'wide')).toBe('400px');
  expect(sideWidth(1000, usual, 'wide')).toBe('50%');
  expect(sideWidth(1000, usual, 'narrow')).toBe('300px');
});
