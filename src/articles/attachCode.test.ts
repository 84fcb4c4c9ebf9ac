import { expect, test } from 'vitest';
import { codeAlone } from './attachCode.tsx';

test.each([
  ['2800063012501', 'T', 7, '2800063'],
  ['2800063', 'T', 7, undefined],
  ['2800063012501', 'F', 7, undefined],
  ['2800063012501', 'T', 0, undefined],
])(
  '%s of an article with a quantity in its code: %s, which begins after %s signs, can be %s',
  (code, acQtyInCode, pantheonAnQtyInCodeLen, expected) => {
    expect(codeAlone(code, { acQtyInCode }, { pantheonAnQtyInCodeLen })).toBe(expected);
  },
);
