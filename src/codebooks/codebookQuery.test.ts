/*
 * Checks that the codebooks on the device answer as the server does, and what a scan does when the
 * device has nothing to answer with. The setup fills the test company's store, signs in and
 * downloads the codebooks; after that `both` puts a question to each place and `comparable` evens
 * out harmless differences. `asked` collects the names of the operations that reach the server, so
 * a test empties it before the step whose questions it counts. The tests share one store and one
 * device database: later ones delete tables and sell out an article, so their order matters.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import {
  THeSetItemCategPagedQuery,
  THeSetItemExtItemSubjByBarcodeParametrizedQuery,
  THeSetItemPagedQuery,
} from '../articles/articles.generated.ts';
import { customerRebate, netPrice, shownPrice } from '../articles/prices.ts';
import { THeStockSerialNosPagedParametrizedQuery } from '../articles/stock.generated.ts';
import { THeSetSubjContactForSubjectQuery } from '../customers/contacts.generated.ts';
import { THeSetSubjPagedQuery } from '../customers/customers.generated.ts';
import { deliveryMethods, payMethods } from '../customers/methods.ts';
import { THeSetSubjContactTPaUsersQuery } from '../customers/users.generated.ts';
import { articleByCode, articleForPayer, checkStock } from '../documents/articlePicker/articleByCode.ts';
import type { KnownLines } from '../documents/articlePicker/lineByCode.ts';
import type { Draft } from '../documents/drafts/draft.ts';
import { article, draftLine } from '../documents/drafts/testing.ts';
import { withFixedTerms } from '../documents/prices/offeredTerms.ts';
import { downloadCodebooks } from '../offline/codebooks/download.ts';
import type { Operation } from '../server/operation.ts';
import { connectTo } from '../server/testing.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { currentUser, signIn } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { keepRecord } from '../storage/erp/keepRecord.ts';
import { localData } from '../storage/localData.ts';
import { isDate, readDateTime } from '../text/dates.ts';
import { compareTexts } from '../text/strings.ts';
import { showSnackBar } from '../ui/dialogs/messages.tsx';
import { codebookQuery } from './codebookQuery.ts';

vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  // Everything else in the module stays real; only the opening goes to a test database. The import
  // is inside the function because `vi.mock` is hoisted above the imports of this file.
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId),
}));

vi.mock('../ui/dialogs/messages.tsx', () => ({ showSnackBar: vi.fn(() => () => {}) }));

const company = testCompany({ articles: 60, customers: 30 });
const asked = connectTo(company);
const { store } = company;

/**
 * Taken once, so that the server and the device are asked about the same moment.
 */
const now = new Date().toISOString();
/**
 * Midnight UTC of the day that lies so many days back: the ISO text is cut after its first 10
 * characters, which are the date, and 86,400,000 ms are one day.
 */
const daysAgo = (days: number) => `${new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)}T00:00:00Z`;
/**
 * Known only after signing in, so code that runs while the file loads must not read it.
 */
let type: DocumentType;

beforeAll(async () => {
  const marina = { acSubject: 'K00002', anSalePrice: 0 };
  // For VIJ-0001 the price 8 counts: it started 10 days ago, after 7 (20 days) and 9 (30 days),
  // and the price 1, though it started later, ended yesterday. As 8 is neither first nor last,
  // lowest nor highest here, only a choice by dates finds it. VIJ-0002 has the price 0, which
  // means none, but a rebate of 3.
  store.insertAll('THeSetSubjPriceItem', [
    { ...marina, acIdent: 'VIJ-0001', anPrice: 7, adDateStart: daysAgo(20) },
    { ...marina, acIdent: 'VIJ-0001', anPrice: 8, adDateStart: daysAgo(10) },
    { ...marina, acIdent: 'VIJ-0001', anPrice: 9, adDateStart: daysAgo(30) },
    { ...marina, acIdent: 'VIJ-0001', anPrice: 1, adDateStart: daysAgo(5), adDateEnd: daysAgo(1) },
    { ...marina, acIdent: 'VIJ-0002', anPrice: 0, anRebate: 3, adDateStart: daysAgo(5) },
  ]);
  // Terms for the whole class VIJ. They fill what the terms for a single article leave open: the
  // price 4 for VIJ-0002 and the rebate 11 for VIJ-0001.
  store.insert('THeSetSubjPriceCateg', {
    ...marina,
    acInvoInOut: 'P',
    acClassif: 'VIJ',
    anPrice: 4,
    anRebate: 11,
    adDateStart: daysAgo(5),
  });
  // Signing in comes after the rows above and before the download: the types are read from the
  // signed-in user, and the download can only bring prices that are in the store by then.
  await signIn(await tokenOf(company, 'demo'));
  type = documentTypes(currentUser()).find((each) => each.type === '0110') ?? expect.fail('0110');
  expect(await downloadCodebooks()).toEqual([]);
});

