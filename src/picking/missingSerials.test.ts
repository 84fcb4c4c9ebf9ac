import { expect, test, vi } from 'vitest';
import { picked } from '../documents/drafts/testing.ts';
import type { DocumentType } from '../session/user.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { open } from '../ui/navigation.tsx';
import { settleSerials } from './missingSerials.ts';
import type { OpenPicking } from './openPicking.ts';
import type { PickingLine } from './pickingDraft.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn() }));
vi.mock('../ui/navigation.tsx', () => ({ open: vi.fn() }));

const drill = { id: 1, code: 'A', name: 'Drill', totalScanned: 1, article: { acSerialNo: 'S' } } as PickingLine;
const entered = { serials: [picked('A1')], usedSerials: [], quantityReached: true };

test.each<[string, Partial<PickingLine>, wantsToEnter: boolean | undefined, typeof entered | undefined, goesOn: boolean, taken: number]>([
  ['are entered', {}, true, entered, true, 1],
  ['are left out', {}, false, undefined, true, 0],
  ['are not entered after all', {}, true, undefined, false, 0],
  ['are left for later', {}, undefined, undefined, false, 0],
  // Nobody has answered a question.
  ['are more than its pieces', { serials: [picked('A1'), picked('A2')] }, undefined, entered, true, 1],
  ['are there', { serials: [picked('A1')] }, undefined, undefined, true, 0],
  ['belong to goods of which nothing came', { totalScanned: 0 }, undefined, undefined, true, 0],
  ['are chosen by the ERP', { article: {} }, undefined, undefined, true, 0],
])('serial numbers of received goods %s', async (_, fields, wantsToEnter, answer, goesOn, taken) => {
  vi.mocked(confirm).mockResolvedValue(wantsToEnter);
  vi.mocked(open).mockResolvedValue(answer);
  const happen = vi.fn();
  const to = { adminSerialNumbersAreNotAutomated: true, quantityDecimalPlaces: 0 } as DocumentType;
  const state = { getState: () => ({ draft: { items: [{ ...drill, ...fields }] } }) };
  expect(await settleSerials({ to, happen, state } as object as OpenPicking)).toBe(goesOn);
  expect(happen.mock.calls).toEqual(taken ? [[{ type: 'serials', id: 1, serials: entered.serials }]] : []);
});

test('their page proposes as much as has no batch yet', async () => {
  vi.mocked(confirm).mockResolvedValue(true);
  const paint = { ...drill, totalScanned: 8, article: { acSerialNo: 'K' }, serials: [picked('L1', { quantity: 5 })] };
  const to = { adminSerialNumbersAreNotAutomated: true, transferEnteredItemQuantityToSerialNumber: true, quantityDecimalPlaces: 0 };
  await settleSerials({ to, happen: vi.fn(), state: { getState: () => ({ draft: { items: [paint] } }) } } as object as OpenPicking);
  expect(open).toHaveBeenLastCalledWith('serialNumbers', expect.objectContaining({ quantity: 3 }));
});
