import { expect, test } from 'vitest';
import type { PriceSettings } from '../../articles/prices.ts';
import type { EnteredLine } from '../drafts/draftLine.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { cardAmounts } from './cardAmounts.ts';

const sold = article({ anVat: 25, anExcise: 0.1, anRtPrice: 10 });
const ofRate1 = { isRetail: false, adminDefaultAcPriceRate: '1' } as PriceSettings;

test.each<[string, Partial<EnteredLine>[], boolean, object]>([
  ['one line', [{ quantity: 3, price: 8, rebate1: 10 }], false, { price: 8, rebate: 10, excise: 0.1, total: 21.6 }],
  ['one line for a consumer', [{ quantity: 3, price: 8, rebate1: 10 }], true, { price: 10.1, rebate: 10, excise: 0.1, total: 27.3 }],
  [
    'lines at one price, entered or not',
    [{ quantity: 1 }, { quantity: 2, price: 10 }],
    false,
    { price: 10, rebate: 0, excise: 0.1, total: 30 },
  ],
  [
    'lines at several prices',
    [
      { quantity: 1, price: 8 },
      { quantity: 2, price: 9 },
    ],
    false,
    { price: undefined, rebate: 0, excise: 0.1, total: 26 },
  ],
  [
    'lines with several rebates',
    [
      { quantity: 1, rebate1: 5 },
      { quantity: 2, rebate2: 10 },
    ],
    false,
    { price: 10, rebate: undefined, excise: 0.1, total: 27.5 },
  ],
])('a card for %s', (_, lines, isRetail, amounts) => {
  expect(
    cardAmounts(
      lines.map((entered) => draftLine(sold, entered)),
      undefined,
      { ...ofRate1, isRetail },
    ),
  ).toEqual(amounts);
});
