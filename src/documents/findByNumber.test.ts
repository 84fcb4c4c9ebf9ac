/*
 * Checks how a counter is read from a typed number, and how a search falls back to it, against an
 * in-memory source that serves its keys two at a time.
 */
import { expect, test } from 'vitest';
import { allRows } from '../server/rows.ts';
import { counterIn, findByNumber } from './findByNumber.ts';

test.each([
  ['26-3100-0000260', '0000260'],
  [' 26-300-000007 ', '0000007'],
  ['260/MP1/1', '0000260'],
  ['26310', undefined],
  ['12/2026', undefined],
  ['MP-ZG-1', undefined],
])('the counter of %j is %j', (typed, counter) => expect(counterIn(typed)).toBe(counter));

test('a paper’s number finds the document by its counter, page after page, when nothing has it as typed', async () => {
  const keys = ['2631000000260', '2630000000260', '2530000000260', '2631000000261'];
  const rows = findByNumber({
    key: [],
    // The end is the index at which the next page starts: three matches give two rows and the end
    // "2", and the page after "2" holds the last row and has no end.
    async load({ search, after = '0' }) {
      const found = keys.filter((key) => key.includes(search)).slice(Number(after));
      return { rows: found.slice(0, 2), end: found.length > 2 ? String(Number(after) + 2) : undefined };
    },
  });
  expect(await allRows(rows, '260/MP1/1')).toEqual(keys.slice(0, 3));
  expect(await allRows(rows, '2631')).toEqual([keys[0], keys[3]]);
  expect(await allRows(rows, '4711')).toEqual([]);
});