/** The answers of the server and of the device. */
async function both<Result, Variables>(operation: Operation<Result, Variables>, variables: Variables): Promise<[Result, Result]> {
  // Turning the setting off in a copy of the type sends the question to the server, while the same
  // type unchanged is answered by the device.
  const server = await codebookQuery(operation, variables, { ...type, recommendToMakeCodebooksOffline: false });
  // The array is emptied in place, because the connection goes on writing to this very one.
  asked.length = 0;
  const device = await codebookQuery(operation, variables, type);
  // An operation that the device can't answer goes to the server without an error. Without this
  // check the server would then be compared with itself, and the test would pass.
  expect(asked).toEqual([]);
  return [server, device];
}

/** The device has none of these, and nobody looks at the last ones. */
const onlyOnServer = [
  '__typename',
  'acActive',
  'adTimeIns',
  'acFunction',
  'anQid',
  'anQId',
  'acRequireEnter',
  'acTechProcedure',
  'totalCount',
  'pageInfo',
  'anLatitude',
  'anLongitude',
  'acPhone',
  'acFax',
  'acHttpPath',
  'acPayMethod',
  'acBuyerLimitCtrl',
  'anLimit',
  'addresses',
  'tHeSetSubjContactAcSubjectNavigations',
  'anClerkNavigation',
  'acPayMethodNavigation',
  'tHeSetSubjContactAddresses',
  'acClassifForPriceNavigation',
  'nRetCenaMP',
  'adTimeChg',
  'tHeSetItemAcClassifNavigations',
];

/** Times in one form, and lists in one order. */
function comparable(value: unknown): unknown {
  // The elements are made comparable before sorting, so that fields that are left out can't affect
  // the order. The order of a list is thereby not tested.
  if (Array.isArray(value)) {
    const rows = value.map((each) => comparable(each));
    return rows.sort((one, other) => compareTexts(JSON.stringify(one), JSON.stringify(other)));
  }
  // The same moment may be written in two ways; as milliseconds the two are equal.
  if (isDate(value)) return readDateTime(value).getTime();
  if (typeof value !== 'object' || value === null) return value;
  const entries = Object.entries(value).filter(([name]) => !onlyOnServer.includes(name));
  // Names are put in order because the sorting of lists compares JSON texts, in which the order of
  // the properties shows.
  return Object.fromEntries(entries.sort().map(([name, each]) => [name, comparable(each)]));
}

/**
 * The question that the tests vary. They spread it first and their own values after it, so that
 * those win.
 */
const articles = {
  minStock: -1e11,
  showOnlyInStock: false,
  ignoreWarehouse: false,
  dateNow: now,
  acWarehouse: 'SKL-ZG',
  subject: '',
  first: 9999,
};
/**
 * Spread over `articles`, this also replaces the warehouse SKL-ZG with MP-ZG.
 */
const offer = { acWarehouse: 'MP-ZG', articleSearchShowOnlyWhereAcClassifIsIn: 'ALE; USL', alwaysShowTheseAcSetOfItem: '703' };
const scan = { acWarehouse: 'SKL-ZG', subject: 'K00002', dateNow: now };

