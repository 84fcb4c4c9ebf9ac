import { expect, test } from 'vitest';
import type { Article } from '../../../articles/article.ts';
import type { DocumentType } from '../../../session/user.ts';
import { lacksExpected } from '../../concluding/beforeConcluding.ts';
import { withFixedPrice } from '../../copying/copiedLines.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { DraftLine, EditedLine, EnteredLine } from '../../drafts/draftLine.ts';
import { saveLine, withoutLines } from '../../drafts/lines.ts';
import { shadowsWithoutLines } from '../../drafts/shadowLines.ts';
import { article, draftLine } from '../../drafts/testing.ts';
import { lineAmounts } from '../../prices/lineAmounts.ts';
import { withCopiedTerms, withDecidedTerms, withFixedTerms } from '../../prices/offeredTerms.ts';
import { agreedLine, newLineIn, withArticle } from './newLine.ts';

test.each([
  ['a price of its own goes with the old article', 13 / 1.25, 20 / 1.25],
  ['one that was typed stays', 8, 8],
  ['a deduction goes with it too', -12.5, 20 / 1.25],
])('another article on a line for a consumer: %s', (_, price, after) => {
  const sold = article({ anSalePrice: 13, anVat: 25 });
  const other = article({ acIdent: 'MATICA-8', anSalePrice: 20, anVat: 25 });
  const { entered } = withArticle(draftLine(sold, { price, rebate2: 3 }), other, 1, { items: [] }, { isRetail: true } as DocumentType);
  expect(entered).toMatchObject({ price: after, rebate2: 3, pantheonAcIdent: 'MATICA-8' });
});

const withTyped = (line: DraftLine, typed: Partial<EnteredLine>): DraftLine => ({ ...line, entered: { ...line.entered, ...typed } });
const wholesale = { adminDefaultAcPriceRate: '1' } as DocumentType;
const disc = article({ acIdent: 'BRUSNA', anRtPrice: 0.9 });
const diamond = article({ acIdent: 'DIJAMANTNA', anRtPrice: 26.6 });
const unpriced = article({ acIdent: 'PO MJERI' });
/** As it came with the delivery note that the invoice is made of. */
const delivered = (terms: Partial<EnteredLine> = {}) => {
  const entered = {
    quantity: 5,
    price: 0.71,
    rebate1: 10,
    rebate2: 3,
    originPantheonDetails: [{ acKey: '2633000000001', anNo: 1 }],
    ...terms,
  };
  return withCopiedTerms(withFixedTerms(draftLine(withFixedPrice(disc, entered.price), entered, 0)));
};

test.each<[string, line: DraftLine, chosen: Article[], price: number, rebates: number[]]>([
  ['has its own price', delivered(), [diamond], 26.6, [0, 3]],
  ['that is corrected back has what was agreed', delivered(), [diamond, disc], 0.71, [10, 3]],
  ['that is corrected back is free if it was', delivered({ price: 0 }), [diamond, disc], 0, [10, 3]],
  ['without a price of its own has the old one', delivered(), [diamond, unpriced], 0.71, [0, 3]],
  ['has the price that was typed', withTyped(delivered(), { price: 0.5 }), [diamond], 0.5, [0, 3]],
  ['is a gift too', delivered({ rebate1: 100 }), [diamond], 26.6, [100, 3]],
  ['is no deduction', delivered({ price: -0.71 }), [diamond], 26.6, [0, 3]],
  ['has the price that was decided', withDecidedTerms(delivered()), [diamond], 0.71, [10, 3]],
])('an article in place of a delivered one %s', (_, line, chosen, price, rebates) => {
  const draft = { items: [line] };
  const corrected = chosen.reduce<EditedLine>((before, other) => withArticle(before, other, 5, draft, wholesale), line);
  const { rebate1, rebate2 } = corrected.entered;
  expect([lineAmounts(corrected, undefined, wholesale).unit.priceBeforeRebate, [rebate1, rebate2]]).toEqual([price, rebates]);
});

