import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { article, draftLine } from '../../drafts/testing.ts';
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
