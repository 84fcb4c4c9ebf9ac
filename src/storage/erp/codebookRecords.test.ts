/*
 * Searches a loaded codebook page by page, passing each page's end on as the start of the next,
 * and checks titles made of key values.
 */
import { expect, test } from 'vitest';
import { openTestData } from '../testing.ts';
import { findRecords, recordTitle } from './codebookRecords.ts';

const { db, load } = await openTestData();
/**
 * More than the 5000 records looked through at a time: K5999, with its rebate 5999 / 4 = 1499.75,
 * is found only in the second part.
 */
const customers = Array.from({ length: 6000 }, (_, number) => ({
  acSubject: `K${number}`,
  acName2: number % 2000 ? 'Kupac' : 'Žarulja d.o.o.',
  anRebate: number / 4,
  adTimeChg: '2026-03-02T08:00:00+01:00',
}));
await load('pantheonTHeSetSubj', customers);

test.each([
  ['', ['K0', 'K1']],
  ['  ', ['K0', 'K1']],
  ['ŽARUL', ['K0', 'K2000', 'K4000']],
  ['zarulja ', ['K0', 'K2000', 'K4000']],
  ['1499.75', ['K5999']],
  ['k5998', ['K5998']],
  ['2026-03-02 08:00', ['K0', 'K1']],
  ['acSubject', []],
])('a search for "%s" finds records by any value, page after page', async (search, expected) => {
  const found: unknown[] = [];
  let after: string | undefined;
  // "ŽARUL" gets K0 and K2000 with an end, then K4000 alone without one, which stops the loop.
  do {
    const page = await findRecords(db, 'subjects', { search, first: 2, after });
    found.push(...page.rows.map(({ acSubject }) => acSubject));
    after = page.end;
  } while (after && found.length < expected.length);
  expect(found).toEqual(expected);
});

test.each([
  [{ acIdent: null, acWarehouse: '42' }, ' - , 42'],
  [{ acIdent: 'VIJ-0001', acWarehouse: ' ' }, 'VIJ-0001,  - '],
])('%j is called "%s"', (record, title) => {
  expect(recordTitle('warehousePrices', record)).toBe(title);
});
