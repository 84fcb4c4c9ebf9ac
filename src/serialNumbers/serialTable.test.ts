import { expect, test } from 'vitest';
import type { Article } from '../articles/article.ts';
import { article, picked } from '../documents/drafts/testing.ts';
import type { DocumentType } from '../session/user.ts';
import { quantityTexts, serialColumns } from './serialTable.ts';

const inParts = {
  tHeSetItemSntserialNos: [
    { acName: 'Šarža', anLen: 4 },
    { acName: 'Rok', anLen: 7 },
  ],
} as Article['acColumnNavigation'];
const type = { quantityDecimalPlaces: 1, prioritisePackageQuantityEntryField: false } as DocumentType;
const packagesFirst = { ...type, prioritisePackageQuantityEntryField: true };
const packed = { acUm: 'KOM', acUm2: 'PAK', anUmtoUm2: 12 };

test.each<[string, Partial<Article>, DocumentType, string[]]>([
  [
    'a batch in its parts, with its quantity',
    { acSerialNo: 'O', acUm: 'KG', acColumnNavigation: inParts },
    type,
    ['Šarža: L1', 'Rok: 05/2028', 'KG: 24,0'],
  ],
  ['a piece as one text', { acSerialNo: 'S', acUm: 'KOM' }, type, ['serial_number: L1  05/2028']],
  ['packages after pieces', { acSerialNo: 'K', ...packed }, type, ['serial_number: L1  05/2028', 'KOM: 24,0', 'PAK: 2,0']],
  ['packages first', { acSerialNo: 'P', ...packed }, packagesFirst, ['serial_number: L1  05/2028', 'PAK: 2,0', 'KOM: 24,0']],
])('a serial number shows %s', (_, sold, kind, expected) => {
  const serial = picked('L1  05/2028', { quantity: 24 });
  expect(serialColumns(article(sold), kind).map(({ title, cell }) => `${title}: ${cell(serial, 0).text}`)).toEqual(expected);
});

test('a quantity reads in the order in which it is entered', () => {
  expect([type, packagesFirst].map((kind) => quantityTexts(6, article(packed), kind))).toEqual(['6,0 KOM / 0,5 PAK', '0,5 PAK / 6,0 KOM']);
});
