import { expect, test } from 'vitest';
import { barcodeCounter, countBarcode } from './barcodeCounter.ts';

test('every scanned barcode counts', () => {
  expect(barcodeCounter({})).toBe(0);
  expect(countBarcode(countBarcode({ items: [], additionalFields: { other: 'x' } })).additionalFields).toEqual({
    other: 'x',
    barcodeCounter: 2,
  });
});
