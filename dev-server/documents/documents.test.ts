import { expect, test } from 'vitest';
import { startOfCompanyDay } from '../../src/text/companyDays.ts';
import { roundToCents } from '../../src/text/round.ts';
import { answerOf, signedIn } from '../core/asking.ts';
import type { THeMove } from '../core/rows.generated.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany({ articles: 1, customers: 20 });
const { store } = server;
const [ana, ivan] = [await signedIn(server, 'demo'), await signedIn(server, 'prodaja')];

const typeId = (type: string) => store.row('DocumentType', { type })?.id;
const screws = 'VIJ-0001';
const stock = () => store.row('THeStock', { acIdent: screws, acWarehouse: 'SKL-ZG' })?.anStock ?? 0;
const today = new Date().toISOString();
const terms = { price: 0, rebate1: 0, rebate2: 0, rebate3: 0, packQuantity: 0 };
const buyer = { pantheonReceiverAcSubject: 'K00001', pantheonPayerAcSubject: 'K00001', pantheonAcWarehouse: 'SKL-ZG' };

async function create(field: string, dto: object): Promise<string> {
  const input = field === 'createOrderFromGenericDocument' ? 'CreateGenericDocumentDtoInput' : 'CreateGenericDocumentFromAnotherDtoInput';
  const made = ana(`mutation ($dto: ${input}) { ${field}(dto: $dto) { acKey } }`, { dto });
  return (await answerOf<{ acKey: string }>(made)).acKey;
}

const move = (type: string, quantity: number, more: object = {}, line: object = {}) =>
  create('createMoveFromAnotherDocument', {
    documentType: typeId(type),
    ...buyer,
    items: [{ ...terms, pantheonAcIdent: screws, originPantheonAnNo: 0, quantity, ...line }],
    ...more,
  });

const order = (quantity: number, more: object = {}) =>
  create('createOrderFromGenericDocument', {
    documentType: typeId('0100'),
    ...buyer,
    items: [{ ...terms, pantheonAcIdent: screws, quantity, price: 0.5, rebate1: 10, note: '' }],
    deliveryDeadlineDays: 2,
    zKI: '',
    fiscalInternalNumber: '',
    fiscalYear: 2031,
    fiscalBaseAmount: 0,
    fiscalTotal: 0,
    printTime: today,
    documentDate: today,
    adDate: today,
    adDateDue: today,
    ...more,
  });

test('a picked order becomes a delivery note at the prices of the order, and then an invoice', async () => {
  const before = stock();
  const ordered = await order(100);
  const from = { originPantheonAcKey: ordered };
  const first = await move('3300', 60, from, { originPantheonAnNo: 1 });
  expect(store.row('THeOrder', { acKey: ordered })?.acStatus).toBe('3');
  await move('3300', 40, from, { originPantheonAnNo: 1 });
  expect(store.row('THeOrder', { acKey: ordered })?.acStatus).toBe('5');
  expect(stock()).toBe(before - 100);

  const invoice = await move('3000', 60, { originPantheonAcKey: first }, { originPantheonAnNo: 1 });
  expect(stock()).toBe(before - 100);
  expect(store.row('THeMove', { acKey: invoice })).toMatchObject({ anValue: 30, anDiscount: 3, anVat: 6.75, anForPay: 33.75 });

  const notes = ana('query ($query: String) { executeSingleResultQuery(query: $query) { value } }', {
    query: `select … where acKey = '${invoice}'; drop table THeMove`,
  });
  expect(await answerOf(notes)).toEqual({ value: `${first.slice(0, 2)}-3300-${first.slice(6)}` });
});

test.each([
  ['them', 'K00001'],
  ['their payer', 'K00002'],
])('without an entered price a customer pays what was agreed with %s', async (_, acSubject) => {
  store.update('THeSetSubj', { acSubject: 'K00001' }, { acPayer: acSubject });
  store.insert('THeSetSubjPriceItem', { acIdent: screws, acSubject, anPrice: 0.37, adDateStart: startOfCompanyDay() });
  const acKey = await move('3000', 100, {}, { rebate1: 10 });
  expect(store.row('THeMove', { acKey })).toMatchObject({ anValue: 37, anDiscount: 3.7, anVat: 8.33, anForPay: 41.63 });
});

