import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { article, draftLine } from '../../drafts/testing.ts';
import { withArticle } from './newLine.ts';

test.each([
  ['a price of its own goes with the old article', 13 / 1.25, 20 / 1.25],
  ['an agreed price stays', 8, 8],
])('another article on a line for a consumer: %s', (_, price, after) => {
  const sold = article({ anSalePrice: 13, anVat: 25 });
  const other = article({ acIdent: 'MATICA-8', anSalePrice: 20, anVat: 25 });
  const { entered } = withArticle(draftLine(sold, { price, rebate2: 3 }), other, 1, undefined, { isRetail: true } as DocumentType);
  expect(entered).toMatchObject({ price: after, rebate2: 3, pantheonAcIdent: 'MATICA-8' });
});
