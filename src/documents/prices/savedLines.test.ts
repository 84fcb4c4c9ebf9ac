import { expect, test } from 'vitest';
import { lineTotal, unitPrice, unitPriceBeforeRebate, vatByCode } from './savedLines.ts';

const line = (values: object = {}) => ({ anQty: 4, anPrice: 10, anRebate: 20, anPvforPay: 40.4, anPvvat: 8, anPvexcise: 0.4, ...values });
const [retail, wholesale] = [{ isRetail: true }, { isRetail: false }];

test('consumers see what they pay, companies what it costs without taxes', () => {
  expect(lineTotal(line(), retail)).toBe(40.4);
  expect(lineTotal(line(), wholesale)).toBeCloseTo(32, 10);
  expect(unitPrice(line(), retail)).toBe(10.1);
  expect(unitPrice(line(), wholesale)).toBe(10);
  expect(lineTotal({ anPvforPay: null, anPvvat: null, anPvexcise: null }, wholesale)).toBe(0);
});

test.each([
  [line({ anPvforPay: 40 }), 12.5],
  [line({ anQty: 0 }), undefined],
  [line({ anRebate: 100, anPvforPay: 0 }), undefined],
])('one unit without its rebate: %j is %s', (saved, price) => expect(unitPriceBeforeRebate(saved)).toBe(price));

test('nobody divides by a quantity of 0', () => expect(unitPrice(line({ anQty: 0 }), retail)).toBeUndefined());

test('the recapitulation adds up the lines of each VAT code', () => {
  const taxed = (acVatcode: string | null, anPvforPay: number, anPvocvat: number, anPvexcise = 0) => ({
    acVatcode,
    anPvforPay,
    anPvocvat,
    anPvexcise,
    acVatcodeNavigation: { acName: `PDV ${acVatcode}` },
  });
  expect(vatByCode([taxed('25', 1.386, 0.2772), taxed('13', 1.13, 0.13), taxed('25', 4.85, 0.95, 0.1), taxed(null, 3, 0)])).toEqual([
    { code: '25', tax: { acName: 'PDV 25' }, base: 4.91, vat: 1.23, total: 6.24 },
    { code: '13', tax: { acName: 'PDV 13' }, base: 1, vat: 0.13, total: 1.13 },
    { code: null, tax: { acName: 'PDV null' }, base: 3, vat: 0, total: 3 },
  ]);
});
