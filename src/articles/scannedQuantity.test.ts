/*
 * Checks how scannedQuantity turns the labels of one article into a quantity. The helper parses
 * raw label texts and passes the scans on with the article and the settings. Two tables split the
 * cases by the flag in the result: in the first a label or the code tells the quantity, in the
 * second one piece or package is assumed.
 */
import { expect, test } from 'vitest';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import { type ScannedArticle, scannedQuantity } from './scannedQuantity.ts';

/**
 * The quantity starts after seven characters, and the ending E drops the last digit: 2012345001237
 * leaves 00123, which with three decimals is 0.123.
 */
const scale = { pantheonAnQtyInCodeLen: 7, pantheonAcQtyInCodeCont: 'E' };
const product = '0103856012345670';
const inCode = { acQtyInCode: 'T', anQtyInCodeDecPlace: 3 };
const carton = { tHeSetItemExtItemSubj: [{ acCode: '3856012345670', packageQuantity: 12 }] };

interface Settings {
  company?: typeof scale;
  packagesFirst?: boolean;
}

function quantity(labels: string[], article: ScannedArticle, { company = scale, packagesFirst = false }: Settings = {}) {
  // A text of 7 to 13 digits counts as an EAN, anything else as a GS1 label. The product has 16
  // digits, so its leading 01 is read as an identifier. A text that can't be parsed fails the test
  // at once.
  const scans = labels.map((text) => parseBarcode({ text, symbology: /^\d{7,13}$/.test(text) ? 'EAN13' : 'EAN128' }) ?? expect.fail(text));
  return scannedQuantity(scans, article, company, { prioritisePackageQuantityEntryField: packagesFirst });
}

// Weight goes before count, and count before digits in the code. A count is multiplied by the
// package, 4 × 12 = 48, but a weight isn't. In the last row the ending N keeps the final digit:
// 3851257 from the fourth character on is 1257, so 125.7.
test.each<[string, string[], ScannedArticle, number, Settings?]>([
  ['cheese by the kilogram', [`${product}3103001250`], { acUm: ' kg ' }, 1.25],
  ['screws by weight, sold by the piece', [`${product}3103001000`], { acUm: 'KOM', anDimWeight: 0.25 }, 4],
  ['three screws, without what dividing leaves behind', [`${product}3103000300`], { acUm: 'KOM', anDimWeight: 0.1 }, 3],
  ['bottles by weight, so many to a kilogram', [`${product}3103002000`], { acUm: 'L', acUm2: 'KG', anUmtoUm2: 1.5 }, 3],
  ['weight goes before count, and no package counts', [`${product}310300125037000024`], { ...carton, acUm: 'KG' }, 1.25],
  ['pieces in a box whose weight says nothing', [`${product}31030012503724`], { acUm: 'KOM' }, 24],
  ['boxes of twelve', [`${product}374`], carton, 48],
  ['of a product, what is contained goes first', [`${product}374`, '305'], {}, 4],
  ['without a product, the varying number goes first', ['10AB1\u001d374', '305'], {}, 5],
  ['the labels come in another order and one says zero', ['10AB1\u001d370', `${product}374`, `${product}379`], {}, 4],
  ['a bag from the scale', ['2012345001237'], { ...inCode, acUm: 'KG' }, 0.123],
  ['pieces from the scale', ['2012345015005'], { ...inCode, acUm: 'KOM', anDimWeight: 0.25 }, 6],
  ['a number of packages in the code', ['2012345000035'], { acQtyInCode: 'T', anUmtoUm2: 10 }, 30, { packagesFirst: true }],
  [
    'digits to the end',
    ['3851257'],
    { acQtyInCode: 'T', anQtyInCodeDecPlace: 1 },
    125.7,
    { company: { pantheonAnQtyInCodeLen: 3, pantheonAcQtyInCodeCont: 'N' } },
  ],
])('%s: known', (_, labels, article, expected, settings) => {
  expect(quantity(labels, article, settings)).toEqual({ quantity: expected, known: true });
});

// Assumed doesn't have to mean one: the carton's own code gives 12 and goes before the 6 of
// anUmtoUm2.
test.each<[string, string[], ScannedArticle, number, Settings?]>([
  ['a piece', ['3856012345687'], { acUm: 'KOM', anUmtoUm2: 6 }, 1],
  ['a carton with a code of its own', ['3856012345670'], { ...carton, anUmtoUm2: 6 }, 12, { packagesFirst: true }],
  ['the same carton with a GS1 label, on a pallet', [`00385601234500000012${product}`], carton, 12],
  ['packages are entered first', ['3856012345687'], { ...carton, anUmtoUm2: 6 }, 6, { packagesFirst: true }],
  ['an article that has no quantity in its codes', ['2012345001237'], { acUm: 'KG' }, 1],
  ['the digits are a price', ['2012345001237'], inCode, 1, { company: { ...scale, pantheonAcQtyInCodeCont: 'Z' } }],
  ['an empty scale', ['2012345000001'], inCode, 1],
  ['an article number is no quantity', [product], inCode, 1],
  ['a code that ends before the quantity', ['2012345'], inCode, 1],
])('%s: assumed', (_, labels, article, expected, settings) => {
  expect(quantity(labels, article, settings)).toEqual({ quantity: expected, known: false });
});
