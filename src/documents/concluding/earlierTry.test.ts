import { expect, test, vi } from 'vitest';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { article, draftLine } from '../drafts/testing.ts';
import { documentFromAnotherInput } from './documentInputs.ts';
import { changedSinceTry, findEarlierTry } from './earlierTry.ts';

const [screw, drill] = [article({ acIdent: 'VIJ-0001  ', acName: 'Vijak' }), article({ acIdent: 'BRU-0030', acName: 'Svrdlo' })];

test.each([
  ['nothing', [draftLine(screw, { quantity: 2 }), draftLine(drill, { quantity: 1.257 }, 2)], []],
  [
    'the same in more lines',
    [draftLine(screw, { quantity: 1 }), draftLine(screw, { quantity: 1 }, 3), draftLine(drill, { quantity: 1.257 }, 2)],
    [],
  ],
  ['more of one article, and none of the other', [draftLine(screw, { quantity: 5 })], ['Vijak, VIJ-0001: +3', 'BRU-0030: -1,257']],
])('%s has changed since the document was sent', (_, items, expected) => {
  const type = { id: 1, arbitraryFields: [] } as never;
  const sent = { items: [draftLine(screw, { quantity: 2 }), draftLine(drill, { quantity: 1.257 }, 2)] };
  const triedSubmittingGeneric = documentFromAnotherInput(sent, { type, printTime: new Date(), protectiveCode: '' });
  expect(changedSinceTry({ triedSubmittingGeneric, items })).toEqual(expected);
});

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn(), showError: vi.fn() }));
vi.mock('../../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn(async (_, [first]: unknown[]) => first) }));

const minute = 60_000;

const userWith = (type: object) => ({ documentTypes: [{ type: '3300', ...type }] }) as never;

test.each<[string, number, { minutes: number; total: number } | undefined, object | undefined, object?]>([
  ['was sent a minute ago, and may come yet', -1, undefined, undefined],
  ['was sent three minutes ago', -3, undefined, {}],
  ['is there', -1, { minutes: -1, total: 10 }, { acKey: 'found' }],
  ['is there, though the device’s clock is an hour ahead', 59, { minutes: -1, total: 10 }, { acKey: 'found' }],
  ['differs from one of an hour before', -3, { minutes: -63, total: 20 }, {}],
  [
    'is there with the ERP’s prices, though the device’s clock is an hour ahead and nobody sees prices',
    59,
    { minutes: -1, total: 20 },
    { acKey: 'found' },
    { articleDontShowPriceAnyWhere: true },
  ],
])('a document that %s', async (_, triedAfter, there, answer, type = {}) => {
  vi.mocked(showInfo).mockClear();
  const now = Date.now();
  const draft = {
    docType: '3300',
    triedAt: new Date(now + triedAfter * minute).toISOString(),
    triedSubmittingGeneric: { documentType: 1, fiscalTotal: 10 },
    customer: { acSubject: 'K00001' } as never,
  };
  const found = there && {
    acKey: 'found',
    time: new Date(now + there.minutes * minute).toISOString(),
    total: there.total,
    partners: ['K00001 '],
  };
  expect(await findEarlierTry(draft, async () => (found ? [found] : []), userWith(type))).toEqual(answer);
  expect(showInfo).toHaveBeenCalledTimes(answer ? 0 : 1);
});
