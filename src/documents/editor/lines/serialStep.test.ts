import { expect, test, vi } from 'vitest';
import type { Article } from '../../../articles/article.ts';
import { lookUps } from '../../../scanning/lookUps.ts';
import { refuseScan } from '../../../scanning/scans.ts';
import type { DocumentType } from '../../../session/user.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { DraftLine, LineSerials } from '../../drafts/draftLine.ts';
import { article, draftLine, picked, withSerials } from '../../drafts/testing.ts';
import { looseDocument } from '../openDocument.ts';
import { editedLine, lineForm, refill, toldTexts, typeInto } from './lineForm.ts';
import { scanForLine } from './scanForLine.ts';
import { withSerialNumbers } from './serialStep.ts';

/** What the page of serial numbers answers. */
const answer = vi.hoisted(() => vi.fn());
vi.mock('../../../ui/navigation.tsx', async (actual) => ({ ...(await actual<object>()), open: answer }));
vi.mock('../../../scanning/codeIntoNote.ts', () => ({ codeIntoNote: () => false }));
vi.mock('../../../scanning/scans.ts', async (actual) => ({ ...(await actual<object>()), refuseScan: vi.fn() }));

const type = { functionality: 'WAREHOUSE_RECEIPT', quantityDecimalPlaces: 0, adminSerialNumbersAreNotAutomated: true } as DocumentType;
const line = withSerials(draftLine(article({ acSerialNo: 'S' }), { quantity: 2 }), picked('A'), picked('B'));
const corrected: LineSerials = { serials: [picked('A'), picked('C')], usedSerials: [], quantityReached: true };

test.each<[string, LineSerials | undefined, number, string[] | undefined]>([
  ['can correct them', corrected, 2, ['A', 'C']],
  ['keeps them by going back', undefined, 2, ['A', 'B']],
  ['goes back to the line when they are for another quantity', undefined, 1, undefined],
])('who opens a line again sees its serial numbers, and %s', async (_, answered, quantity, expected) => {
  answer.mockReset().mockResolvedValue(answered);
  const document = looseDocument({ type, company: undefined, draft: { items: [line] } });
  const saved = await withSerialNumbers({ ...line, entered: { ...line.entered, quantity, note: 'oštećena kutija' } }, document);
  expect(answer).toHaveBeenCalledOnce();
  expect(saved?.serials?.serials.map(({ serialNumber }) => serialNumber)).toEqual(expected);
});

const delivered = draftLine(article({ acSerialNo: 'K' }), { quantity: 2, originPantheonDetails: [{ acKey: '2730000000001', anNo: 1 }] });
const sold = withSerials(delivered, picked('A'), picked('B'));

test.each<[string, Partial<Draft>, DraftLine, number, DocumentType['functionality']?]>([
  ['a changed invoice needs no serial numbers for delivered goods', { updateExisting: true }, delivered, 0],
  ['a cancellation needs none for them either', { negateValues: true }, delivered, 0],
  ['a line that was deleted there needs none either', { updateExisting: true, items: [], deletedItems: [delivered] }, delivered, 0],
  ['nor does one that was deleted in a cancellation', { negateValues: true, items: [], returnable: [delivered] }, delivered, 0],
  ['a changed invoice shows those of what it sold itself', { updateExisting: true }, sold, 1],
  ['a new price needs none', {}, draftLine(article({ acSerialNo: 'S' }), { quantity: 1 }), 0, 'PRICE_CHANGE_RECORDS'],
])('a corrected line: %s', async (_, how, line, times, functionality = 'INVOICES') => {
  answer.mockReset();
  const document = looseDocument({ type: { ...type, functionality }, company: undefined, draft: { items: [line], ...how } });
  const saved = await withSerialNumbers({ ...line, entered: { ...line.entered, price: 8 } }, document);
  expect([saved?.entered.price, answer.mock.calls.length]).toEqual([8, times]);
});

const batch = { acName: 'Šarža', gS1Mapping: '10', anLen: 2, acHandling: 'L' };
const paint = article({
  acIdent: 'BOJA',
  acSerialNo: 'K',
  acColumnNavigation: { tHeSetItemSntserialNos: [batch] } as never,
  tHeSetItemExtItemSubj: [{ acCode: '3850001234560' }] as never,
  tHeStockSerialNos: ['L1', 'L2'].map((acSerialNo) => ({ acSerialNo, anStock: 30, anReserved: 0 })) as never,
});

/** A carton of 12 with this batch. */
const carton = (number: string) => `01038500012345603712\u001d10${number}`;
const other = article({ acIdent: 'LAK' });
const dated = article({
  ...paint,
  acColumnNavigation: {
    tHeSetItemSntserialNos: [batch, { ...batch, acName: 'Rok', gS1Mapping: '17', gS1FieldType: 'date', gS1FieldFormat: 'yy' }],
  } as never,
  tHeStockSerialNos: ['L128', 'L229'].map((acSerialNo) => ({ acSerialNo, anStock: 30, anReserved: 0 })) as never,
});

const fieldless = article({ ...paint, acColumnNavigation: null });

