import { expect, test } from 'vitest';
import type { Article } from '../../articles/article.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Draft, SourceContent } from '../drafts/draft.ts';
import { withInactiveSource } from '../drafts/shadowLines.ts';
import { article, draftLine, picked, withSerials } from '../drafts/testing.ts';
import { lacksExpected, obstacle, unbilledGoods, unpricedGoods } from './beforeConcluding.ts';

const type = (values: Partial<DocumentType> = {}) =>
  ({ functionality: 'INVOICES', arbitraryFields: [], ...values }) as unknown as DocumentType;
const tools = article({ acSerialNo: 'S' });
const complete: Draft = {
  warehouse: { acSubject: 'VP', acName2: 'VP' } as Draft['warehouse'],
  items: [draftLine(article({ acSerialNo: 'N' }))],
};
const serials = { adminSerialNumbersAreNotAutomated: true, quantityDecimalPlaces: 2 };
const withTools = (values: Partial<Draft>, acWarehouse = 'VP'): Draft => {
  const tHeStockSerialNos = [{ acWarehouse, acSerialNo: 'A1', anStock: 1, anReserved: 0 }] as Article['tHeStockSerialNos'];
  return { ...complete, ...values, items: [draftLine({ ...tools, tHeStockSerialNos }, { quantity: 2 })] };
};
const entry = { arbitraryFieldLocation: 'ADDITIONAL_DOCUMENT_ENTRY_FIELD', fieldRequired: true } as const;
const pallets = { ...entry, id: 1, fieldType: 'FT_INTEGER' } as DocumentType['arbitraryFields'][number];
const urgent = { ...entry, id: 2, fieldType: 'FT_BOOLEAN' } as DocumentType['arbitraryFields'][number];
const transfer = { functionality: 'TRANSFER' } as const;

test.each<[string, Draft, Partial<DocumentType>, string | undefined]>([
  ['has all it needs', complete, {}, undefined],
  ['lacks the way to pay', complete, { showPaymentMethod: true }, 'select_payment_method'],
  [
    'lacks the way to pay that its type has for all',
    complete,
    { mustFiscalize: true, defaultPaymentMethod: '1' },
    'payment_method_not_loaded',
  ],
  ['is no bill', complete, { defaultPaymentMethod: '1' }, undefined],
  ['has a type without one', complete, { mustFiscalize: true }, undefined],
  ['lacks a warehouse', { ...complete, warehouse: undefined }, {}, 'select_warehouse'],
  [
    'takes goods to where they are',
    { ...complete, customer: { acSubject: 'VP ' } as Draft['customer'] },
    transfer,
    'select_two_different_warehouses',
  ],
  ['takes goods to another warehouse', { ...complete, customer: { acSubject: 'MP' } as Draft['customer'] }, transfer, undefined],
  ['has no lines', { ...complete, items: [] }, {}, 'document_must_have_items'],
  [
    'has more tools than serial numbers, though they were complete once',
    { ...complete, items: [withSerials(draftLine(tools, { quantity: 2 }), picked('A1'))] },
    { adminSerialNumbersAreNotAutomated: true, quantityDecimalPlaces: 2 },
    'serial_numbers_not_filled_for_items: x',
  ],
  ['has tools without serial numbers, as a copy has', withTools({}), serials, 'serial_numbers_not_filled_for_items: x'],
  ['has tools without serial numbers, of which the warehouse has none', withTools({}, 'MP'), serials, undefined],
  [
    'brings tools that have no serial numbers yet',
    withTools({}, 'MP'),
    { ...serials, functionality: 'WAREHOUSE_RECEIPT' },
    'serial_numbers_not_filled_for_items: x',
  ],
  ['changes the price of tools', withTools({}), { ...serials, functionality: 'PRICE_CHANGE_RECORDS' }, undefined],
  [
    'changes the price of tools, and was begun when the app still waited for their numbers',
    { ...complete, items: [withSerials(draftLine(tools, { quantity: 1 }))] },
    { ...serials, functionality: 'PRICE_CHANGE_RECORDS' },
    undefined,
  ],
  ['takes back tools that were sold without serial numbers', withTools({ negateValues: true }), serials, undefined],
  ['takes the place of one without serial numbers', withTools({ updateExisting: true }), serials, undefined],
  ['has a company field without the number that it needs', complete, { arbitraryFields: [pallets] }, 'fill_in_required_fields'],
  [
    'has words where the company wants a number',
    { ...complete, additionalEntryFields: { 1: 'dvije' } },
    { arbitraryFields: [pallets] },
    'enter_a_valid_value',
  ],
  ['has a switch that nobody has touched', complete, { arbitraryFields: [urgent] }, undefined],
])('a document that %s', (_, draft, settings, refusal) => {
  expect(obstacle(draft, type(settings))?.refusal).toBe(refusal);
});