test('a copied line that was deleted and is entered again is that line again, whatever stood there in the end', () => {
  const mistyped = withTyped(delivered(), { price: 71, quantity: 50 });
  const draft = withoutLines({ items: [mistyped], sources: [] }, [mistyped]);
  const { acKey, anNo } = mistyped.entered.originPantheonDetails?.[0] ?? {};
  const source = { originPantheonDetails: [{ acKey, anNo }] };
  expect(newLineIn(draft, disc, 5, wholesale).entered).toMatchObject({ ...source, quantity: 5, price: 0.71, rebate1: 10 });
  // Saved documents that are changed, orders that are, and repeated ones.
  for (const again of [{ updateExisting: true }, { isSecond: true }, { sources: undefined }]) {
    const changed = { ...draft, ...again };
    expect(newLineIn(changed, disc, 5, wholesale).entered).toMatchObject({ ...source, price: 0, rebate1: 0 });
    expect(newLineIn(changed, { ...disc, anRtPrice: 0 }, 5, wholesale).entered).toMatchObject({ ...source, price: 0.71, rebate1: 10 });
  }
  expect(newLineIn(draft, diamond, 5, wholesale).entered.originPantheonDetails).toBeUndefined();
  const corrected = withArticle(draftLine(diamond), disc, 5, draft, wholesale);
  expect(corrected.entered).toMatchObject({ ...source, price: 0.71, rebate1: 10 });
});

test('what is entered at once in place of two copied lines is from both', () => {
  const items = [1, 2].map((anNo) => ({
    ...delivered({ quantity: 5, originPantheonDetails: [{ acKey: '2633000000001', anNo }] }),
    number: anNo,
  }));
  const draft = withoutLines({ items }, items);
  const saved = saveLine(draft, newLineIn(draft, disc, 8, wholesale), wholesale, new Date());
  const sources = saved?.draft.items.map(({ entered }) => [entered.originPantheonDetails?.[0]?.anNo, entered.quantity]);
  expect(sources).toEqual([
    [1, 5],
    [2, 3],
  ]);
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

test('an article that was deleted in the place of an ordered one is sold for itself when it is entered again', () => {
  const other = article({ acIdent: 'VIJAK-10' });
  const { number: _, ...line } = shadowItems[0];
  const instead = { ...withArticle(line, other, 3, { items: [], shadowItems }, wholesale), number: 1 };
  const draft = withoutLines({ items: [instead], shadowItems }, [instead]);
  expect(newLineIn(draft, other, 3, wholesale).entered.originPantheonDetails).toBeUndefined();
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

const pallet = article({ acIdent: 'PALETA' });
const pallets = [ordered('PALETA', 1, { quantity: 2 }), ordered('PALETA', 2, { quantity: -3 })] as const;
const [out, back] = pallets;

test.each<[string, begun: Partial<Draft>, scanned: number[], quantities: number[]]>([
  ['are scanned', { shadowItems: pallets }, [2, 3], [2, -3]],
  ['are scanned where those that come back stand already', { shadowItems: pallets, items: [{ ...back, number: 1 }] }, [2], [-3, 2]],
  [
    'are scanned after more came back than was ordered',
    { shadowItems: [back, out], items: [{ ...back, number: 1, entered: { ...back.entered, quantity: -5 } }] },
    [2],
    [-5, 2],
  ],
  ['were copied, deleted and are scanned again', withoutLines({ items: pallets }, [out]), [2], [-3, 2]],
])('pallets that go out and others that come back stay apart when they %s', (_, begun, scanned, quantities) => {
  const draft = scanned.reduce<Draft>(
    (draft, quantity) => {
      const line = agreedLine(draft, { article: pallet }, quantity, wholesale) ?? newLineIn(draft, pallet, quantity, wholesale);
      return saveLine(draft, line, wholesale, new Date())?.draft ?? draft;
    },
    { items: [], returnable: [back], ...begun },
  );
  expect(draft.items.map(({ entered }) => entered.quantity)).toEqual(quantities);
});

test('scanned pallets that come back are shown as such before they are saved', () => {
  const draft = { items: [{ ...out, number: 1 }], returnable: [back], shadowItems: pallets };
  expect(agreedLine(draft, { article: pallet }, 3, wholesale)?.entered.quantity).toBe(-3);
});