test('one line may carry what several orders wait for', async () => {
  const orders = [await order(5), await order(3)];
  const originPantheonDetails = orders.map((acKey) => ({ acKey, anNo: 1 }));
  const acKey = await move('3300', 7, { originPantheonAcKeyList: orders }, { originPantheonDetails });
  const delivered = () => orders.map((each) => store.row('THeOrderItem', { acKey: each })?.anQtyDispDoc);
  expect(delivered()).toEqual([5, 2]);
  await ana(`mutation { removeTHeMoveItem(acKey: "${acKey}", anNo: 1, docType: 1) }`);
  expect(delivered()).toEqual([0, 0]);
});

test('a document that is sent twice is made once', async () => {
  const uID = 'b5f7c1de-0000-4000-a000-000000000001';
  const acKey = await move('3300', 5, { uID });
  await move('3300', 4, { uID: 'b5f7c1de-0000-4000-a000-000000000003', originPantheonAcKey: acKey, updateExisting: true });
  expect(await move('3300', 5, { uID }), 'even after it was changed').toBe(acKey);
  expect(await order(5, { uID })).toBe(await order(5, { uID }));
  const product = { documentType: typeId('7000'), uID };
  expect(await create('createWoexFromAnotherDocument', product)).toBe(await create('createWoexFromAnotherDocument', product));
  expect(await move('3300', 5)).not.toBe(await move('3300', 5));
});

test('a device that numbers its invoices itself keeps its numbers', async () => {
  const numbered = {
    fiscalYear: 2031,
    fiscalSequenceNumber: 12,
    fiscalInternalNumber: '12/MP1/1',
    zKI: 'a'.repeat(32),
    pantheonAcPayMethod: '1',
  };
  const acKey = await move('3100', 1, numbered);
  expect(acKey).toBe('3131000000012');
  expect(store.row('VHeMoveFiscalisation', { acKey })?.acJir).toMatch(/^[\da-f-]{36}$/);
  expect(await move('3100', 1, numbered)).toBe('3131000000013');
});

test('what is changed or taken out again comes back to the warehouse', async () => {
  const before = stock();
  const acKey = await move('3300', 10);
  expect(await move('3300', 4, { originPantheonAcKey: acKey, updateExisting: true }, { originPantheonAnNo: 1 })).toBe(acKey);
  expect(stock()).toBe(before - 4);
  const remove = () => answerOf(ana(`mutation { removeTHeMoveItem(acKey: "${acKey}", anNo: 1, docType: 1) }`));
  expect(await remove()).toBe(true);
  expect(stock()).toBe(before);
  expect(store.row('THeMove', { acKey })?.anForPay).toBe(0);
  expect(await remove()).toBe(false);
});

test('what a delivery note has taken out comes back with its return, and not with the cancellation of its bill', async () => {
  const before = stock();
  async function make(type: string, quantity: number, from: string, left: number) {
    const acKey = await move(type, quantity, { originPantheonAcKey: from }, { originPantheonAnNo: 1 });
    expect(before - stock()).toBe(left);
    return acKey;
  }
  const note = await move('3300', 10);
  const bill = await make('3000', 10, note, 10);
  const newSale = await make('3000', 10, bill, 20);
  await make('3000', -10, newSale, 10);
  await make('3000', -10, bill, 10);
  await make('3000', 10, bill, 10);
  await make('3300', -10, note, 0);
});

test.each([
  ['a credit note brings goods back, and the customer owes that much less', 4],
  ['one that is taken back does the opposite', -4],
])('%s', async (_, quantity) => {
  const debt = async () => (await answerOf<{ due: number }>(ana('{ analysisBalanceForCustomer(customer: "K00001") { due } }'))).due;
  const [before, owed] = [stock(), await debt()];
  const acKey = await move('3400', quantity, { pantheonAcPayMethod: '1' }, { price: 10 });
  expect([stock() - before, roundToCents((await debt()) - owed)]).toEqual([quantity, -12.5 * quantity]);
  expect(await answerOf(ana(`{ vOpMoveBank(acKey: "${acKey}") { total } }`))).toBeNull();
});

