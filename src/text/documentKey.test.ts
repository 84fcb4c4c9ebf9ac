import { expect, test } from 'vitest';
import { asReadableKey } from './documentKey.ts';

const lengths = (pantheonAnDocKeyLenDocType: number, pantheonAnDocKeyLenNumber: number) => ({
  pantheonAnDocKeyLenDocType,
  pantheonAnDocKeyLenNumber,
});

test.each([
  ['2430000000123', null, '24-300-000123'],
  ['2430000000123', lengths(0, 0), '24-300-000123'],
  ['2430000000123', lengths(4, 8), '24-3000-0000123'],
  ['243000000123', null, ' - '],
  [null, null, ' - '],
])('the key %s is shown, with %j, as %s', (acKey, company, text) => expect(asReadableKey(acKey, company)).toBe(text));