// Each case holds a function, not an answer: the table is built while the file loads, before the
// setup has set `type` and before `codeOf` and `stocked` below have their values.
test.each([
  ['articles', () => both(THeSetItemPagedQuery, articles)],
  ['articles of a shop for a customer', () => both(THeSetItemPagedQuery, { ...articles, acWarehouse: 'MP-ZG', subject: 'K00001' })],
  ['free articles of a class', () => both(THeSetItemPagedQuery, { ...articles, showOnlyInStock: true, acClassif: 'VIJ' })],
  ['an article by its barcode', () => both(THeSetItemPagedQuery, { ...articles, search: codeOf('VIJ-0001') })],
  ['articles in no warehouse', () => both(THeSetItemPagedQuery, { ...articles, ignoreWarehouse: true, acSetOfItem: '703' })],
  ['what a type offers of a shop', () => both(THeSetItemPagedQuery, { ...articles, ...offer })],
  ['articles under contract', () => both(THeSetItemPagedQuery, { ...articles, onlyWithCustomerContractPrices: 'K00002' })],
  ['categories', () => both(THeSetItemCategPagedQuery, { first: 100, search: 'ELEKTRIČNI', acFieldsAContains: '', acSetOfItem: '' })],
  ['customers', () => both(THeSetSubjPagedQuery, { first: 200, acBuyer: 'T' })],
  ['suppliers', () => both(THeSetSubjPagedQuery, { first: 200, acSupplier: 'T' })],
  ['warehouses', () => both(THeSetSubjPagedQuery, { first: 200, acWarehouse: 'T' })],
  ['own customers', () => both(THeSetSubjPagedQuery, { first: 200, anClerk: 2, anClerks: [6] })],
  ['contacts', () => both(THeSetSubjContactForSubjectQuery, { acSubject: 'K00001' })],
  ['users', () => both(THeSetSubjContactTPaUsersQuery, {})],
  ['a barcode', () => both(THeSetItemExtItemSubjByBarcodeParametrizedQuery, { ...scan, barcode: codeOf('VIJ-0001') })],
  ['an unknown barcode', () => both(THeSetItemExtItemSubjByBarcodeParametrizedQuery, { ...scan, barcode: '4711' })],
  ['serial numbers', () => both(THeStockSerialNosPagedParametrizedQuery, { ...stocked(), first: 100, usedSerials: [] })],
])('the device answers like the server: %s', async (_, ask) => {
  const [server, device] = await ask();
  expect(comparable(device)).toEqual(comparable(server));
});

const codeOf = (acIdent: string) => store.row('THeSetItemExtItemSubj', { acIdent })?.acCode ?? '';
/**
 * A whole row goes into the variables, so the question is about serial numbers that exist. Without
 * such a row the test fails instead of comparing two empty answers.
 */
const stocked = () => store.row('THeStockSerialNo', {}) ?? expect.fail();

test.each(['K00001', 'K00002', 'K00008'])('a sale to %s costs the same without a connection', async (acSubject) => {
  const customers = await both(THeSetSubjPagedQuery, { acSubject, acBuyer: 'T' });
  const found = await both(THeSetItemPagedQuery, { ...articles, subject: acSubject, ignoreWarehouse: true });
  // `both` gives the server's answer at 0 and the device's at 1. The same functions then work out
  // the prices from either, so a difference can only come from the data.
  const [onServer, onDevice] = ([0, 1] as const).map((place) => {
    const [customer] = customers[place].tHeSetSubjPagedParametrizedDto?.nodes ?? [];
    if (!customer) return [];
    const sold = withoutNulls(found[place].tHeSetItemPagedParametrizedDto?.nodes);
    return sold
      .map((article) => [
        article.acIdent,
        netPrice(article, customer, type),
        shownPrice(article, customer, { ...type, isRetail: true }),
        customerRebate(article, customer),
      ])
      .sort();
  });
  expect(onDevice).toEqual(onServer);
  // Two empty lists would be equal as well, for instance if neither place found the customer.
  expect(onDevice?.length).toBeGreaterThan(100);
});

