import { expect, test } from 'vitest';
import { barcodeCounter, withCountedBarcode } from './barcodeCounter.ts';

test('every scanned barcode counts', () => {
  expect(barcodeCounter({})).toBe(0);
  expect(withCountedBarcode(withCountedBarcode({ items: [], additionalFields: { other: 'x' } })).additionalFields).toEqual({
    other: 'x',
    barcodeCounter: 2,
  });
});