test('a transfer carries goods from one warehouse to the other and waits there to be confirmed', async () => {
  const there = () => store.row('THeStock', { acIdent: screws, acWarehouse: 'SERVIS' })?.anStock ?? 0;
  const [before, thereBefore] = [stock(), there()];
  const acKey = await move('2000', 7, { pantheonReceiverAcSubject: 'SKL-ZG', pantheonAcWarehouse: 'SERVIS' });
  expect([stock(), there()]).toEqual([before - 7, thereBefore + 7]);
  expect(store.row('THeMove', { acKey })?.acVerifyStatus).toBe('P');
  await ana(`mutation { verifyDocument(acKey: "${acKey}", documentId: 1) }`);
  expect(store.row('THeMove', { acKey })?.acVerifyStatus).toBe('T');
});

test('an order that somebody picks is theirs alone until they leave it', async () => {
  const reserve = (ask: typeof ana) => answerOf(ask('mutation { checkIfDocumentIsReserved(acKey: "2601000000001", isMove: false) }'));
  const leave = (ask: typeof ana) => answerOf(ask('mutation { unreserveDocument(acKey: "2601000000001", isMove: false) }'));
  expect([await reserve(ana), await reserve(ana), await reserve(ivan)]).toEqual([true, true, false]);
  expect([await leave(ivan), await leave(ana), await reserve(ivan)]).toEqual([false, true, true]);
});

type Listed = Pick<THeMove, 'acKey' | 'acDocType' | 'adDate' | 'acIssuer' | 'acReceiver' | 'acVerifyStatus' | 'anClerk'>;

test.each<[string, (latest: THeMove) => object, (move: Listed, latest: THeMove) => boolean]>([
  ['types', () => ({ acDocTypes: ['3000', '3100'] }), ({ acDocType }) => acDocType === '3000' || acDocType === '3100'],
  ['chosen documents', ({ acKey }) => ({ acKeys: [acKey] }), ({ acKey }, latest) => acKey === latest.acKey],
  ['keys', ({ acKey }) => ({ fromAcKey: acKey, toAcKey: acKey }), ({ acKey }, latest) => acKey === latest.acKey],
  ['days, both included', ({ adDate }) => ({ from: adDate, to: adDate }), ({ adDate }, latest) => adDate === latest.adDate],
  ['a partner’s name', () => ({ search: 'prodavaonica' }), ({ acIssuer, acReceiver }) => [acIssuer, acReceiver].includes('MP-ZG')],
  ['what waits for confirmation', () => ({ acVerifyStatus: 'P' }), ({ acVerifyStatus }) => acVerifyStatus === 'P'],
  ['who entered them', () => ({ anUserIns: 6 }), ({ anClerk }) => anClerk === 6],
])('the list of goods moves is narrowed by %s', async (_, filter, isWanted) => {
  const latest = store.row('THeMove', { acDocType: '3000' }, { acKey: 'DESC' }) as THeMove;
  const found = ana(
    `query ($dto: THeMovePagedParametrizedDtoInput) {
      tHeMovePagedParametrizedDto(first: 5000, dto: $dto) { nodes { acKey acDocType adDate acIssuer acReceiver acVerifyStatus anClerk } }
    }`,
    { dto: filter(latest) },
  );
  const { nodes } = await answerOf<{ nodes: Listed[] }>(found);
  expect(nodes.length).toBeGreaterThan(0);
  expect(nodes.length).toBeLessThan(store.count('THeMove'));
  expect(nodes.filter((move) => !isWanted(move, latest))).toEqual([]);
});

test.each([
  ["an order can't have the type of an invoice", () => order(1, { documentType: typeId('3000') }), 'dto.documentType'],
  ["a delivery note can't have that of an order", () => move('0100', 1), 'dto.documentType'],
  ['nothing is sold to somebody unknown', () => move('3000', 1, { pantheonReceiverAcSubject: 'K99999' }), 'dto.pantheonReceiverAcSubject'],
  ['nobody unknown pays', () => order(1, { pantheonPayerAcSubject: 'AKO' }), 'dto.pantheonPayerAcSubject'],
])('%s', (_, create, variable) => expect(create()).rejects.toThrow(variable));

test.each(['SKL-ST', 'AKO'])('goods are transferred to the warehouse or the colleague %s', async (pantheonReceiverAcSubject) =>
  expect(await move('2000', 1, { pantheonReceiverAcSubject, pantheonPayerAcSubject: '' })).toMatch(/^\d\d2000/),
);
