/*
 * Checks what a load leaves behind when others share the file with it or it ends halfway. The
 * tests load records and read the tables back with queries of their own. A fake clock makes each
 * record a slice and can close the data at a chosen reading; the data is then opened again over
 * the same in-memory files to see what was kept.
 */
import { CompiledQuery } from 'kysely';
import { afterEach, expect, test, vi } from 'vitest';
import { putText } from '../drafts/keyValues.ts';
import { latestChange } from '../erp/codebookRefresh.ts';
import type { LocalData } from '../localData.ts';
import { inSeconds } from '../seconds.ts';
import { openTestData, sqliteForTests } from '../testing.ts';
import { filesInMemory } from './files.ts';

// The clock is global: unrestored, it would run on in later tests.
afterEach(() => void vi.restoreAllMocks());

/** Each record takes so long that others have their turn after it. */
function writeSlowly(afterRecord: (count: number) => void = () => {}) {
  let count = 0;
  // `load` reads the clock twice for a record that others follow: once to set the end of the
  // slice, once to compare. Readings 1000 and 2000 lie further apart than the 50 ms of a slice, so
  // it ends there. Readings 3 and 4 belong to the second record.
  vi.spyOn(performance, 'now').mockImplementation(() => {
    afterRecord(++count);
    return count * 1000;
  });
}

test('while articles are loaded drafts are saved, and searches find all of them or none', async () => {
  const { db, load } = await openTestData();
  const found = async () => {
    // SQLite refuses `indexed by` when it can't use that index, so the last search also proves
    // that the indexes were made again.
    const search = CompiledQuery.raw('select ac_ident from pantheon_t_he_set_item indexed by article_search order by ac_name');
    return (await db.executeQuery<{ acIdent: string }>(search)).rows.map(({ acIdent }) => acIdent);
  };
  writeSlowly();
  const events: unknown[] = [];
  const loading = load(
    'pantheonTHeSetItem',
    ['d', 'c', 'b', 'a'].map((letter) => ({ acIdent: letter, acName: letter })),
  ).then(() => events.push('loaded'));
  // Four records are four slices, so both drafts get in before the load ends, and the searches
  // still see the empty table.
  for (const key of ['1', '2']) {
    await putText(db, { context: 'orders', key }, '');
    events.push(await found());
  }
  await loading;
  expect(events).toEqual([[], [], 'loaded']);
  expect(await found()).toEqual(['a', 'b', 'c', 'd']);
});

type Price = ReturnType<typeof price>;
const price = (acIdent: string, anSalePrice: number, adTimeChg: string | null) => ({ acIdent, acWarehouse: 'VP1', anSalePrice, adTimeChg });
/**
 * The position becomes the `acIdent`, so the same place in two lists means the same record.
 */
const prices = (anSalePrice: number, ...times: (string | null)[]) => times.map((time, number) => price(`${number}`, anSalePrice, time));

/** The server knows what changed after a moment. */
async function download({ db, load }: LocalData, onServer: Price[]) {
  const since = await latestChange(db, 'warehousePrices');
  // Once there is a `since`, records without a time or with exactly that time are left out.
  const isNew = ({ adTimeChg }: Price) => !since || (adTimeChg && inSeconds(adTimeChg) > since);
  await load('pantheonTHeSetItemPriceForWrh', onServer.filter(isNew));
}

const pricesHere = async ({ db }: LocalData) => {
  const rows = await db.selectFrom('pantheonTHeSetItemPriceForWrh').select('anSalePrice').orderBy('acIdent').execute();
  return rows.map(({ anSalePrice }) => anSalePrice);
};

const [monday, tuesday] = ['2026-03-02T08:00:00Z', '2026-03-03T08:00:00Z'];

test.each<[string, Price[], Price[], number[]]>([
  ['the first download', [], prices(2, tuesday, monday, null, monday), []],
  ['a download of changes', prices(1, monday, monday, monday, monday), prices(2, tuesday, tuesday, tuesday, tuesday), [2, 2, 1, 1]],
])('what %s left out when the app ended comes with the next one', async (_, before, onServer, half) => {
  const files = filesInMemory(await sqliteForTests());
  const data = await openTestData('ana', files);
  await download(data, before);
  // The fourth reading falls in the second record's slice, which is still committed. Changes then
  // stand at [2, 2, 1, 1], while a first download has only filled the table beside.
  writeSlowly((count) => count === 4 && void data.close());
  await expect(download(data, onServer)).rejects.toMatchObject({ trouble: 'closed' });

  const later = await openTestData('ana', files);
  expect(await pricesHere(later)).toEqual(half);
  // In the second case the newest record here is already from Tuesday, so the filter would drop
  // the last two if the unfinished load had left no note.
  await download(later, onServer);
  expect(await pricesHere(later)).toEqual([2, 2, 2, 2]);
  expect(await latestChange(later.db, 'warehousePrices')).toBe(inSeconds(tuesday));
});

test('records that are all there are take the place of those here at once, unless the download is interrupted or brings none', async () => {
  const files = filesInMemory(await sqliteForTests());
  const data = await openTestData('ana', files);
  const all = { all: true };
  await data.load('pantheonTHeSetItemPriceForWrh', prices(1, monday, monday, monday));
  await data.load('pantheonTHeSetItemPriceForWrh', [], all);
  expect(await pricesHere(data)).toEqual([1, 1, 1]);
  writeSlowly((count) => count === 3 && void data.close());
  await expect(data.load('pantheonTHeSetItemPriceForWrh', prices(2, tuesday, tuesday, tuesday), all)).rejects.toThrow();

  const later = await openTestData('ana', files);
  expect(await pricesHere(later)).toEqual([1, 1, 1]);
  // Two records replace three, so the one with `acIdent` 2 must disappear.
  await later.load('pantheonTHeSetItemPriceForWrh', prices(2, tuesday, tuesday), all);
  expect(await pricesHere(later)).toEqual([2, 2]);
});

test('a field that the first record leaves out is kept of the others', async () => {
  const { db, load } = await openTestData();
  const names = async () =>
    (await db.selectFrom('pantheonTHeSetItem').select('acName').orderBy('acIdent').execute()).map((row) => row.acName);
  await load('pantheonTHeSetItem', [{ acIdent: 'a' }, { acIdent: 'b', acName: 'B' }, { acIdent: 'c' }]);
  expect(await names()).toEqual([null, 'B', null]);
  // No record here has `acName`, and the stored name must survive that.
  await load('pantheonTHeSetItem', [{ acIdent: 'b', acActive: 'T' }]);
  expect(await names()).toEqual([null, 'B', null]);
  // Everybody's code has no supplier.
  const codes = [
    { acIdent: 'a', acCode: '1' },
    { acIdent: 'a', acCode: '2', acSubject: 'D1' },
  ];
  // The second round must not add the code without a supplier again, though SQLite takes nulls in
  // a unique index for different values.
  for (const records of [codes, codes]) await load('pantheonTHeSetItemExtItemSubj', records);
  expect(await db.selectFrom('pantheonTHeSetItemExtItemSubj').select('acSubject').orderBy('acCode').execute()).toEqual([
    { acSubject: null },
    { acSubject: 'D1' },
  ]);
});
