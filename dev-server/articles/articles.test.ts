/*
 * Asks the article queries and mutations of a sample company and checks which articles come back.
 * One server, one store and one signed-in user serve all tests, so a row written by one test stays
 * for the next unless the hook clears its table. The hook then lays out four articles with a
 * little stock, whose idents A to D let a list be compared as a short string. Several tests change
 * the store or call a mutation first and then ask the picker, which shows whether the change can
 * be found again.
 */
import { beforeEach, expect, test } from 'vitest';
import { answerOf, signedIn } from '../core/asking.ts';
import type { THeSetItemPagedParametrizedDtoInput as Asked } from '../core/rows.generated.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany({ customers: 10 });
const { store } = server;
const ask = await signedIn(server, 'demo');

beforeEach(() => {
  // A table that a new test writes to has to join this list, or its rows leak into later tests.
  // DocumentType is not among them: a setting written there stays, and other tests don't notice it
  // because they pass no docTypeId.
  for (const type of ['THeSetItem', 'THeStock', 'THeSetItemExtItemSubj', 'THeSetSubjPriceItem', 'THeSetSubjPriceCateg'] as const)
    store.remove(type, {});
  // D is the only inactive article. It has stock and its name matches ZARULJA, so its absence from
  // a list is due to acActive alone.
  store.insertAll('THeSetItem', [
    { acIdent: 'A', acName: 'LED žarulja', acActive: 'T', acSetOfItem: '100', acClassif: 'RAS', acFieldsA: 'VP MP', acCode: '111' },
    { acIdent: 'B', acName: 'Bušilica', acActive: 'T', acSetOfItem: '100', acClassif: 'ALE', acFieldsA: 'VP' },
    { acIdent: 'C', acName: 'Ugradnja', acActive: 'T', acSetOfItem: '703' },
    { acIdent: 'D', acName: 'Stara žarulja', acActive: 'F', acSetOfItem: '100' },
  ]);
  // In SKL-ZG all 5 pieces of A are reserved, so none is free there, while 3 are free in SKL-ST. C
  // has no row of stock at all and appears only where stock isn't asked for or its set is let
  // through.
  store.insertAll('THeStock', [
    { acIdent: 'A', acWarehouse: 'SKL-ZG', anStock: 5, anReserved: 5 },
    { acIdent: 'A', acWarehouse: 'SKL-ST', anStock: 3 },
    { acIdent: 'B', acWarehouse: 'SKL-ZG', anStock: 2, anReserved: 1 },
    { acIdent: 'D', acWarehouse: 'SKL-ZG', anStock: 9 },
  ]);
});

/**
 * The picker sorts by acIdent when no sort field is given, so the joined string has a fixed order.
 */
const listed = async (dto: Asked) => {
  const query = 'query ($dto: THeSetItemPagedParametrizedDtoInput) { tHeSetItemPagedParametrizedDto(dto: $dto) { nodes { acIdent } } }';
  const { nodes } = await answerOf<{ nodes: { acIdent: string }[] }>(ask(query, { dto }));
  return nodes.map(({ acIdent }) => acIdent).join('');
};

test.each<[string, Asked, string]>([
  ['articles that a warehouse keeps, even when none is left', { acWarehouse: 'SKL-ZG' }, 'AB'],
  ['what is free there: reserved pieces are not', { acWarehouse: 'SKL-ZG', showOnlyInStock: true }, 'B'],
  ['what is free anywhere', { acWarehouse: 'SKL-ZG', showOnlyInStock: true, ignoreWarehouse: true }, 'AB'],
  ['everything', { acWarehouse: 'SKL-ZG', ignoreWarehouse: true }, 'ABC'],
  ['services beside what a warehouse keeps', { acWarehouse: 'SKL-ST', alwaysShowTheseAcSetOfItem: '703, 704' }, 'AC'],
  ['a part of the free field', { ignoreWarehouse: true, acFieldsA: 'MP' }, 'A'],
  ['one of several categories', { ignoreWarehouse: true, articleSearchShowOnlyWhereAcClassifIsIn: 'ALE;BRU' }, 'B'],
  ['a name without its marks', { ignoreWarehouse: true, search: 'ZARULJA' }, 'A'],
])('the picker lists %s', async (_, dto, idents) => {
  expect(await listed(dto)).toBe(idents);
});

