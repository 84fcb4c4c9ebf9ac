import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { article, draftLine } from '../../drafts/testing.ts';
import { type LineTexts, lineOf, lineTexts } from './lineTexts.ts';
import { withTypedPrice } from './priceEntry.ts';
import { priceProblem } from './priceField.ts';

const type = (values: Partial<DocumentType> = {}) => ({ quantityDecimalPlaces: 2, ...values }) as DocumentType;
const sold = article({ anRtPrice: 10, anSalePrice: 13, anVat: 25 });

test.each<[string, DocumentType, number, Partial<LineTexts>, number]>([
  ["the article's own price stays its own", type(), 0, {}, 0],
  ['a price of a company is stored as typed', type(), 0, { price: '8,5' }, 8.5],
  ['a price of a consumer is stored without taxes', type({ isRetail: true }), 10, { price: '15' }, 12],
  ["a line's price keeps its decimals when nobody changed it", type({ isRetail: true }), 10.3333, { quantity: '2' }, 10.3333],
  ['an emptied field leaves the price as it was', type(), 7, { price: '' }, 7],
])('%s', (_, settings, price, typed, stored) => {
  const line = draftLine(sold, { price, quantity: 1 });
  const before = lineTexts(line, {}, settings);
  expect(lineOf(line, { ...before, ...typed }, before, settings).price).toBe(stored);
});

test.each([
  ['0,004', false, 'enter_at_least_x'],
  ['0,005', false, undefined],
  ['0,10', true, 'enter_at_least_x'],
  ['0,11', true, undefined],
  ['-1', false, 'enter_a_positive_number'],
])('a price of %s that was typed for a bottle with a deposit of 0,10 (in a shop: %s): %s', (typed, isRetail, problem) =>
  expect(priceProblem(typed, draftLine(article({ anExcise: 0.1 })), { isRetail })).toBe(problem),
);

test.each([
  ['15', 12],
  ['15,', 12],
  ['0', 10],
  ['', 10],
])('after “%s” is typed in a price change, a line that cost 10 costs %d', (text, price) => {
  const line = draftLine(sold, { price: 10, quantity: 1 }, 4);
  const changed = { ...line, entered: { ...line.entered, price: 99 } };
  const draft = withTypedPrice({ items: [changed] }, { code: '3850001', text, line }, type({ isRetail: true }));
  expect(draft?.items[0]?.entered.price).toBe(price);
});

test('consumers see prices with taxes: those of the line have them added, the one on the shelf has them', () => {
  const shown = (price: number) => lineTexts(draftLine(sold, { price }), {}, type({ isRetail: true })).price;
  expect([shown(12), shown(0)]).toEqual(['15,00', '13,00']);
});
