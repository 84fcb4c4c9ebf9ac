import { expect, test } from 'vitest';
import { applyMask, toNumber } from './typed.ts';

test.each([
  ['1,5', 1.5],
  ['1.5', 1.5],
  ['−2', -2],
  [' 12 ', 12],
  ['', undefined],
  ['1.250,00', 1250],
  ['−12.345.678,5', -12345678.5],
  ['1,250.00', 1250],
  ['1.250.000', 1250000],
  ['1.250', 1.25],
  ['1.25,00', undefined],
  ['1.2500,00', undefined],
  ['1e5', undefined],
  ['5 kg', undefined],
])('%s typed is the number %s', (text, number) => expect(toNumber(text)).toBe(number));

test.each([
  ['1234', '##/##', '12/34'],
  ['12/3', '##/##', '12/3'],
  ['123', '##/##', '12/3'],
  ['12', '##/##', '12'],
  ['12/345', '##/##', '12/34'],
  ['05032026', '##.##.####', '05.03.2026'],
  ['05.03-2026', '##/##/####', '05/03/2026'],
])('%s in the layout %s is %s', (typed, mask, text) => expect(applyMask(typed, mask)).toBe(text));
