import { expect, test } from 'vitest';
import { pickingDraftForm } from '../../picking/pickingDraft.ts';
import { putText, selectEntries } from '../../storage/drafts/keyValues.ts';
import type { StoredForm } from '../../storage/drafts/storedForms.ts';
import { openTestData } from '../../storage/testing.ts';
import { workOrderDraftForm } from '../../workorders/workOrderDraft.ts';
import { berthDraftForm } from './berthDraft.ts';
import type { Draft } from './draft.ts';
import { draftForm, mayBeDeleted, readDraft, writeDraft } from './storedDraft.ts';

const customerNumbers = Object.fromEntries(
  ['anRebate', 'anDaysForPayment', ...[...'abcdefghij'].map((letter) => `anFieldN${letter}`)].map((name) => [name, 0]),
);
const customer = { acSubject: 'MARINA', ...customerNumbers, anRebate: 5 };
const article = Object.fromEntries([
  ['acIdent', 'VIJAK-8'],
  ...['anDiscount', 'anExcise', 'anExciseP', ...[...'abcdefghij'].map((letter) => `anFieldN${letter}`)].map((name) => [name, 0]),
  ...['anRtPrice', 'anSalePrice', 'anUmtoUm2', 'anVat', 'anWsprice', 'anWsprice2', 'anQtyInCodeDecPlace', 'anDimWeight'].map((name) => [
    name,
    1,
  ]),
]);
const pallet = { shortCode: 'Z1K', ssccCode: '385', createdAt: '2026-03-02T08:15:00.000', userId: 35, acRegion: 'HR', acSubject: 'MARINA' };
const line = {
  originPantheonAnNo: 3,
  originPantheonDetails: [{ acKey: '2601000000012', anNo: 3 }],
  quantity: 2.5,
  rebate1: 1,
  rebate2: 2,
  rebate3: 3,
  pantheonAcIdent: 'VIJAK-8',
  note: 'hitno',
  price: 1.2,
  packQuantity: 1,
  scans: [{ scanContent: '385', scanDate: '2026-03-02T08:14:00.000+01:00', fullScanContent: '01385' }],
};
const serials = {
  serials: {
    'A-1': {
      item: { acSerialNo: 'A-1', anStock: 4 },
      quantity: 2.5,
      createdAt: '2026-03-02T08:15:00.000',
      relatedSSCC: '385',
      relatedPallet: pallet,
    },
  },
  usedSerials: ['A-1'],
  quantityReached: true,
};
const creationInput = {
  originPantheonAcKey: '2601000000012',
  items: [line, null],
  documentType: 12,
  uID: 'd1',
  fiscalTotal: 3,
  expectedEInvoiceRoute: 'F1',
};
const printed = { signedDocument: null, singleTHeMove: { acKey: '2630000000007' } };

const untilSyncError = {
  dateTime: '2026-03-02T00:00:00.000',
  localCreatedAt: '2026-03-02T08:10:11.123456',
  adDate: '2026-03-02T00:00:00.000Z',
  adDateDue: '2026-04-01T00:00:00.000',
  docId: 12,
  fromDocId: 3,
  pairId: 8,
  fromDocAcKey: '2601000000012',
  fromDocAcKeys: ['2601000000012'],
  isUnsavedButFinalized: true,
  syncError: 'Timeout',
  docType: '3000',
};
const references = { acDoc1: 'A', adDateDoc1: '2026-03-01T10:30:00.000', acDoc2: 'B', adDateDoc2: '2026-03-01T00:00:00.000' };
const fromFunctionality = {
  docFunctionality: 'INVOICES',
  documentCounter: 7,
  triedSubmittingGeneric: creationInput,
  serverModelTHeMoveMimic: printed,
  serverModelTHfWoexMimic: { singleTHfWoex: null },
  currency: 'EUR',
  isDirty: true,
  updateExisting: false,
  cardPayment: {
    paid: { number: 17, amount: 1250, time: '2026-03-02 08:16:00,000', response: '{}' },
    asked: { number: 17, amount: -1250, time: '2026-03-02 08:17:00,000' },
  },
};