test.each<[string, DocumentType['functionality'], (string | typeof other)[], string[], number?, typeof other?]>([
  ['each has its own batch', 'WAREHOUSE_RECEIPT', ['24', carton('L2'), carton('L3'), carton('L2')], ['L1 24', 'L2 24', 'L3 12']],
  ['what isn’t in stock can’t leave', 'DELIVERY_NOTES', ['24', carton('L3'), carton('L2'), carton('L1')], ['L1 24', 'L2 12']],
  ['so it is without fields', 'DELIVERY_NOTES', ['24', carton('L3'), carton('L2')], ['L1 24', 'L2 12'], undefined, fieldless],
  ['a total that is typed then is asked for', 'INVENTORY', ['24', carton('L2'), '40'], ['L1 24', 'L2 12'], 4],
  ['until another one comes, all are of the first', 'INVENTORY', [carton('L1'), '40', '3850001234560', carton('L2')], ['L1 41', 'L2 12']],
  ['one that doesn’t tell its batch is asked for', 'INVENTORY', ['24', '0103850001234560'], ['L1 24'], 1],
  ['another article has none of them, nor has the right one then', 'INVENTORY', [carton('L2'), other, paint, '40'], [], 40],
  ['the date of a batch needn’t stand on each', 'WAREHOUSE_RECEIPT', ['24', carton('L1')], ['L128 36'], undefined, dated],
  ['another batch can have that date', 'WAREHOUSE_RECEIPT', ['24', '0103850001234560172809013712'], ['L128 24'], 12, dated],
  ['the stock knows that of another batch', 'DELIVERY_NOTES', ['24', carton('L2'), carton('L3')], ['L128 24', 'L229 12'], undefined, dated],
])('cartons that are scanned into an open line: %s', async (_, functionality, steps, expected, asked, scanned = paint) => {
  answer.mockReset();
  const transferring = { ...type, functionality, articleDontShowPriceAnyWhere: true, transferEnteredItemQuantityToSerialNumber: true };
  const document = looseDocument({ type: transferring, company: undefined, draft: { items: [] } });
  const { number: _number, ...opened } = draftLine(scanned, { quantity: 1 });
  const form = lineForm(opened, document, false, scanned === fieldless ? { serialNumber: 'L1' } : { Šarža: 'L1', Rok: '28' });
  for (const step of steps) {
    if (typeof step !== 'string') refill(form, draftLine(step), document);
    else if (step.length < 3) typeInto(form, { quantity: step }, document);
    else await scanForLine({ text: step, symbology: 'UNDEFINED' }, form, document, lookUps());
  }
  const line = editedLine(form, document);
  const saved = await withSerialNumbers(line, document, toldTexts(form));
  const { serials = [] } = (saved ?? line).serials ?? {};
  expect(serials.map(({ serialNumber, quantity }) => `${serialNumber} ${quantity}`)).toEqual(expected);
  expect(answer.mock.calls.map(([, input]) => input.quantity)).toEqual(asked ? [asked] : []);
});

test.each<[string, number, Record<string, string>, string[], string | undefined, string?]>([
  ['the batch of which the label tells a part', 5, { Šarža: 'l2' }, ['L1 27', 'L2 28'], 'L2 28'],
  ['no other one, though there is no other', 5, { Šarža: 'L9' }, ['L1 27'], undefined, 'serial_number_x_not_available'],
  ['no other one where the label tells all', 5, { Šarža: 'L9', Rok: '27' }, ['L1 27'], undefined, 'serial_number_x_not_available'],
  ['none of which there is too little', 6, { Šarža: 'L1' }, ['L1 27'], undefined, 'serial_number_x_not_enough_only_y_scanned_z'],
  ['none of two that the label can mean', 5, { Šarža: 'L1' }, ['L1 27', 'L1 28'], undefined],
])('of scanned goods the line takes by itself %s', async (_, quantity, texts, inStock, expected, refusal) => {
  const fields = ['Šarža', 'Rok'].map((acName) => ({ acName, anLen: 3, acHandling: 'L' }));
  const stock = inStock.map((acSerialNo) => ({ acSerialNo, anStock: 5, anReserved: 0 }));
  const acColumnNavigation = { tHeSetItemSntserialNos: fields } as Article['acColumnNavigation'];
  const sold = article({ acSerialNo: 'O', acColumnNavigation, tHeStockSerialNos: stock as Article['tHeStockSerialNos'] });
  // Else the ERP chooses what no label tells.
  for (const adminSerialNumbersAreNotAutomated of [true, false]) {
    vi.clearAllMocks();
    const delivery: DocumentType = { ...type, functionality: 'DELIVERY_NOTES', adminSerialNumbersAreNotAutomated };
    const document = looseDocument({ type: delivery, company: undefined, draft: { items: [] } });
    const saved = await withSerialNumbers({ ...draftLine(sold, { quantity }), number: undefined }, document, texts);
    expect(saved?.serials?.serials[0]?.serialNumber).toBe(expected);
    expect(answer).toHaveBeenCalledTimes(expected || !adminSerialNumbersAreNotAutomated ? 0 : 1);
    expect(vi.mocked(refuseScan).mock.calls.flat()).toEqual(refusal ? [refusal] : []);
  }
});
