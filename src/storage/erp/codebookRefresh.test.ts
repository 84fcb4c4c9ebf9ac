/*
 * Checks how downloaded, locally written and just changed records come together in the codebook
 * tables, and what the next download would ask for. Each test opens its own test data, fills
 * tables through `load`, `upsert` or `keepRecord`, and reads them back with queries or with the
 * functions that find the newest change, count records and look for an empty device.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { putText } from '../drafts/keyValues.ts';
import { inSeconds } from '../seconds.ts';
import { openTestData } from '../testing.ts';
import { upsert } from '../upsert.ts';
import { countRecords, isEmpty, latestChange } from './codebookRefresh.ts';
import { keepRecord } from './keepRecord.ts';

const price = (acIdent: string | null, anSalePrice: number | null, adTimeChg: string | null = null) => ({
  acIdent,
  acWarehouse: 'VP1',
  anRtprice: null,
  anBuyPrice: null,
  anSalePrice,
  adTimeChg,
});

test('a download overwrites known records, also those whose key is empty or has blanks around it', async () => {
  const { db, load } = await openTestData();
  await load('pantheonTHeSetItemPriceForWrh', [price('vijak', 1), price(null, 2), price('matica', 3)]);
  // Four of the six count: ' vijak ' changes the price 1 to 4, the null key changes 2 to 5,
  // 'vijak' then sets null, and the blank key is new. It is stored as '' and stays apart from the
  // null key. The last two repeat what is already there.
  const again = [price(' vijak ', 4), price(null, 5), price('vijak', null), price('  ', 6), price('matica', 3), price(null, 5)];
  // Records that are here unchanged don't count.
  expect(await load('pantheonTHeSetItemPriceForWrh', again)).toBe(4);
  const rows = await db.selectFrom('pantheonTHeSetItemPriceForWrh').select(['acIdent', 'anSalePrice']).orderBy('anSalePrice').execute();
  expect(rows.map(({ acIdent, anSalePrice }) => [acIdent, anSalePrice])).toEqual([
    ['vijak', null],
    ['matica', 3],
    [null, 5],
    ['', 6],
  ]);
});

test('columns that the server does not send keep their values, and one has another name there', async () => {
  const { db, load } = await openTestData();
  // The download below lacks `acActive`, so the 'T' written here shows whether a missing column is
  // left alone.
  await upsert(db, 'pantheonTHeSetItemCateg', { acClassif: 'A', acName: 'old', acActive: 'T' });
  await load('pantheonTHeSetItemCateg', [{ acClassif: 'A', acName: 'new', adTimeChg: null }]);
  expect(await db.selectFrom('pantheonTHeSetItemCateg').selectAll().execute()).toEqual([
    { acClassif: 'A', acName: 'new', acActive: 'T', adTimeChg: null },
  ]);

  // `gS1Mapping` must arrive in the column `gs1Mapping`, while `gS1FieldType` keeps its spelling:
  // a general rule for capitals would break one of them.
  const part = { acColumn: 'LOT', anNo: 1, anLen: 10, anNameLength: 3, anQid: 5, gS1Mapping: '10', gS1FieldType: 'varchar' };
  await load('pantheonTHeSetItemSntSerialNo', [part]);
  const stored = await db.selectFrom('pantheonTHeSetItemSntSerialNo').select(['gs1Mapping', 'gS1FieldType']).executeTakeFirst();
  expect(stored).toEqual({ gs1Mapping: '10', gS1FieldType: 'varchar' });
});

test('a download with a faulty record changes nothing', async () => {
  const { db, load } = await openTestData();
  await load('pantheonTHeSetItemPriceForWrh', [price('vijak', 1)]);
  // The sound record comes first, so its price 2 must not remain after the second one fails.
  await expect(load('pantheonTHeSetItemPriceForWrh', [price('vijak', 2), null as never])).rejects.toThrow();
  expect(await db.selectFrom('pantheonTHeSetItemPriceForWrh').select('anSalePrice').execute()).toEqual([{ anSalePrice: 1 }]);
});

test('the next download begins at the newest change that is here', async () => {
  const { db, load } = await openTestData();
  expect(await latestChange(db, 'warehousePrices')).toBeUndefined();
  // The newest is b, although c comes after it; a has no time and doesn't take part. 10:15:30.750
  // at +01:00 becomes 09:15:30 UTC, without the fraction.
  await load('pantheonTHeSetItemPriceForWrh', [price('a', 1), price('b', 1, '2026-03-01T10:15:30.750+01:00'), price('c', 1, '2026-02-01')]);
  expect(await latestChange(db, 'warehousePrices')).toBe(inSeconds('2026-03-01T09:15:30Z'));
  expect(await countRecords(db, 'warehousePrices').executeTakeFirst()).toEqual({ count: 3 });
});

test('a change that the ERP dates in the future keeps back no others, neither now nor when that time has passed', async () => {
  const { db, load } = await openTestData();
  const later = new Date(Date.now() + 60_000);
  // `upsert` stores the future time as it is, so here only the query's limit at the present moment
  // can leave it out.
  await upsert(db, 'pantheonTHeSetItemPriceForWrh', { acIdent: 'b', acWarehouse: 'VP1', adTimeChg: inSeconds(later) });
  expect(await latestChange(db, 'warehousePrices'), 'of an earlier version').toBeUndefined();
  await load('pantheonTHeSetItemPriceForWrh', [price('a', 1, '2026-02-01'), price('b', 1, later.toISOString())]);
  // The clock is now past b's time, so that limit no longer holds it back. The answer stays at a's
  // change only if the load didn't store b's future time as sent.
  vi.setSystemTime(Date.now() + 120_000);
  onTestFinished(() => void vi.useRealTimers());
  expect(await latestChange(db, 'warehousePrices')).toBe(inSeconds('2026-02-01'));
});

test('what the user has just changed is here at once, and the next download brings what others changed before', async () => {
  const { db, load } = await openTestData();
  // The key has a blank behind it and must still meet the stored 'K1'. `acPostNavigation` holds an
  // object, which must not get in the way of the other values.
  const changed = {
    acSubject: 'K1 ',
    acName2: 'Krovovi',
    adFieldDa: '2026-03-01',
    adTimeChg: '2026-03-01',
    acPostNavigation: {},
  };
  await keepRecord('subjects', changed);
  expect(await countRecords(db, 'subjects').executeTakeFirst(), 'a device without codebooks').toEqual({ count: 0 });
  await load('pantheonTHeSetSubj', [{ acSubject: 'K1', acName2: 'Krov', acPin: '1', adTimeChg: '2026-02-01' }]);
  // Articles are downloaded last, so with one here the device counts as ready.
  await load('pantheonTHeSetItem', [{ acIdent: 'vijak' }]);
  await keepRecord('subjects', changed);
  // K1 is already here and keeps its `acPin`, which the change lacks; K2 is new and gets null
  // there.
  await keepRecord('subjects', { ...changed, acSubject: 'K2' });
  const rows = await db.selectFrom('pantheonTHeSetSubj').select(['acSubject', 'acName2', 'acPin', 'adFieldDa']).execute();
  expect(rows).toEqual([
    { acSubject: 'K1', acName2: 'Krovovi', acPin: '1', adFieldDa: inSeconds('2026-03-01') },
    { acSubject: 'K2', acName2: 'Krovovi', acPin: null, adFieldDa: inSeconds('2026-03-01') },
  ]);
  // Still the time of the download, not the 2026-03-01 of the changed records: otherwise the next
  // download would skip what others changed in between.
  expect(await latestChange(db, 'subjects')).toBe(inSeconds('2026-02-01'));
});

test('a device with a single draft is not empty', async () => {
  const { db } = await openTestData();
  expect(await isEmpty(db)).toBe(true);
  // One row in any table is enough, except for key-value entries of the context 'document_ackeys'.
  await putText(db, { context: 'orders', key: 'a' }, '');
  expect(await isEmpty(db)).toBe(false);
});