// The columns are the article's own price, then the price and the rebate that result. VIJ-0001 has
// its own price 8 but no rebate, so the 11 of its class applies. VIJ-0002 has its own price 0, so
// the class gives 4, while its own rebate 3 goes before the 11.
test.each([
  ['VIJ-0001', 8, 8, 11],
  ['VIJ-0002', 0, 4, 3],
])('of the prices for %s the one counts that started last, and 0 is none', async (acIdent, own, price, rebate) => {
  const variables = { ...articles, search: acIdent, subject: 'K00002' };
  const { tHeSetItemPagedParametrizedDto: page } = await codebookQuery(THeSetItemPagedQuery, variables, type);
  const [article] = page?.nodes ?? [];
  expect(article?.tHeSetSubjPriceItem?.[0]?.anPrice).toBe(own);
  expect(article?.pHE_SearchContrctPriceAcClassif).toMatchObject({ nRetCena: price, nRetRabat: rebate });
});

test('what was agreed with another payer comes from the device', async () => {
  // Asked without a customer, so the terms of K00002 have to be looked up afterwards by
  // `articleForPayer`.
  const { tHeSetItemPagedParametrizedDto: page } = await codebookQuery(THeSetItemPagedQuery, { ...articles, search: 'VIJ-0001' }, type);
  const sold = page?.nodes?.[0] ?? expect.fail();
  asked.length = 0;
  const customer = { acSubject: 'K00002', acPayer: null, acPayerNavigation: null };
  const found = await articleForPayer(sold, { type, warehouse: 'SKL-ZG', customer });
  // Price and questions are compared together: 8 is what the setup agreed with K00002, and the
  // empty list shows that the server wasn't needed.
  expect([found?.tHeSetSubjPriceItem?.[0]?.anPrice, asked]).toEqual([8, []]);
});

test('methods come from the device, or from the server when the device has none', async () => {
  const names = async () => [...(await payMethods(type)), ...(await deliveryMethods(type))].map(({ acName }) => acName);
  const { db } = localData();
  asked.length = 0;
  const here = await names();
  expect(asked).toEqual([]);
  // An empty table is enough to send the question to the server. Both tables stay empty for the
  // tests that follow.
  await db.deleteFrom('pantheonTHeSetPayMet').execute();
  await db.deleteFrom('pantheonTHeSetDelMet').execute();
  // Sorted on both sides, as the two places may list the methods in different orders.
  expect((await names()).sort()).toEqual(here.sort());
  // The order is certain because `names` awaits the payment methods before it asks for the
  // delivery methods.
  expect(asked).toEqual(['THeSetPayMets', 'THeSetDelMets']);
});

test('a scan finds what was just attached, in whichever form, and asks the server until the device has articles', async () => {
  const find = (code: string) => articleByCode(code, { type, company: currentUser()?.companySettings, warehouse: 'SKL-ZG' });
  const code = codeOf('VIJ-0001');
  // Gives the article found and the number of questions that this one scan cost.
  const scan = async (scanned = code) => {
    asked.length = 0;
    return [(await find(scanned))?.acIdent, asked.length];
  };
  expect(await scan()).toEqual(['VIJ-0001', 0]);
  await keepRecord('subjCodes', { acIdent: 'VIJ-0002', acCode: '0614141000036', acSubject: '', packageQuantity: 1, adTimeChg: null });
  // One number in 13, 12 and 14 digits: only the zeros in front differ, and each form leads to the
  // code that was kept with 13.
  for (const form of ['0614141000036', '614141000036', '00614141000036']) expect(await scan(form)).toEqual(['VIJ-0002', 0]);
  // Now 614141000036 is a code of VIJ-0003 as well. The same scan that found VIJ-0002 a moment ago
  // must find VIJ-0003, so an exact match goes before one that disregards zeros.
  for (const [acIdent, acCode] of [
    ['VIJ-0002', '00001234'],
    ['VIJ-0003', '1234'],
    ['VIJ-0003', '614141000036'],
  ] as const)
    await keepRecord('subjCodes', { acIdent, acCode, acSubject: '', packageQuantity: 1, adTimeChg: null });
  // Each code leads to its own article, whatever zeros another one has before it.
  for (const [form, acIdent] of Object.entries({ '00001234': 'VIJ-0002', 614141000036: 'VIJ-0003', '0614141000036': 'VIJ-0002' }))
    expect(await scan(form)).toEqual([acIdent, 0]);
  expect(showSnackBar).not.toHaveBeenCalled();
  // The barcodes stay on the device; with the articles gone the scan still costs one question to
  // the server, and the user gets a message.
  await localData().db.deleteFrom('pantheonTHeSetItem').execute();
  expect(await scan()).toEqual(['VIJ-0001', 1]);
  expect(showSnackBar).toHaveBeenCalledOnce();
});

