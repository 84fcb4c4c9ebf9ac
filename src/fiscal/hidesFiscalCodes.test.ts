import { expect, test } from 'vitest';
import { hidesFiscalCodes } from './hidesFiscalCodes.ts';

test.each([
  ['T', 'Z', false, true],
  ['T', null, false, false],
  ['G', 'Z', false, false],
  ['G', null, true, true],
])('paid by %s, sold by way %s, testing: %s: fiscal codes are left out: %s', (group, wayOfSale, isTesting, expected) => {
  expect(hidesFiscalCodes(group, wayOfSale, isTesting)).toBe(expected);
});
