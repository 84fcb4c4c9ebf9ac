import { expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import { article } from '../drafts/testing.ts';
import { exactMatches, isStockAlarming, stockFigures } from './listedArticles.ts';

const type = { functionality: 'INVOICES', prioritisePackageQuantityEntryField: false } as const;
const beer = article({ tHeStock: [{ anStock: 36, anReserved: 6 }] as never, acUm: 'KOM', acUm2: 'PAK' });

test('stock is told in packages too, where an article has them', () => {
  const pieces = { available: 30, reserved: 6, unit: 'KOM' };
  const packages = { available: 2.5, reserved: 0.5, unit: 'PAK' };
  expect([0, 1].map((anUmtoUm2) => stockFigures({ ...beer, anUmtoUm2 }, type))).toEqual([[pieces], [pieces]]);
  expect(stockFigures({ ...beer, anUmtoUm2: 12 }, type)).toEqual([pieces, packages]);
  expect(stockFigures({ ...beer, anUmtoUm2: 12 }, { ...type, prioritisePackageQuantityEntryField: true })).toEqual([packages, pieces]);
});

test.each([
  [false, 0, true],
  [false, 5, false],
  [true, 0, false],
  [true, 5, true],
])('with adminEmphasizeInStock %s a stock of %d stands out: %s', (adminEmphasizeInStock, quantity, alarming) =>
  expect(isStockAlarming(quantity, { adminEmphasizeInStock } as DocumentType)).toBe(alarming),
);

test.each([
  ['pivo-05', ['code']],
  ['PIVO SVIJETLO 0,5 L', ['name']],
  ['3850000000017', ['barcode']],
  ['pivo-05 ', []],
  ['pivo', []],
  ['', []],
])('"%s" is exactly an article by %j', (search, ways) => {
  const sold = article({
    acIdent: 'PIVO-05 ',
    acName: 'Pivo svijetlo 0,5 l',
    tHeSetItemExtItemSubj: [{ acCode: '3850000000017' }] as never,
  });
  expect(exactMatches(sold, search)).toEqual(ways);
});
