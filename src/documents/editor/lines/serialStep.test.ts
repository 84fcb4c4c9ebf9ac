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
