import { expect, test } from 'vitest';
import { paymentSlipText } from './paymentSlip.ts';

const payment = {
  payer: { name: 'Ugostiteljski obrt Kod Ane i Marka, vl. Ana Anić', address: 'Obala 1', place: 'HR-51000 Rijeka' },
  recipient: { name: ' Demo d.o.o.\r\n', address: 'Ulica\n2', place: '10000 Zagreb' },
  amount: 1234.325,
  iban: 'HR12 1001 0051 8630 0016 0',
  reference: '1-P1-2',
  description: 'Račun 1/P1/2',
};

test('fourteen lines for the bank', () => {
  expect(paymentSlipText(payment)).toBe(
    [
      'HRVHUB30',
      'EUR',
      '000000000123433',
      'Ugostiteljski obrt Kod Ane i M',
      'Obala 1',
      '51000 Rijeka',
      'Demo d.o.o.',
      'Ulica 2',
      '10000 Zagreb',
      'HR1210010051863000160',
      'HR00',
      '1-P1-2',
      'COST',
      'Račun 1/P1/2',
      '',
    ].join('\n'),
  );
});

test('a refund has no payment slip, a free document one of nothing', () => {
  expect(paymentSlipText({ ...payment, amount: -0.01 })).toBeUndefined();
  expect(paymentSlipText({ ...payment, amount: 0 })?.split('\n')[2]).toBe('000000000000000');
});
