import { expect, test, vi } from 'vitest';
import type { Barcode } from '../../../scanning/codes/barcode.ts';
import type { DocumentType } from '../../../session/user.ts';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import type { Draft } from '../../drafts/draft.ts';
import { article, draftLine, picked, withSerials } from '../../drafts/testing.ts';
import type { OpenDocument } from '../openDocument.ts';
import { endPallet, mayCountPallet, missingPallets } from './pallets.ts';

vi.mock('../../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn(), showToast: vi.fn() }));
vi.mock('../../../storage/localData.ts', () => ({ localData: () => ({}) }));
vi.mock('../../../pallets/palletsOnDevice.ts', () => ({ clearLastPallet: vi.fn() }));

const pallet = { shortCode: 'Z0A', createdAt: '2026-03-05T08:00:00.000' };
const loose = withSerials(draftLine(article()), picked('A1', { relatedPallet: pallet }), picked('A2'));

test.each<[string, Partial<Draft>, sentences: string[], palletEntry?: boolean]>([
  ['goods that lie on no pallet', {}, ['goods_lie_on_no_pallet']],
  ['the pallets of a changed document', { updateExisting: true }, ['goods_lie_on_no_pallet', 'pallets_of_changed_document']],
  ['nothing while a pallet is begun, on which all will lie', { pallet }, []],
  ['nothing when all lies on pallets', { items: [withSerials(draftLine(article()), picked('A1', { relatedPallet: pallet }))] }, []],
  ['nothing of goods that can lie on none', { items: [draftLine(article())] }, []],
  ['nothing when goods come back', { negateValues: true }, []],
  ['nothing where nobody wants pallets', {}, [], false],
])('before a document is concluded the user reads of %s', (_, fields, sentences, palletEntry = true) => {
  const draft: Draft = { items: [loose], ...fields };
  expect(missingPallets({ now: () => draft, type: { palletEntry } as DocumentType })).toEqual(sentences);
});

test.each([
  ['another pallet', '385910000000000992', true, 0],
  ['the same pallet, if that was not meant', '385910000000000999', false, 1],
  ['no pallet', undefined, true, 0],
])('a label of %s counts: %s, %s', async (_, sscc, counts, questions) => {
  vi.mocked(confirm).mockClear();
  vi.mocked(confirm).mockResolvedValue(false);
  const scans = [{ scanContent: '385910000000000999', scanDate: '2026-03-05T08:00:00.000' }];
  const document = { now: () => ({ items: [draftLine(article(), { scans })] }), lookUps: { interrupt: vi.fn() } } as object as OpenDocument;
  expect(await mayCountPallet(document, { sscc } as Barcode)).toBe(counts);
  expect(vi.mocked(confirm).mock.calls.length).toBe(questions);
});

test('on a pallet lies also what was scanned right before it ended', async () => {
  let draft: Draft = { items: [], pallet };
  const change = (next: (before: Draft) => Draft) => {
    draft = next(draft);
  };
  const settle = async () => {
    change((before) => ({ ...before, items: [withSerials(draftLine(article()), picked('A1'))] }));
    return true;
  };
  await endPallet({ now: () => draft, change, lookUps: { settle } } as object as OpenDocument);
  expect(draft).toMatchObject({ pallet: undefined, items: [{ serials: { serials: [{ relatedPallet: pallet }] } }] });
});
