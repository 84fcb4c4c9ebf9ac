import { expect, test } from 'vitest';
import type { Article } from '../../../articles/article.ts';
import type { Customer, Warehouse } from '../../../customers/customer.ts';
import type { DocumentType } from '../../../session/user.ts';
import { obstacle } from '../../concluding/beforeConcluding.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { EnteredLine } from '../../drafts/draftLine.ts';
import { article, customer, draftLine, picked, withSerials } from '../../drafts/testing.ts';
import { withCopiedTerms, withFixedTerms } from '../../prices/offeredTerms.ts';
import { newLine } from '../lines/newLine.ts';
import { withCustomerAndTerms, withPayerPrices, withWarehouse } from './payerTerms.ts';

const list = { acIdent: 'VIJAK-8', anRtPrice: 10, anWsprice: 9, anSalePrice: 12.5, anVat: 25 };
const agreed = (acSubject: string, anSalePrice: number, nRetRabat?: number): Article =>
  article({
    ...list,
    tHeSetSubjPriceItem: [{ acSubject, anPrice: anSalePrice / 1.25, anSalePrice, anRebate: 0 }] as never,
    pHE_SearchContrctPriceAcClassif: { nRetRabat } as never,
  });
const hotel = customer({ acSubject: 'HOTEL', anRebate: 5 });
const marina = customer({ acSubject: 'MARINA', anRebate: 7 });
const camp = customer({ acSubject: 'KAMP' });
const branch = customer({ acSubject: 'DEPANDANSA', acPayer: 'HOTEL', acPayerNavigation: { anRebate: 5 } as Customer['acPayerNavigation'] });
/** The server's answers for these customers. The marina’s prices never come. */
const prices = new Map<Customer, Article>([
  [hotel, agreed('HOTEL', 10, 12)],
  [camp, agreed('KAMP', 11.25)],
]);

const shop = { isRetail: true } as DocumentType;
const wholesale = { isRetail: false } as DocumentType;

test.each<[string, DocumentType, Partial<EnteredLine>, price: number, rebate: number]>([
  ['what nobody touched gets the last one’s terms', shop, {}, 9, 0],
  ['so it does where the article’s own price holds', wholesale, {}, 0, 0],
  ['a price that was entered stays', shop, { price: 9.6 }, 9.6, 0],
  ['a rebate stays, though another one was offered just that', wholesale, { rebate1: 7 }, 0, 7],
])('several customers one after the other: %s', (_, type, entered, price, rebate1) => {
  const line = newLine(prices.get(hotel) as Article, 1, hotel, type);
  const draft = { customer: hotel, items: [{ ...line, number: 1, entered: { ...line.entered, ...entered } }] };
  const sold = [marina, hotel, marina, camp].reduce<Draft>((before, next) => {
    const changed = withCustomerAndTerms(before, next, type);
    const found = prices.get(next);
    return found ? withPayerPrices(changed, new Map([['VIJAK-8', found]]), type) : changed;
  }, draft);
  expect(sold.items[0]?.entered).toMatchObject({ price, rebate1 });
  expect(sold.items[0]?.article?.tHeSetSubjPriceItem).toMatchObject([{ acSubject: 'KAMP' }]);
});

test.each<[string, chosen: Customer[], price: number, rebates: number[]]>([
  ['has that one’s terms', [camp], 0, [0, 0]],
  ['and back has what was agreed', [camp, hotel], 6, [4, 2]],
  ['of the same payer may have other terms', [branch], 0, [5, 0]],
])('an order that is changed for another customer %s', (_, chosen, price, [rebate1, rebate2]) => {
  const line = withCopiedTerms(draftLine(prices.get(hotel) as Article, { price: 6, rebate1: 4, rebate2: 2 }), 'HOTEL');
  const sold = chosen.reduce<Draft>(
    (before, next) => {
      const changed = withCustomerAndTerms(before, next, wholesale);
      expect(changed.lacksPayerPrices).toBe(true);
      return withPayerPrices(changed, new Map([['VIJAK-8', prices.get(next) ?? agreed('HOTEL', 10)]]), wholesale);
    },
    { customer: hotel, items: [line] },
  );
  expect(sold.items[0]?.entered).toMatchObject({ price, rebate1, rebate2 });
});

test('while prices are missing, the customer’s general terms hold', () => {
  const line = draftLine(prices.get(hotel) as Article, { rebate1: 12 });
  const changed = withCustomerAndTerms({ customer: hotel, items: [line] }, marina, wholesale);
  expect(changed).toMatchObject({ lacksPayerPrices: true, items: [{ entered: { rebate1: 7 } }] });
});

test('what was delivered keeps its terms', () => {
  const delivered = withFixedTerms(draftLine(article({ ...list, anRtPrice: 0 }), { rebate1: 5 }));
  const changed = withCustomerAndTerms({ customer: hotel, items: [delivered] }, camp, wholesale);
  expect(withPayerPrices(changed, new Map([['VIJAK-8', agreed('KAMP', 11.25)]]), wholesale).items).toEqual([delivered]);
});

test.each<[string, DocumentType['functionality'], quantity: number, wantsNumbers: boolean, kept: number | undefined, isMissing: boolean]>([
  ['goods that leave are numbered anew', 'DELIVERY_NOTES', 2, true, 0, true],
  ['or by the ERP', 'DELIVERY_NOTES', 2, false, undefined, false],
  ['what comes back keeps its numbers', 'DELIVERY_NOTES', -2, true, 1, false],
  ['so does what a credit note takes back', 'APPROVALS', 2, true, 1, false],
  ['so does what comes in', 'WAREHOUSE_RECEIPT', 2, true, 1, false],
])(
  'in another warehouse %s, also in a saved document',
  (_, functionality, quantity, adminSerialNumbersAreNotAutomated, kept, isMissing) => {
    const type = {
      functionality,
      adminSerialNumbersAreNotAutomated,
      arbitraryFields: [] as unknown,
      quantityDecimalPlaces: 2,
    } as DocumentType;
    const paint = withSerials(draftLine(article({ acSerialNo: 'K' }), { quantity }), picked('L1', { quantity }));
    const draft = { items: [paint], updateExisting: true, warehouse: { acSubject: 'VP' } as Warehouse };
    const moved = withWarehouse(draft, { acSubject: 'MP' } as Warehouse, type);
    expect([moved.items[0]?.serials?.serials.length, !!obstacle(moved, type)]).toEqual([kept, isMissing]);
    expect(withWarehouse(draft, { acSubject: 'VP ' } as Warehouse, type).items).toEqual(draft.items);
  },
);

test('a transfer from another warehouse numbers its goods anew, though one company pays for both', () => {
  const warehouseOf = (acSubject: string) =>
    customer({ acSubject, acPayer: 'DEMO', acPayerNavigation: {} as Customer['acPayerNavigation'] });
  const type = { functionality: 'TRANSFER', adminSerialNumbersAreNotAutomated: true, arbitraryFields: [] as unknown } as DocumentType;
  const paint = withSerials(draftLine(article({ acSerialNo: 'K' }), { quantity: 2 }), picked('L1', { quantity: 2 }));
  const moved = withCustomerAndTerms({ items: [paint], customer: warehouseOf('VP') }, warehouseOf('MP'), type);
  expect(moved).toMatchObject({ items: [{ article: { tHeStock: null }, serials: { serials: [] } }], lacksPayerPrices: true });
});