test('what the source documents expect can be missing in part', () => {
  const [nails, nuts] = [article({ acIdent: 'ČAVAO' }), article({ acIdent: 'MATICA' })];
  const shadows = [draftLine(nails, { quantity: 5 }, -1), draftLine(nuts, { quantity: 1 }, -2)];
  const entered = (quantity: number): Draft => ({
    shadowItems: shadows,
    items: [draftLine(nails, { quantity: 2 }, 1), draftLine(nails, { quantity }, 2), draftLine(nuts, { quantity: 1 }, 3)],
  });
  expect([lacksExpected(entered(2)), lacksExpected(entered(3))]).toEqual([true, false]);
});

test.each([
  ['are missing as long as nobody has said how many there are', [2, 0], 0, undefined, true],
  ['make no document before that', [0, 0], 0, 'document_must_have_items', true],
  ['are complete then', [2, 1], 0, undefined, false],
  ['can have had no quantity in the order', [0, 0], undefined, undefined, false],
])('copied goods without their quantities %s', (_, quantities, presetQuantity, refusal, isMissing) => {
  const items = quantities.map((quantity, anNo) => draftLine(article(), { quantity, originPantheonDetails: [{ acKey: 'N', anNo }] }, anNo));
  const draft = { ...complete, items, sources: [{ presetQuantity } as SourceContent] };
  expect([obstacle(draft, type())?.refusal, lacksExpected(draft)]).toEqual([refusal, isMissing]);
});

const nothing: Draft = { items: [] };
const delivered: Draft = { ...nothing, sources: [{ kind: 'Move' } as SourceContent] };
const unsold = (entered = {}) => ({ shadowItems: [withInactiveSource(draftLine(article(), { quantity: 1, price: 186, ...entered }, -1))] });
const bag = (entered = {}, values: Partial<Article> = {}): Draft => ({ items: [draftLine(article(values), { quantity: 1, ...entered })] });
const copiedBag = bag({ originPantheonDetails: [{ acKey: '2633000000001', anNo: 1 }] });
const unbilled = ['delivered_goods_x_are_not_billed'];
const unpriced = ['goods_x_have_no_price'];

test.each<[string, Draft, Partial<DocumentType>, string[]]>([
  ['bills delivered goods without those that aren’t sold any more', { ...delivered, ...unsold() }, {}, unbilled],
  ['bills delivered goods without a gift that isn’t sold any more', { ...delivered, ...unsold({ rebate1: 100 }) }, {}, []],
  ['hands delivered goods on', { ...delivered, ...unsold() }, { functionality: 'DELIVERY_NOTES' }, []],
  ['bills an order', { ...unsold(), items: [], sources: [{ kind: 'Order' } as SourceContent] }, {}, []],
  ['repeats a bill', { ...nothing, ...unsold() }, {}, []],
  ['sells something without a price', bag(), {}, unpriced],
  ['sells something for its own price', bag({}, { anRtPrice: 2 }), { adminDefaultAcPriceRate: '1' }, []],
  ['has a gift', bag({ rebate2: 100 }), {}, []],
  ['has goods that were free in the copied one', copiedBag, {}, []],
  ['has goods without a price from a transfer', { ...copiedBag, sources: [{ hasNoTerms: true } as SourceContent] }, {}, unpriced],
  ['takes something back', bag({ quantity: -1 }), {}, []],
  ['orders from a supplier', bag(), { functionality: 'ORDERS', pantheonDirection: 'IN' }, []],
  ['brings goods', bag(), { functionality: 'WAREHOUSE_RECEIPT' }, []],
  ['takes goods to another warehouse', bag(), transfer, []],
])('whoever concludes a document that %s reads what nobody pays for', (_, draft, settings, sentences) => {
  expect([...unbilledGoods(draft, type(settings)), ...unpricedGoods(draft, type(settings))]).toEqual(sentences);
});
