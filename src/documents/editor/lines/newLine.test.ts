import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { lacksExpected } from '../../concluding/beforeConcluding.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { DraftLine, EnteredLine } from '../../drafts/draftLine.ts';
import { saveLine } from '../../drafts/lines.ts';
import { shadowsWithoutLines } from '../../drafts/shadowLines.ts';
import { article, draftLine } from '../../drafts/testing.ts';
import { lineAmounts } from '../../prices/lineAmounts.ts';
import { withFixedTerms } from '../../prices/offeredTerms.ts';
import { withArticle } from './newLine.ts';

test.each([
  ['a price of its own goes with the old article', 13 / 1.25, 20 / 1.25],
  ['an agreed price stays', 8, 8],
  ['a deduction goes with it too', -12.5, 20 / 1.25],
])('another article on a line for a consumer: %s', (_, price, after) => {
  const sold = article({ anSalePrice: 13, anVat: 25 });
  const other = article({ acIdent: 'MATICA-8', anSalePrice: 20, anVat: 25 });
  const { entered } = withArticle(draftLine(sold, { price, rebate2: 3 }), other, 1, { items: [] }, { isRetail: true } as DocumentType);
  expect(entered).toMatchObject({ price: after, rebate2: 3, pantheonAcIdent: 'MATICA-8' });
});

test.each<[string, acIdent: string, quantity: number, price: number, from: number | undefined]>([
  ['one that is sold costs what it costs', 'MATICA-8', 3, 0, undefined],
  ['one that comes back too has the price at which it was sold', 'PODLOŽAK', -3, 7, 2],
])('another article in place of a returned one: %s', (_, acIdent, quantity, price, from) => {
  const sold = (code: string, anNo: number, own: number) =>
    draftLine(article({ acIdent: code }), { quantity: -4, price: own, originPantheonDetails: [{ acKey: '2633000000001', anNo }] }, anNo);
  const returnable = [sold('VIJAK-8', 1, 5), sold('PODLOŽAK', 2, 7)] as const;
  const draft = { items: returnable.slice(0, 1), returnable, negateValues: true };
  const { number, entered } = withArticle(returnable[0], article({ acIdent, anWsprice: 20 }), 3, draft, {} as DocumentType);
  expect([number, entered.quantity, entered.price, entered.originPantheonDetails?.[0]?.anNo]).toEqual([1, quantity, price, from]);
});

const ordered = (acIdent: string, anNo: number, terms: Partial<EnteredLine>) =>
  withFixedTerms(draftLine(article({ acIdent }), { ...terms, originPantheonDetails: [{ acKey: '2601000000001', anNo }] }, -anNo));
const shadowItems = [
  ordered('VIJAK-8', 1, { quantity: 4, price: 8, rebate1: 5, rebate2: 2, rebate3: 1, note: 'pocinčani' }),
  ordered('MATICA-8', 2, { quantity: 4, price: 3 }),
  ordered('UZORAK', 3, { quantity: 1, price: 0 }),
] as const;
const [, , sample] = shadowItems;

test.each<[string, expected: DraftLine, acIdent: string, terms: Partial<EnteredLine>]>([
  ['all that was agreed', shadowItems[0], 'VIJAK-10', shadowItems[0].entered],
  ['the line of an article that was ordered too', shadowItems[0], 'MATICA-8', shadowItems[1].entered],
])('another article in place of an ordered one gets %s', (_, { number: _number, ...line }, acIdent, terms) => {
  const other = article({ acIdent, anWsprice: 20 });
  const { entered } = withArticle(line, other, 3, { items: [], shadowItems }, { isRetail: true } as DocumentType);
  expect(entered).toEqual({ ...terms, quantity: 3, packQuantity: 0, pantheonAcIdent: acIdent });
});

test('what goes in the place of a gift is one too', () => {
  const type = { adminDefaultAcPriceRate: '1' } as DocumentType;
  const line = withArticle(sample, article({ acIdent: 'VIJAK-10', anRtPrice: 20 }), 1, { items: [], shadowItems }, type);
  expect(lineAmounts(line, undefined, type).line.total).toBe(0);
});

test('one article can go in the place of several: the order waits for none of them', () => {
  const other = article({ acIdent: 'VIJAK-10' });
  const type = { appendToItemIfExists: true } as DocumentType;
  const draft = shadowItems.reduce<Draft>(
    (draft, { number: _, ...line }) =>
      saveLine(draft, withArticle(line, other, line.entered.quantity, draft, type), type, new Date())?.draft ?? draft,
    { items: [], shadowItems },
  );
  expect(draft.items.map(({ entered }) => entered.originPantheonDetails?.[0]?.anNo)).toEqual([1, 2, 3]);
  expect([shadowsWithoutLines(draft), lacksExpected(draft)]).toEqual([[], false]);
});
