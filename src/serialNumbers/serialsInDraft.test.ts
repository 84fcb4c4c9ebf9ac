import { expect, test } from 'vitest';
import type { Warehouse } from '../customers/customer.ts';
import type { Draft } from '../documents/drafts/draft.ts';
import type { DraftLine, PickedSerial, StockSerial } from '../documents/drafts/draftLine.ts';
import { article, draftLine, picked, withSerials } from '../documents/drafts/testing.ts';
import type { DocumentType } from '../session/user.ts';
import { addSerial, noSerials } from './serialNumbers.ts';
import { obviousSerial, rulesInDraft, withCheckedSerials } from './serialsInDraft.ts';

const now = new Date(2026, 2, 5, 10);
const type = { functionality: 'DELIVERY_NOTES', quantityDecimalPlaces: 2 } as DocumentType;
const [first, second] = ['L1', 'L2'].map((acSerialNo) => ({ acSerialNo, anStock: 5, anReserved: 1 }) as StockSerial) as [
  StockSerial,
  StockSerial,
];

const taken = (stock: StockSerial, quantity: number, hour = 8) =>
  picked(stock.acSerialNo ?? '', { stock, quantity, createdAt: `2026-03-05T0${hour}:00:00.000` });

const line = (number: number, quantity: number, tHeStockSerialNos: StockSerial[], ...serials: PickedSerial[]) => {
  const entered = draftLine(article({ acSerialNo: 'K', tHeStockSerialNos }), { quantity }, number);
  return serials.length ? withSerials(entered, ...serials) : entered;
};

test.each<[string, DraftLine, DraftLine[], string?]>([
  ['the only one in stock', line(2, 2, [first]), [line(1, 2, [first], taken(first, 2))], 'L1'],
  ['not what the other lines leave too little of', line(2, 3, [first]), [line(1, 2, [first], taken(first, 2))]],
  ['the one picked last', line(3, 1, [first, second]), [line(1, 1, [], taken(second, 1, 9)), line(2, 1, [], taken(first, 1))], 'L2'],
  ['none of several when none was picked yet', line(1, 1, [first, second]), []],
  ['none for goods that come back', line(1, -1, [first]), []],
  ['none in place of those that it has', line(1, 1, [first], taken(second, 1)), []],
])('a line takes by itself %s', (_, entered, lines, expected) => {
  const serials = obviousSerial(entered, rulesInDraft({ items: lines }, entered, type), now);
  expect(serials?.serials.map(({ serialNumber }) => serialNumber)).toEqual(expected && [expected]);
});

test.each([
  ['is sold out', [{ ...first, anStock: 0, anReserved: 0 }], 'serial_number_x_not_enough_only_y_scanned_z'],
  ['isn’t known in stock any more', [], 'serial_number_x_not_available'],
])('a serial number that %s is free for the document that had it, also in a new line', (_, stock, refusal) => {
  const entered = line(1, 2, stock);
  const replacedSerials = [{ article: 'VIJAK-8', serialNumber: 'L1', quantity: 2, warehouse: 'VP' }];
  const take = (draft: Draft, warehouse?: Warehouse) => addSerial(noSerials, 'L1', 2, rulesInDraft(draft, entered, type, warehouse), now);
  expect(take({ items: [], replacedSerials }).serials.quantityReached).toBe(true);
  expect(take({ items: [], replacedSerials }, { acSubject: 'MP' } as Warehouse).refusal).toBe('serial_number_x_not_available');
  expect(take({ items: [] }).refusal).toBe(refusal);
});

test.each([
  ['of a sale that is taken back, the pieces come back that were sold, and no other', true, 'serial_number_x_not_available'],
  ['a saved return can turn out to have brought another piece', false, undefined],
])('%s', (_, negateValues, refusal) => {
  const sold = line(0, -1, [], picked('L1', { quantity: -1 }));
  const rules = rulesInDraft({ items: [], returnable: [sold], negateValues }, line(1, -1, []), type);
  const [known, other] = ['L1', 'L2'].map((serial) => addSerial(noSerials, serial, -1, rules, now));
  expect(known?.serials.quantityReached).toBe(true);
  expect(other?.refusal).toBe(refusal);
});

test.each([
  ['brings pieces back that no warehouse has', 1, 'input'],
  ['that is taken back gives them out again', -1, 'output'],
])('a credit note %s', (_, quantity, direction) => {
  const sold = line(0, quantity, [first]);
  const draft = { items: [], returnable: quantity < 0 ? [sold] : [], negateValues: quantity < 0 };
  expect(rulesInDraft(draft, line(1, quantity, [first]), { ...type, functionality: 'APPROVALS' }).direction).toBe(direction);
});

test('whether serial numbers make up the quantity is seen again before the end', () => {
  const plain = { ...line(3, 1, [], taken(first, 1)), article: article({ acSerialNo: 'N' }) };
  const draft: Draft = { items: [line(1, 1.004, [], taken(first, 1)), line(2, 1, []), plain] };
  const reached = (quantityDecimalPlaces: number, adminSerialNumbersAreNotAutomated = true) =>
    withCheckedSerials(draft, { quantityDecimalPlaces, adminSerialNumbersAreNotAutomated }).items.map(
      ({ serials }) => serials?.quantityReached,
    );
  expect(reached(2)).toEqual([true, undefined, undefined]);
  expect(reached(3)).toEqual([false, undefined, undefined]);
  expect(reached(2, false)).toEqual([true, undefined, true]);
});
