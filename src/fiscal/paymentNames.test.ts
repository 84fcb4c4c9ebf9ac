import { expect, test } from 'vitest';
import { fiscalGroupName, paymentTypeName } from './paymentNames.ts';

test.each([
  ['T', 'bank_account', 'bank_account_short', ''],
  ['K', 'cards', 'cards_short', 'payment_card'],
  ['t', undefined, undefined, ''],
  [null, undefined, undefined, ''],
])('a payment method with the letter %s', (letter, name, short, type) => {
  expect([fiscalGroupName(letter), fiscalGroupName(letter, { short: true }), paymentTypeName(letter)]).toEqual([name, short, type]);
});