test('what was agreed with another payer comes from the server when the device has no articles', async () => {
  // The test before this one has emptied the table already; doing it here too lets this one run
  // alone.
  await localData().db.deleteFrom('pantheonTHeSetItem').execute();
  const customer = { acSubject: 'K00002', acPayer: null, acPayerNavigation: null };
  const found = await articleForPayer(article({ acIdent: 'VIJ-0001' }), { type, warehouse: 'SKL-ZG', customer });
  expect(found?.tHeSetSubjPriceItem?.[0]?.anPrice).toBe(8);
});

test('the server is asked for an article in the forms in which the ERP may write its number', async () => {
  // Put into the store after the download, so only the server has it.
  store.insert('THeSetItemExtItemSubj', { acIdent: 'VIJ-0003', acCode: '0614141000043', acSubject: '' });
  const onServer = { ...type, recommendToMakeCodebooksOffline: false };
  const find = (code: string) => articleByCode(code, { type: onServer, company: currentUser()?.companySettings, warehouse: 'SKL-ZG' });
  // The store has the number with 13 digits; scans with 12, 13 and 14 find it. The last number
  // belongs to no article and gives undefined, not an error.
  const found = await Promise.all(['614141000043', '0614141000043', '00614141000043', '614141000050'].map(find));
  expect(found.map((article) => article?.acIdent)).toEqual(['VIJ-0003', 'VIJ-0003', 'VIJ-0003', undefined]);
});

test('an article that is scanned again and again is asked for once at a time', async () => {
  const place = { type: { ...type, recommendToMakeCodebooksOffline: false }, company: currentUser()?.companySettings, warehouse: 'SKL-ZG' };
  asked.length = 0;
  // All three start before the first has its answer, so they have to share one question, and each
  // gets the article from it.
  const found = await Promise.all([1, 2, 3].map(() => articleByCode(codeOf('VIJ-0002'), place)));
  expect([found.map((article) => article?.acIdent), asked.length]).toEqual([['VIJ-0002', 'VIJ-0002', 'VIJ-0002'], 1]);
});

