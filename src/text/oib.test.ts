import { expect, test } from 'vitest';
import { firstOIB } from './oib.ts';

test.each([
  ['OIB: 12345678903, Zagreb', '12345678903'],
  ['912345678903', '12345678903'],
  ['1234567890', undefined],
  ['123456 78903', undefined],
])('in "%s" the tax number is %s', (text, oib) => {
  expect(firstOIB(text)).toBe(oib);
});