const genericDraft = {
  ...untilSyncError,
  note: 'Dostaviti do podneva',
  ...references,
  ...fromFunctionality,
  customer,
  items: [[1, article, line, serials, { 17: 'crveno' }]],
  shadowItems: [[-1, article, line, null, null]],
  description: 'Opis',
  uid: 'd1',
  deadlineDays: 4,
  acDelivery: 'K',
  acPayMethod: 'G',
  acDeliveryName: 'Kamion',
  acPayMethodName: 'Gotovina',
  acPayMethodPaymentType: 'G',
  acPayMethodFiscalGroup: 'G',
  date: '2026-03-02T00:00:00.000',
  contact: 'Ana',
  contactEmail: 'ana@example.com',
  pallet,
  woexItemPlannedQuantity: 3,
  woexItemProducedQuantity: 2.5,
  woexIdent: article,
  warehouse: { acSubject: 'SKL', acName2: 'Skladište' },
  receivingWarehouse: { acSubject: 'SKL2', acName2: 'Skladište 2' },
  additionalEntryFields: { 4: 'x' },
  additionalFields: { barcodeCounter: 2 },
  arbitraryData: { 5: null },
};

const pickingLine = {
  id: 1,
  code: 'VIJAK-8',
  name: 'Vijak',
  totalCount: 10,
  totalScanned: 2.5,
  barcodes: ['385'],
  hasQuantityInCode: false,
  decimalPlacesInCode: 0,
  skipped: false,
  confirmed: false,
  focused: true,
  stockAvailable: 12,
  scannedAtLeastOnce: true,
  warehousePosition: 'A-3',
  originalRebate1: 1,
  originalRebate2: 0,
  originalRebate3: 0,
  originalPrice: 1.2,
  originalPackQuantity: 1,
  originalNote: 'hitno',
  mustBeInStock: true,
};

const pickingDraft = {
  ...untilSyncError,
  ...references,
  ...fromFunctionality,
  consignee: 'MARINA',
  receiver: 'MARINA',
  receiverAddress: 'Obala 1',
  ackey: '2601000000012',
  note: 'Dostaviti do podneva',
  uid: 'd2',
  deadlineDays: 4,
  acDelivery: 'K',
  acPayMethod: 'G',
  acPayMethodName: 'Gotovina',
  acPayMethodFiscalGroup: 'G',
  warehouse: 'SKL',
  receivingWarehouse: 'SKL2',
  modifierChar: 'X',
  items: [pickingLine],
  consigneeObject: { acSubject: 'MARINA' },
};

const workOrderDraft = {
  ...untilSyncError,
  ...fromFunctionality,
  specificationOptions: [article],
  workOrderState: { workImages: [] },
  customer,
  buyer: customer,
  bearer: { acCostDrv: 'N1' },
  nullWorkOrder: { acKey: '2680000000001' },
  receptionMode: false,
  contact: 'Ana',
  signatory: 'Ivo',
  startingMileage: '12 km',
  endingMileage: '18',
  otherAcWorkers: ['IVO'],
  note: 'Dostaviti do podneva',
  costPlace: 'M1',
  acDoc1: 'A',
  acDoc2: 'B',
  acFieldSF: 'F',
  adDateDoc1: '2026-03-01T10:30:00.000',
  adDateDoc2: '2026-03-01T00:00:00.000',
};

const berthLine = {
  quantity: 1,
  anRebate: 0,
  rebate1: 0,
  rebate2: 0,
  rebate3: 0,
  acIdent: 'VEZ',
  anPrice: 30,
  boatLength: 9.5,
  numberOfDays: 3,
};

const berthDraft = {
  ...untilSyncError,
  ...references,
  ...fromFunctionality,
  customer,
  problemAcIdent: 'VEZ',
  items: [[1, { acIdent: 'VEZ', anSaleprice: 30 }, berthLine]],
  note: 'Dostaviti do podneva',
  uid: 'd3',
  location: { acSubject: 'LUKA' },
  payMethod: { acPayMethod: 'G' },
  boatLength: 9.5,
  berth: 'B12',
  vesselName: 'Galeb',
  triedSubmitting: { date: '2026-03-02T00:00:00.000+01:00', customer: { acSubject: 'MARINA' }, moveItems: [berthLine], uID: 'd3' },
  serverModelMimic: printed,
};

test.each<[string, StoredForm<object>, object]>([
  ['an invoice', draftForm, genericDraft],
  ['an order being picked', pickingDraftForm, pickingDraft],
  ['a work order', workOrderDraftForm, workOrderDraft],
  ['a berth invoice', berthDraftForm, berthDraft],
])('%s is read and written again letter for letter', (_, form, stored) => {
  const text = JSON.stringify(stored);
  const { draft, damage } = readDraft(form, { text, isDeletable: 1 });
  expect(damage).toBeUndefined();
  expect(writeDraft(form, draft as object)).toBe(text);
});

const read = (stored: object) => readDraft(draftForm, { text: JSON.stringify(stored), isDeletable: 1 });
const draftOf = (stored: object) => read(stored).draft as Draft;