test('an article that is sold out is known all the same, but not for a document that takes only what is in stock', async () => {
  const sold = store.rows('THeStock', { where: { acIdent: 'VIJ-0001', acWarehouse: 'SKL-ZG' } });
  // VIJ-0001 stays sold out in SKL-ZG from here on, and the test of copied goods below counts on
  // that.
  for (const { acIdent, acWarehouse } of sold) store.update('THeStock', { acIdent, acWarehouse }, { anStock: 0, anReserved: 0 });
  // A code of its own for a carton of 12 pieces, the number that is expected below as `anUmtoUm2`.
  store.insert('THeSetItemExtItemSubj', { acIdent: 'VIJ-0001', acCode: '3850000000017', acSubject: '', packageQuantity: 12 });
  const find = (articleSearchShowOnlyInStock: boolean, reserved?: Draft['reserved'], alwaysShowTheseAcSetOfItem: string | null = null) =>
    articleByCode('3850000000017', {
      type: {
        ...type,
        recommendToMakeCodebooksOffline: false,
        articleSearchShowOnlyInStock,
        alwaysShowTheseAcSetOfItem,
        ifBarcodeHasPackageQuantityUseItInsteadOfAnUmtoUm2: true,
      },
      company: currentUser()?.companySettings,
      warehouse: 'SKL-ZG',
      draft: { items: [], reserved },
    });
  expect((await find(false))?.acIdent).toBe('VIJ-0001');
  // The cashier hears it at once, also where the picker offers other kinds whatever the stock.
  asked.length = 0;
  for (const always of [null, '703;704']) await expect(find(true, undefined, always)).rejects.toThrow('article_x_is_not_in_stock');
  // The refusal must come without a search in the list of articles.
  expect(asked).not.toContain('THeSetItemPaged');
  // Unless it lies there for that document; a carton tells its quantity then too.
  expect((await find(true, [{ article: 'VIJ-0001', quantity: 1 }]))?.anUmtoUm2).toBe(12);
  // Or the picker offers its kind whatever the stock.
  const { acSetOfItem } = store.row('THeSetItem', { acIdent: 'VIJ-0001' }) ?? {};
  // The same list as before with the article's own kind in place of 704, and the scan is no longer
  // refused.
  expect((await find(true, undefined, `703;${acSetOfItem}`))?.acIdent).toBe('VIJ-0001');
  // Who taps it in the list is told the same, unless the document has it already.
  const tapped = (await find(false)) ?? expect.fail();
  const tap = (items: Draft['items'], showAllItemsIgnoringWarehouse = false) =>
    checkStock(tapped, {
      type: { ...type, articleSearchShowOnlyInStock: true, showAllItemsIgnoringWarehouse },
      company: undefined,
      warehouse: 'SKL-ZG',
      draft: { items },
    });
  await expect(tap([])).rejects.toThrow('article_x_is_not_in_stock');
  // There is no result to compare: the await fails the test if the article is refused.
  await tap([draftLine(tapped, { quantity: 1 })]);
  // Or another warehouse has it, and counts too.
  await tap([], true);
});

// The article in a copied line has an empty list of prices. An expected undefined therefore shows
// that the scan took the article from a line, and 8 that the server was asked for the customer's
// price. The lines in this table are made while the file loads, before signing in.
test.each<[string, Partial<DocumentType>, Partial<KnownLines>, price: number | undefined]>([
  ['costs what the customer gets, also when it is sold out', {}, {}, 8],
  ['goes to the line that is there', { appendToItemIfExists: true }, {}, undefined],
  ['goes in the place of a deleted line of them', { appendToItemIfExists: true }, { deletedItems: [copied(2)] }, 8],
  ['was ordered, and has its prices already', {}, { items: [{ ...copied(1), extra: undefined }] }, undefined],
  ['is expected', {}, { shadowItems: [copied(-1)] }, undefined],
  ['comes back', {}, { returnable: [copied(1)], negateValues: true }, undefined],
])('one more piece of copied goods %s', async (_, settings, lines, price) => {
  // `lines` is spread after `items`, so a case with its own items replaces the copied line, and
  // the others add to it.
  const found = await articleByCode(codeOf('VIJ-0001'), {
    type: { ...type, recommendToMakeCodebooksOffline: false, articleSearchShowOnlyInStock: true, appendToItemIfExists: false, ...settings },
    company: undefined,
    warehouse: 'SKL-ZG',
    customer: { acSubject: 'K00002', acPayer: null, acPayerNavigation: null },
    draft: { items: [copied(1)], ...lines },
  });
  expect(found?.tHeSetSubjPriceItem?.[0]?.anPrice).toBe(price);
});

/** A line of a document that was made of another one. */
function copied(number: number) {
  // The article carries the barcode that is scanned, so that the scan can be matched with the
  // line.
  const codes = [{ acCode: codeOf('VIJ-0001') }];
  const sold = article({ acIdent: 'VIJ-0001', tHeSetSubjPriceItem: [], tHeSetItemExtItemSubj: codes as never });
  return withFixedTerms(draftLine(sold, { quantity: 3, originPantheonDetails: [{ acKey: '2633000000001', anNo: 1 }] }, number));
}
