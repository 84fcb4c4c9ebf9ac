import { expect, onTestFinished, test } from 'vitest';
import { openTill } from './till.ts';

const lock = { barcode: '3859100004008', name: /Cilindar za bravu/ };
const wrenches = { barcode: '3859100001335', name: /Garnitura nasadnih/ };

test('an empty battery interrupts a sale, which goes on as it was', async () => {
  const till = await openTill('maja');
  onTestFinished(() => till.close());
  await till.tapText('Novi dokument');
  await till.tapText('3100');
  await till.tap('customer-button');
  // With the blank that phones' keyboards add.
  await till.fill('picker-search-field', 'K00100 ');
  await till.tap('customer-K00100');
  await expect.poll(() => till.textOf('customer-button')).toContain('K00100');

  for (const { barcode } of [lock, wrenches, lock]) await till.scan(barcode);
  await till.tap('new-item-card-1');
  await till.fill('price-text-field', '10');
  await till.tap('save-item-button');

  const shown = async () => {
    await till.tap('items-icon-button');
    await till.read(lock.name);
    await till.read(wrenches.name);
    await till.tap('header-icon-button');
    return [await till.textOf('customer-button'), await till.textOf('total-text')];
  };
  // 2 × 10,00 and 111,25, less the customer's 5 %.
  const sale = [expect.stringContaining('K00100'), expect.stringContaining('124,69')];
  await expect.poll(shown).toEqual(sale);

  await till.hasWritten();
  await till.killAndRestart();
  await till.tapText('Nedovršeni dokumenti');
  await till.tapText('3100');
  await till.tap(/^draft-/);
  await expect.poll(shown).toEqual(sale);
});
