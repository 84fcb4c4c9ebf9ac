import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { article, customer, draftLine } from '../../drafts/testing.ts';
import { withTerms } from './payerTerms.ts';

test("another payer's terms hold for what the user didn't enter himself", () => {
  const sold = article({ anRtPrice: 10, anSalePrice: 12.5, anVat: 25 });
  const cheaper = { ...sold, anSalePrice: 10 };
  const [before, now] = [customer({ acSubject: 'A', anRebate: 5 }), customer({ acSubject: 'B', anRebate: 12 })];
  const terms = (entered: object) => {
    const { price, rebate1 } = withTerms(draftLine(sold, entered), cheaper, before, now, { isRetail: true } as DocumentType).entered;
    return [price, rebate1];
  };
  expect([terms({ price: 10, rebate1: 5 }), terms({ price: 9, rebate1: 20 })]).toEqual([
    [8, 12],
    [9, 20],
  ]);
});
