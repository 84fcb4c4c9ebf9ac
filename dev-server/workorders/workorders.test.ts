import { expect, test } from 'vitest';
import { WorkOrderMaterialsPagedQuery } from '../../src/workorders/lookups.generated.ts';
import { answerOf, fetchAs, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany({ customers: 30 });
const { store } = server;
const docType = store.row('DocumentType', { type: '8100' })?.id;
const ask = await signedIn(server, 'demo');

const start = `mutation ($docType: Int!, $uID: String) { startWorkOrder(docType: $docType, data: {
  buyer: { acSubject: "K00001", anRebate: 0 }, otherAcWorkers: ["Luka Jurić"], startingMileage: 10, endingMileage: 0, uID: $uID }) { acKey } }`;

const keep = `mutation ($data: SubmittingWorkOrderMaterialViewModelInput!) { addWorkOrderMaterial(data: $data) { anNo } }`;

const startOne = async (uID?: string) => (await answerOf<{ acKey: string }>(ask(start, { docType, uID }))).acKey;

test('a draft that is sent twice starts one work order', async () => {
  const acKey = await startOne('a-draft');
  expect(acKey).toMatch(/^\d\d8100\d{7}$/);
  expect(await startOne('a-draft')).toBe(acKey);
});

test('material leaves the technicians’ warehouse, and comes back when its line is changed or removed', async () => {
  const acKey = await startOne();
  const material = store.row('THeStock', { acWarehouse: 'SERVIS', anStock: { gt: 10 } });
  const stock = () => store.row('THeStock', { acWarehouse: 'SERVIS', acIdent: material?.acIdent })?.anStock;
  const before = Number(stock());

  const added = ask(keep, { data: { acKey, acIdent: material?.acIdent, quantity: 4 } });
  expect(await answerOf(added)).toEqual({ anNo: 1 });
  expect(stock()).toBe(before - 4);
  expect(store.row('THeMove', { acKey })?.anForPay).toBeGreaterThan(0);

  await ask(keep, { data: { acKey, anNo: 1, acIdent: material?.acIdent, quantity: 1 } });
  expect(stock()).toBe(before - 1);

  await ask(`mutation { deleteWorkOrderMaterial(acKey: "${acKey}", anNo: 1) { anNo } }`);
  expect(stock()).toBe(before);
  expect(store.row('THeMove', { acKey })?.anForPay).toBe(0);
});

test('a piece that was built in is not offered again', async () => {
  const acKey = await startOne();
  const { acIdent, acSerialNo } = store.row('THeStockSerialNo', { acWarehouse: 'SERVIS', anStock: 1 }) ?? {};
  const offered = async () => {
    const page = ask(WorkOrderMaterialsPagedQuery.text, { search: acIdent, warehouse: 'SERVIS', minStock: -1e11, first: 5 });
    const { nodes } = await answerOf<{ nodes: { tHeStockSerialNos: { acSerialNo: string }[] }[] }>(page);
    return nodes.flatMap(({ tHeStockSerialNos }) => tHeStockSerialNos.map((piece) => piece.acSerialNo));
  };
  expect(await offered()).toContain(acSerialNo);
  await answerOf(ask(keep, { data: { acKey, acIdent, acSerialNo, quantity: 1 } }));
  expect(await offered()).not.toContain(acSerialNo);
});

test('material is found by a part of its code, its name or one of its barcodes', async () => {
  const found = async (search: string) => {
    const page = ask(WorkOrderMaterialsPagedQuery.text, { search, warehouse: 'SERVIS', minStock: 0.01, first: 500 });
    const { nodes } = await answerOf<{ nodes: { acIdent: string }[] }>(page);
    return nodes.map(({ acIdent }) => acIdent);
  };
  const inStock = { acIdentNavigation: { tHeStock: { some: { acWarehouse: 'SERVIS', anStock: { gt: 0.01 } } } } };
  const { acIdent, acCode } = store.row('THeSetItemExtItemSubj', inStock) ?? {};
  const article = store.row('THeSetItem', { acIdent: { eq: acIdent } });
  for (const text of [acIdent, article?.acName, acCode]) expect(await found(String(text).slice(1).toUpperCase())).toContain(acIdent);
  expect(await found('nothing is called so')).toEqual([]);
});

test('a work order that has ended takes no more lines until somebody unlocks it', async () => {
  const acKey = await startOne();
  const service = `mutation { addWorkOrderService(data: { acKey: "${acKey}", acIdent: "USL-0101", quantity: 1 }) { anNo } }`;
  await ask(
    `mutation { endWorkOrder(data: { acKey: "${acKey}", startingMileage: 10, endingMileage: 32, signature: [37, 80, 68] }) { acKey } }`,
  );
  await expect(answerOf(ask(service))).rejects.toThrow('Radni nalog je završen.');
  expect(await answerOf(ask(`{ workOrderPDF(acKey: "${acKey}") { data } }`))).toEqual({ data: [37, 80, 68] });

  const unlock = `mutation ($docType: Int!) { unlockWorkOrder(acKey: "${acKey}", documentTypeId: $docType) }`;
  expect(await answerOf(ask(unlock, { docType }))).toBe(true);
  expect(await answerOf(ask(service))).toEqual({ anNo: 1 });
});

test('a worker who has done nothing yet leaves the work order with the header', async () => {
  const acKey = await startOne();
  const workers = () => store.rows('VeskWorkOrderSpecQuery', { where: { acKey } }).map(({ acWorker }) => acWorker);
  expect(workers()).toEqual(['Luka Jurić']);
  await ask(`mutation { updateWorkOrder(update: { acKey: "${acKey}", otherAcWorkers: ["Šime Lovrić"] }) { acKey } }`);
  expect(workers()).toEqual(['Šime Lovrić']);
});

test('a picture opens for those who have signed in, also by its address alone', async () => {
  const { acLnkKey, anKey } = store.row('VeskWorkOrderImageQuery', {}) ?? {};
  const address = `/api/WorkOrder/image?acKey=${acLnkKey}&anKey=${anKey}`;
  expect((await fetchAs(server, undefined, address)).status).toBe(401);
  const token = await answerOf(ask('mutation { demoLogin }'));
  const picture = await fetchAs(server, undefined, `${address}&access_token=${token}`);
  expect(Buffer.from(await picture.arrayBuffer()).toString('latin1', 1, 4)).toBe('PNG');
});
