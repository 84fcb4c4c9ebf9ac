import { expect, test } from 'vitest';
import type { Customer } from '../customers/customer.ts';
import { article, customer } from '../documents/drafts/testing.ts';
import type { Article } from './article.ts';
import { customerRebate, netPrice, ownPrice, type PriceSettings, shownPrice } from './prices.ts';

const agreed = (...terms: object[]) => ({ tHeSetSubjPriceItem: terms }) as Partial<Article>;
const own = (values: object) => agreed({ acSubject: 'HOTEL', anPrice: 0, anRebate: 0, anSalePrice: 0, ...values });
const inWarehouse = (values: object) => ({ tHeSetItemPriceForWrh: [{ anRtprice: 0, anSalePrice: 0, ...values }] }) as Partial<Article>;
const contract = (values: object) => ({ pHE_SearchContrctPriceAcClassif: values }) as Partial<Article>;
const contract2 = (values: object) => ({ pHE_SearchContrctPriceAcClassif2: values }) as Partial<Article>;
const paidBy = (payer: Partial<Customer>) =>
  ({ acSubject: 'HOTEL', acPayer: 'GRUPA', acPayerNavigation: customer(payer) }) as Partial<Customer>;
/** The buyer, unless a case names somebody else. */
const hotel = (values: Partial<Customer>) => customer({ acSubject: 'HOTEL', ...values });
const type = (values: Partial<PriceSettings>) => ({ isRetail: false, ...values }) as PriceSettings;

const rates = { anRtPrice: 10, anWsprice: 9, anWsprice2: 8, anSalePrice: 12.5 };

test.each<[string, Partial<Article>, Partial<Customer>, Partial<PriceSettings>, number]>([
  ['the customer’s own price', { ...own({ anPrice: 7 }), ...inWarehouse({ anRtprice: 11 }) }, { acPriceRate: '2' }, {}, 7],
  [
    'the price in the warehouse, where the customer’s own is 0',
    { ...own({}), ...inWarehouse({ anRtprice: 11 }) },
    { acPriceRate: '2' },
    {},
    11,
  ],
  ['the price of the customer’s rate, before a contract’s', contract({ nRetCena: 6 }), { acPriceRate: '2' }, {}, 9],
  ['the rate of the payer', {}, { acPriceRate: '1', ...paidBy({ acPriceRate: '3' }) }, {}, 8],
  ['the customer’s own rate, when they pay themselves', {}, { ...paidBy({ acPriceRate: '3' }), acPriceRate: '2', acPayer: 'HOTEL' }, {}, 9],
  [
    'the customer’s own rate, when the payer is left blank',
    {},
    { ...paidBy({ acPriceRate: '3' }), acPriceRate: '2', acPayer: '  ' },
    {},
    9,
  ],
  ['the rate that the document type forces', {}, { acPriceRate: '1' }, { adminForceAcPriceRate: ' 2 ' }, 9],
  ['the document type’s usual rate, without a rate of the customer’s own', {}, {}, { adminDefaultAcPriceRate: '3' }, 8],
  [
    'the usual rate before a contract, without a rate of the customer’s own',
    contract({ nRetCena: 6 }),
    {},
    { adminDefaultAcPriceRate: '3' },
    8,
  ],
  ['the usual rate, when the customer’s own is blank', {}, { acPriceRate: ' ' }, { adminDefaultAcPriceRate: '3' }, 8],
  [
    'a contract, when the customer’s own rate is blank',
    contract2({ nRetCena: 6 }),
    { acPriceRate: '' },
    { adminDefaultAcPriceRate: '3' },
    6,
  ],
  ['the contract for the first class of articles', { ...contract({ nRetCena: 5 }), ...contract2({ nRetCena: 6 }) }, {}, {}, 5],
  ['nothing, when the rate is none of the three', {}, { acPriceRate: ' 2' }, { adminDefaultAcPriceRate: '3' }, 0],
])('a new item costs %s', (_, prices, buyer, settings, price) => {
  expect(netPrice(article({ ...rates, ...prices }), hotel(buyer), type(settings))).toBe(price);
});

test.each<[string, Partial<Article>, boolean, shown: number, withoutTaxes: number]>([
  ['companies see prices without taxes', own({ anPrice: 7, anSalePrice: 8.75 }), false, 7, 7],
  ['consumers see their own price with taxes', own({ anPrice: 7, anSalePrice: 8.75 }), true, 8.75, 7],
  ['consumers see the price on this shop’s shelf', { ...own({}), ...inWarehouse({ anSalePrice: 13.5 }) }, true, 13.5, 10.8],
  ['consumers see the article’s price', {}, true, 12.5, 10],
  ['what has no price on the shelf costs consumers its list price, tax and deposit', { anSalePrice: 0, anExcise: 0.1 }, true, 11.35, 9],
  ['what costs no more than its deposit costs nothing without it', { anSalePrice: 0.05, anExcise: 0.1 }, true, 0.05, 0],
])('%s', (_, prices, isRetail, ...expected) => {
  const [sold, buyer] = [article({ ...rates, anVat: 25, ...prices }), hotel({ acPriceRate: '2' })];
  expect([shownPrice, ownPrice].map((priceOf) => priceOf(sold, buyer, type({ isRetail })))).toEqual(expected);
});

test.each<[string, Partial<Article>, Partial<Customer>, number]>([
  ['a contract’s', { ...contract({ nRetRabat: 12 }), ...own({ anRebate: 3 }) }, { anRebate: 5 }, 12],
  ['the payer’s', contract({ nRetRabat: 0 }), { anRebate: 5, ...paidBy({ anRebate: 7 }) }, 7],
  ['the customer’s', own({ anRebate: 3 }), { anRebate: 5 }, 5],
  ['that of the customer’s own price', own({ anRebate: 3 }), {}, 3],
  ['none', {}, {}, 0],
])('a new item starts with %s rebate', (_, prices, buyer, rebate) => expect(customerRebate(article(prices), hotel(buyer))).toBe(rebate));

test.each<[string, Partial<Customer> | undefined, [price: number, onTheShelf: number, rebate: number]]>([
  ['the payer', paidBy({}), [6, 7.5, 2]],
  ['the customer, where nothing was agreed with the payer', { ...paidBy({}), acPayer: 'MARINA' }, [7, 8.75, 3]],
  ['nobody, where neither has agreed on anything', { acSubject: 'MARINA', acPriceRate: '1' }, [10, 12.5, 0]],
  ['nobody, without a customer', undefined, [0, 12.5, 0]],
])('of all agreed prices those of %s count', (_, buyer, expected) => {
  const terms = [
    { acSubject: 'KAMP', anPrice: 5, anSalePrice: 6.25, anRebate: 1 },
    { acSubject: 'HOTEL', anPrice: 7, anSalePrice: 8.75, anRebate: 3 },
    { acSubject: 'GRUPA ', anPrice: 6, anSalePrice: 7.5, anRebate: 2 },
  ];
  const [sold, who] = [article({ ...rates, ...agreed(...terms) }), buyer && customer(buyer)];
  expect([netPrice(sold, who, undefined), shownPrice(sold, who, type({ isRetail: true })), customerRebate(sold, who)]).toEqual(expected);
});