test('a document type narrows the list by its settings', async () => {
  // Without a document type the id would be 0, which the picker takes as no document type; the
  // list would then be ABC and the test would fail.
  const { id = 0 } = store.row('DocumentType', {}) ?? {};
  // The blanks around the setting are cut off, and the remaining A-1 is found inside "regal A-12".
  store.update('DocumentType', { id }, { articleSearchShowOnlyWhereAcFieldsBIs: ' A-1 ' });
  store.update('THeSetItem', { acIdent: 'B' }, { acFieldSb: 'regal A-12' });
  expect(await listed({ ignoreWarehouse: true, docTypeId: id })).toBe('B');
});

test("a scanned code leads to its article: a partner's code first, and what is no longer sold last", async () => {
  store.insertAll('THeSetItemExtItemSubj', [
    { acIdent: 'B', acCode: '111', acSubject: 'K00001' },
    { acIdent: 'D', acCode: '222', acSubject: '' },
    { acIdent: 'D', acCode: '444', acSubject: '' },
  ]);
  // A now carries 222 itself, and D has it in a row of codes. The search among active articles
  // passes over D's row and reaches A; 444 leads to D only in the second search, among the
  // inactive ones.
  store.update('THeSetItem', { acIdent: 'A' }, { acCode: '222' });
  const scan = async (barcode: string) => {
    const query = `{ singleTHeSetItemParametrized(acWarehouse: "SKL-ZG", barcode: "${barcode}") { acIdent } }`;
    return (await answerOf<{ acIdent: string } | null>(ask(query)))?.acIdent;
  };
  expect([await scan(' 111 '), await scan('222'), await scan('444'), await scan('333')]).toEqual(['B', 'A', 'D', undefined]);
});

test('a new barcode is found at once, and one that belongs to another article stays there', async () => {
  const attach = (acIdent: string) =>
    answerOf(ask(`mutation { attachBarcodeToIdent(acIdent: "${acIdent}", barcode: "999", acSubject: "") }`));
  // The order counts: the first call makes A the owner of 999, so the second is refused. The third
  // fails because there is no article X.
  expect([await attach('A'), await attach('B'), await attach('X')]).toEqual([true, false, false]);
  expect(await listed({ ignoreWarehouse: true, search: '999' })).toBe('A');
});

test('a shelf is written into the field that the company names, in whatever letters; nothing else can be changed so', async () => {
  const write = (updates: object) =>
    answerOf(ask('mutation ($updates: Any) { updateTHeSetItem(acIdent: "A", updates: $updates) { acFieldSb acName } }', { updates }));
  expect(await write({ ACFIELDSB: 'R-7' })).toEqual({ acFieldSb: 'R-7', acName: 'LED žarulja' });
  // One field outside the free texts refuses the whole update, so R-8 isn't written either.
  expect(await write({ acFieldSb: 'R-8', acName: 'Svijeća' })).toBeNull();
});

test("a customer's own price comes before the terms of their category, and only while it is valid", async () => {
  const [past, future] = ['2020-01-01T00:00:00.000Z', '2099-01-01T00:00:00.000Z'];
  store.insertAll('THeSetSubjPriceItem', [
    { acIdent: 'A', acSubject: 'K00001', anPrice: 4, adDateStart: past },
    { acIdent: 'A', acSubject: 'K00001', anPrice: 3, adDateStart: future },
  ]);
  store.insert('THeSetSubjPriceCateg', { acClassif: 'RAS', acSubject: 'K00001', anPrice: 9, anRebate: 10, adDateStart: past });
  const terms = async (subject: string) => {
    const price = `pHE_SearchContrctPrice(classif2: false, date: "2026-06-01T00:00:00Z", priceList: "P", subject: "${subject}") { nRetCena nRetRabat }`;
    const article = ask(`{ singleTHeSetItem(where: { acIdent: { eq: "A" } }) { ${price} } }`);
    return (await answerOf<Record<string, unknown>>(article)).pHE_SearchContrctPrice;
  };
  // The price 4 comes from the article's own row and the rebate 10 from the row of its category
  // RAS. The price 3 starts in 2099, after the date asked for.
  expect([await terms('K00001'), await terms('')]).toEqual([{ nRetCena: 4, nRetRabat: 10 }, null]);
  // This filter goes by the present moment and not by a date in the query, hence start dates far
  // in the past and in the future.
  expect(await listed({ ignoreWarehouse: true, onlyWithCustomerContractPrices: 'K00001' })).toBe('A');
});
