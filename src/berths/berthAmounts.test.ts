/*
 * Checks the arithmetic of berthAmounts: which price applies, how rebates combine, and how the
 * port's fee and the excise enter a line. The services and entries are partial objects with just
 * the fields that a case needs, so the defaults for absent fields are tested along the way.
 */
import { expect, test } from 'vitest';
import type { BerthLine } from '../documents/drafts/berthDraft.ts';
import { roundToSensible } from '../text/round.ts';
import { berthAmounts } from './berthAmounts.ts';

type Service = NonNullable<BerthLine['service']>;
type Entered = NonNullable<BerthLine['entered']>;

/**
 * Removes what floating point leaves behind, yet keeps six decimals, so that rounding to cents
 * inside berthAmounts would show up.
 */
const tidy = (amount: number) => roundToSensible(amount, 6);

// In the first row rebates of 10 and 5 make 14.5%, so 20 becomes 17.1. With three rebates the
// result keeps 33.0078125, while the price is computed with 33.008. A fee in percent is taken from
// the amount with VAT: 20 and 10% make 22.
test.each<[string, Partial<Service>, Partial<Entered>, [rebate: number, price: number, vat: number, base: number, total: number]]>([
  [
    'at the port’s price',
    { anRtprice: 20, anVAT: 25 },
    { quantity: 3, anPrice: 0, rebate1: 10, rebate2: 5 },
    [14.5, 17.1, 4.275, 51.3, 64.125],
  ],
  ['at its own price', { anRtprice: 20, anVAT: 25 }, { quantity: 1, anPrice: 15 }, [0, 15, 3.75, 15, 18.75]],
  [
    'with a rebate of three decimals',
    { anRtprice: 100 },
    { quantity: 1, rebate1: 12.5, rebate2: 12.5, rebate3: 12.5 },
    [33.007813, 66.992, 0, 66.992, 66.992],
  ],
  [
    'with a fee in percent, which goes before a fixed one',
    { anRtprice: 8, anVAT: 25, anExcisePercent: 10, anExciseValue: 1.5 },
    { quantity: 2 },
    [0, 8, 2, 16, 22],
  ],
  [
    'with a fixed fee for the whole line',
    { anRtprice: 8, anVAT: 25, anExcisePercent: 0, anExciseValue: 1.5 },
    { quantity: 4 },
    [0, 8, 2, 32, 41.5],
  ],
  ['without a price', { anVAT: 25 }, { quantity: 4 }, [0, 0, 0, 0, 0]],
])('a berth %s', (_, service, entered, expected) => {
  const { rebate, unit, line } = berthAmounts({ service: service as Service, entered: entered as Entered });
  expect([rebate, unit.basePrice, unit.vat, line.basePrice, line.total].map(tidy)).toEqual(expected);
});

// The fixed fee replaces the excise of the line and isn't multiplied by the three pieces. Beside a
// percentage it is ignored, and the excise is 3 × 1.5 again.
test.each<[string, Partial<Service>, [unit: number, line: number, total: number]]>([
  ['is no part of the total', { anExcise: 0.5, anExciseP: 2 }, [0.7, 2.1, 30]],
  ['is the fixed fee of the whole line', { anExcise: 1.5, anExciseValue: 1.5 }, [1.5, 1.5, 31.5]],
  ['is counted by pieces beside a fee in percent', { anExcise: 1.5, anExciseValue: 1.5, anExcisePercent: 10 }, [1.5, 4.5, 33]],
])('excise %s', (_, service, expected) => {
  const { unit, line } = berthAmounts({ service: { anRtprice: 10, ...service } as Service, entered: { quantity: 3 } as Entered });
  expect([unit.excise, line.excise, line.total].map(tidy)).toEqual(expected);
});

test('a line with nothing in it costs nothing', () => expect(berthAmounts({}).line).toEqual({ basePrice: 0, total: 0, excise: 0 }));
