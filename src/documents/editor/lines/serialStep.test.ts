import { expect, test, vi } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import type { LineSerials } from '../../drafts/draftLine.ts';
import { article, draftLine, picked, withSerials } from '../../drafts/testing.ts';
import { looseDocument } from '../openDocument.ts';
import { withSerialNumbers } from './serialStep.ts';

/** What the page of serial numbers answers. */
const answer = vi.hoisted(() => vi.fn());
vi.mock('../../../ui/navigation.tsx', async (actual) => ({ ...(await actual<object>()), open: answer }));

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

test.each([
  ['a changed invoice needs no serial numbers for delivered goods', { updateExisting: true }, delivered, 0],
  ['a cancellation needs none for them either', { negateValues: true }, delivered, 0],
  ['a line that was deleted there needs none either', { updateExisting: true, items: [], deletedItems: [delivered] }, delivered, 0],
  ['nor does one that was deleted in a cancellation', { negateValues: true, items: [], returnable: [delivered] }, delivered, 0],
  ['a changed invoice shows those of what it sold itself', { updateExisting: true }, sold, 1],
])('a corrected line: %s', async (_, how, line, times) => {
  answer.mockReset();
  const document = looseDocument({ type: { ...type, functionality: 'INVOICES' }, company: undefined, draft: { items: [line], ...how } });
  const saved = await withSerialNumbers({ ...line, entered: { ...line.entered, price: 8 } }, document);
  expect([saved?.entered.price, answer.mock.calls.length]).toEqual([8, times]);
});
