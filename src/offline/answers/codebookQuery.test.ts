import { beforeAll, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { THeSetItemExtItemSubjByBarcodeParametrizedQuery, THeSetItemPagedQuery } from '../../articles/articles.generated.ts';
import { customerRebate, netPrice, shownPrice } from '../../articles/prices.ts';
import { THeStockSerialNosPagedParametrizedQuery } from '../../articles/stock.generated.ts';
import { THeSetSubjContactForSubjectQuery } from '../../customers/contacts.generated.ts';
import { THeSetSubjPagedQuery } from '../../customers/customers.generated.ts';
import { deliveryMethods, payMethods } from '../../customers/methods.ts';
import { THeSetSubjContactTPaUsersQuery } from '../../customers/users.generated.ts';
import type { Operation } from '../../server/operation.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { type DocumentType, documentTypes } from '../../session/user.ts';
import { localData } from '../../storage/localData.ts';
import { isDate, readDateTime } from '../../text/dates.ts';
import { downloadCodebooks } from '../download.ts';
import { codebookQuery } from './codebookQuery.ts';

vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany({ articles: 60, customers: 30 });
const asked = connectTo(company);
const { store } = company;

const now = new Date().toISOString();
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
let type: DocumentType;

beforeAll(async () => {
  const marina = { acSubject: 'K00002', acInvoInOut: 'P' };
  store.insertAll('THeSetSubjPriceItem', [
    { ...marina, acIdent: 'VIJ-0001', anPrice: 7, adDateStart: daysAgo(20) },
    { ...marina, acIdent: 'VIJ-0001', anPrice: 8, adDateStart: daysAgo(10) },
    { ...marina, acIdent: 'VIJ-0001', anPrice: 9, adDateStart: daysAgo(30) },
    { ...marina, acIdent: 'VIJ-0001', anPrice: 1, adDateStart: daysAgo(5), adDateEnd: daysAgo(1) },
    { ...marina, acIdent: 'VIJ-0002', anPrice: 0, anRebate: 3, adDateStart: daysAgo(5) },
  ]);
  store.insert('THeSetSubjPriceCateg', { ...marina, acClassif: 'VIJ', anPrice: 4, anRebate: 11, adDateStart: daysAgo(5) });
  await signIn(await tokenOf(company, 'demo'));
  type = documentTypes(currentUser()).find((each) => each.type === '0110') ?? expect.fail('0110');
  expect(await downloadCodebooks()).toEqual([]);
});

/** What the server and the device answer. */
async function both<Result, Variables>(operation: Operation<Result, Variables>, variables: Variables): Promise<[Result, Result]> {
  const server = await codebookQuery(operation, variables, { ...type, recommendToMakeCodebooksOffline: false });
  asked.length = 0;
  const device = await codebookQuery(operation, variables, type);
  expect(asked).toEqual([]);
  return [server, device];
}

/** The device has none of these; and nobody looks at the last one. */
const onlyOnServer = [
  ...['__typename', 'acActive', 'adTimeIns', 'acFunction', 'anQid', 'anQId', 'acRequireEnter', 'acTechProcedure', 'totalCount', 'pageInfo'],
  ...['anLatitude', 'anLongitude', 'acPhone', 'acFax', 'acHttpPath', 'acPayMethod', 'acBuyerLimitCtrl', 'anLimit', 'addresses'],
  ...['tHeSetSubjContactAcSubjectNavigations', 'anClerkNavigation', 'acPayMethodNavigation', 'tHeSetSubjContactAddresses'],
  ...['acClassifForPriceNavigation', 'nRetCenaMP'],
];

/** Times in one form, and lists in one order. */
function comparable(value: unknown, key = ''): unknown {
  if (Array.isArray(value)) return value.map((each) => JSON.stringify(comparable(each))).sort();
  if (isDate(value)) return readDateTime(value).getTime();
  if (typeof value !== 'object' || value === null) return value;
  const entries = Object.entries(value).filter(([name]) => !onlyOnServer.includes(name) && !(key === 'acPayerNavigation' && name === 'acPostNavigation'));
  return Object.fromEntries(entries.sort().map(([name, each]) => [name, comparable(each, name)]));
}

const articles = { minStock: -1e11, showOnlyInStock: false, ignoreWarehouse: false, dateNow: now, acWarehouse: 'SKL-ZG', first: 200 };
const scan = { acWarehouse: 'SKL-ZG', subject: 'K00002', dateNow: now };

test.each([
  ['articles', () => both(THeSetItemPagedQuery, articles)],
  ['articles of a shop for a customer', () => both(THeSetItemPagedQuery, { ...articles, acWarehouse: 'MP-ZG', subject: 'K00001' })],
  ['free articles of a class', () => both(THeSetItemPagedQuery, { ...articles, showOnlyInStock: true, acClassif: 'VIJ' })],
  ['articles in no warehouse', () => both(THeSetItemPagedQuery, { ...articles, ignoreWarehouse: true, acSetOfItem: '703' })],
  ['customers', () => both(THeSetSubjPagedQuery, { first: 200, acBuyer: 'T' })],
  ['suppliers', () => both(THeSetSubjPagedQuery, { first: 200, acSupplier: 'T' })],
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
const stocked = () => store.row('THeStockSerialNo', {}) ?? expect.fail();

test('a sale costs the same without a connection, whatever was agreed with the customer', async () => {
  const customers = await both(THeSetSubjPagedQuery, { first: 40, acBuyer: 'T' });
  const prices = async (place: 0 | 1) => {
    const list: string[] = [];
    for (const customer of customers[place].tHeSetSubjPagedParametrizedDto?.nodes ?? []) {
      const subject = customer?.acPayer ?? customer?.acSubject;
      const found = (await both(THeSetItemPagedQuery, { ...articles, subject }))[place].tHeSetItemPagedParametrizedDto?.nodes;
      for (const article of found ?? []) {
        if (!article || !customer) continue;
        const terms = [netPrice(article, customer, type), shownPrice(article, customer, { ...type, isRetail: true }), customerRebate(article, customer)];
        list.push(`${customer.acSubject} ${article.acIdent} ${terms}`);
      }
    }
    return list.sort();
  };
  const onDevice = await prices(1);
  expect(onDevice).toEqual(await prices(0));
  expect(onDevice.filter((line) => line.startsWith('K00002 VIJ-000'))).toEqual([]);
});

test('methods come from the device, or from the server when the device has none', async () => {
  const names = async () => [...(await payMethods(type)), ...(await deliveryMethods(type))].map(({ acName }) => acName);
  const { db } = localData();
  asked.length = 0;
  const here = await names();
  expect(asked).toEqual([]);
  await db.deleteFrom('pantheonTHeSetPayMet').execute();
  await db.deleteFrom('pantheonTHeSetDelMet').execute();
  expect((await names()).sort()).toEqual(here.sort());
  expect(asked).toEqual(['THeSetPayMets', 'THeSetDelMets']);
});
