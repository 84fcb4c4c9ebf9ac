import { expect, test } from 'vitest';
import { type AccountCustomer, foundCustomers, isNegative, levelName, valueLines } from './levels.ts';

const total = (more: object) => ({
  currency: null,
  credit: 0,
  creditInCurrency: 0,
  debit: 0,
  debitInCurrency: 0,
  value: 0,
  valueInCurrency: 0,
  ...more,
});

test('a currency of which nothing is known counts as nothing', () => {
  expect(valueLines([null, total({ currency: 'USD', debitInCurrency: 5, valueInCurrency: -2 })])).toEqual([
    { debit: 0, credit: 0, balance: 0, currency: undefined },
    { debit: 5, credit: 0, balance: -2, currency: 'USD' },
  ]);
  expect(valueLines(null)).toEqual([]);
});

test.each([
  [[100, -150], true],
  [[100, -100], false],
])('the sum of %j in the company’s currency is negative: %s', (values, expected) => {
  expect(isNegative(values.map((value) => total({ value, valueInCurrency: 1 })))).toBe(expected);
});

test.each([
  [' 1200 ', 'Kupci', '1200 / Kupci'],
  ['Kupci', ' Kupci ', 'Kupci'],
  ['  ', null, '-'],
  [null, 'Kupci', '- / Kupci'],
])('a step with the title %j and the subtitle %j is called "%s"', (title, subtitle, name) =>
  expect(levelName({ title, subtitle })).toBe(name),
);

test.each([
  ['  HRAST ', ['K1']],
  ['Kovacevic', ['K2']],
  ['k', ['K1', 'K2']],
  ['', ['K1', 'K2', null]],
  ['x', []],
])('the search for "%s" finds %j', (search, codes) => {
  const customers = [
    { customer: 'K1', customerName: 'Hrast d.o.o.', value: null },
    { customer: 'K2', customerName: 'Kovačević', value: null },
    { customer: null, customerName: null, value: null },
  ] as AccountCustomer[];
  expect(foundCustomers(customers, search).map(({ customer }) => customer)).toEqual(codes);
});