test('a line has names in the app and places in storage', () => {
  const [first] = draftOf(genericDraft).items;
  expect(first).toMatchObject({ number: 1, article, entered: line, extra: { 17: 'crveno' } });
  expect(first?.serials).toMatchObject({
    serials: [{ serialNumber: 'A-1', stock: { anStock: 4 }, quantity: 2.5, relatedPallet: pallet }],
    usedSerials: ['A-1'],
    quantityReached: true,
  });
});

const picked = (minute: number) => ({ quantity: 1, createdAt: `2026-03-02T08:0${minute}:00.000` });

test.each([
  [{ 20: picked(1), 3: picked(2), A: picked(3) }, ['20', '3', 'A']],
  [{ B: picked(2), A: picked(1) }, ['B', 'A']],
])('serial numbers stay in their order, also those that are plain numbers: %j', (serials, order) => {
  const draft = draftOf({ items: [[1, null, null, { serials, usedSerials: [], quantityReached: false }, null]] });
  expect(draft.items[0]?.serials?.serials.map(({ serialNumber }) => serialNumber)).toEqual(order);
  expect(draftOf(JSON.parse(writeDraft(draftForm, draft)))).toEqual(draft);
});

test.each<[string, object, object]>([
  ['nothing at all', {}, { items: [] }],
  ['numbers from another platform', { docId: 12.7, woexItemPlannedQuantity: 3 }, { docId: 12, woexItemPlannedQuantity: 3 }],
  ['a kind of document that this version does not know', { docFunctionality: 'LOANS' }, { docFunctionality: 'LOANS' }],
  [
    'a customer from before some numbers existed',
    { customer: { acSubject: 'A', anRebate: 5, anFieldNa: null, acPayerNavigation: { acSubject: 'B' } } },
    { customer: { acSubject: 'A', ...customerNumbers, anRebate: 5, acPayerNavigation: { acSubject: 'B', ...customerNumbers } } },
  ],
  [
    'an empty line with a later addition',
    { items: [[null, null, null, null, null, 'new']] },
    { items: [{ number: 0, entered: { quantity: 0, note: '' } }] },
  ],
])('reads a draft with %s', (_, stored, draft) => expect(draftOf(stored)).toMatchObject(draft));

test.each<[object, string]>([
  [{ docId: '12' }, 'docId is not a number'],
  [{ fromDocAcKeys: ['a', 7] }, 'fromDocAcKeys.1 is not a text'],
  [{ adDate: '02. 03. 2026.' }, 'adDate is not a date'],
  [{ customer: [] }, 'customer is not an object'],
  [{ items: [[1, null, null, null]] }, 'items.0 has 4 values instead of 5'],
  [{ items: [[1, null, { ...line, quantity: null }, null, null]] }, 'items.0.2.quantity is missing'],
  [
    { items: [[1, null, line, { serials: { 'A-1': { quantity: 1 } }, usedSerials: [], quantityReached: true }, null]] },
    'items.0.3.serials.A-1.createdAt is missing',
  ],
])('a damaged draft keeps its text and tells what is wrong: %j', (stored, damage) => {
  const text = JSON.stringify(stored);
  expect(readDraft(draftForm, { text, isDeletable: 1 })).toEqual({ text, isDeletable: true, damage });
});

test.each([
  ['{"uid":"d1"}', true, true],
  ['{"uid":"d1"}', false, false],
  ['{"uid":"d1","cust', false, false],
  ['{"uid":"d1","isUnsavedButFinalized": true,"cust', true, false],
  ['{"uid":"d1","isUnsavedButFinalized":false}', true, true],
  ['{"uid":"d1","cardPayment":{"asked":{"number":1', true, false],
  ['{"uid":"d1","triedAt":"2026-03-05T07:04:00Z"}', true, false],
  ['{"note":"\\"isUnsavedButFinalized\\":true"}', true, true],
])('whether %s may be deleted, when it was stored as deletable: %s, is %s', async (text, isDeletable, expected) => {
  const { db } = await openTestData();
  await putText(db, { context: 'generic_documents', key: 'd1', isDeletable }, text);
  const [stored] = await selectEntries(db, { context: 'generic_documents' }).execute();
  expect(stored && mayBeDeleted(stored)).toBe(expected);
});

test('a text that ends in the middle is reported, and its finished document is safe', () => {
  const text = '{"isUnsavedButFinalized":true,"customer":{"acSub';
  expect(readDraft(draftForm, { text, isDeletable: 1 })).toMatchObject({ text, isDeletable: false, damage: expect.any(String) });
});
