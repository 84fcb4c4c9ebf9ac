import { expect, test } from 'vitest';
import { type LinesLook, lineFigures } from './pricedLines.ts';

const line = {
  anNo: 1,
  acName: 'Vijak',
  acIdent: 'VIJ-1',
  acUm: 'KOM',
  acNote: null,
  acIdentNavigation: null,
  // Ten pieces at 8 euros without tax and 20 % off, with 25 % VAT and an excise of half a euro.
  anQty: 10,
  anPrice: 8,
  anRebate: 20,
  anPvforPay: 80.5,
  anPvvat: 16,
  anPvexcise: 0.5,
};
const look: LinesLook = {
  type: { isRetail: false, quantityDecimalPlaces: 0 },
  currency: 'EUR',
  hidesPrices: false,
  hasExcise: false,
  hasRebate: false,
};
const own = [{ label: 'Boja', value: 'crna' }];

test.each<[string, Partial<LinesLook>, string[]]>([
  ['companies see prices without tax', {}, ['EUR 8,00', 'Boja crna', 'KOM 10', 'base_for_vat EUR 64,00']],
  [
    'consumers see what they would pay without the discount',
    { type: { isRetail: true, quantityDecimalPlaces: 0 }, hasRebate: true },
    ['EUR 10,06', 'Boja crna', 'discount % 20,00', 'KOM 10', 'total EUR 80,50'],
  ],
  ['each line has its excise when one has', { hasExcise: true }, ['EUR 8,00', 'Boja crna', 'PN 0,05', 'KOM 10', 'base_for_vat EUR 64,00']],
  ['some see no prices', { hidesPrices: true, hasExcise: true, hasRebate: true }, ['Boja crna', 'KOM 10']],
])('%s', (_, changes, figures) => {
  const { cells, total } = lineFigures(line, { ...look, ...changes }, own);
  expect([...cells, ...(total ? [total] : [])].map(({ label, value }) => `${label} ${value}`)).toEqual(figures);
});
