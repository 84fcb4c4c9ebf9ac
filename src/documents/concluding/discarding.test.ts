/*
 * Each row plays one way of throwing away a draft whose saving was tried and got no answer,
 * against a real test store. The modules that would ask the server and move the money are mocked,
 * so a row alone decides what they answer. settleBeforeDiscarding turns those answers into true or
 * false, the draft is discarded only on true, and what is left in the store is compared with the
 * row.
 */
import { expect, test, vi } from 'vitest';
import { refundPayment } from '../../payments/refund.ts';
import type { DocumentType } from '../../session/user.ts';
import { putText, selectEntries } from '../../storage/drafts/keyValues.ts';
import { openTestData } from '../../storage/testing.ts';
import { type OpenDocument, openDocument } from '../editor/openDocument.ts';
import { settleBeforeDiscarding } from './discarding.ts';
import { settleDraft } from './earlierTry.ts';

vi.mock('../../payments/refund.ts', () => ({ refundPayment: vi.fn() }));
// Only settleDraft is replaced; the other exports of the module stay real.
vi.mock('./earlierTry.ts', async (original) => ({ ...(await original<object>()), settleDraft: vi.fn() }));
vi.mock('../../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn(), showError: vi.fn(), showToast: vi.fn() }));

const type = { id: 7, functionality: 'ORDERS', arbitraryFields: [] as DocumentType['arbitraryFields'] } as DocumentType;
/**
 * Without triedAt the step that makes a settled draft deletable would be skipped, and the fourth
 * row would keep isDeletable 0.
 */
const draft = { uid: 'a', docId: 7, triedAt: '2026-03-05T07:04:00.000Z', items: [] };

test.each<[string, Awaited<ReturnType<typeof settleDraft>>, boolean, object[]]>([
  ['nobody knows whether the server has it: it stays', undefined, true, [{ isDeletable: 0, deletedAt: null }]],
  ['the server has it: it can’t come back and be saved twice', { name: '2601000000001' }, false, []],
  [
    'the user says that the server has it: it can come back',
    { name: '2601000000001', isChosen: true },
    false,
    [{ deletedAt: expect.any(Number) }],
  ],
  ['the server lacks it: the bin can be emptied', {}, true, [{ isDeletable: 1, deletedAt: expect.any(Number) }]],
  ['the customer doesn’t get the money back: it stays', {}, false, [{ isDeletable: 0, deletedAt: null }]],
])('a document whose saving got no answer is thrown away. %s', async (_, earlier, isRefunded, left) => {
  const { db } = await openTestData();
  // Stored as not deletable, so a 1 afterwards can only come from settling.
  await putText(db, { context: 'generic_documents', key: 'a', userDocId: 7, isDeletable: false }, JSON.stringify(draft));
  vi.mocked(settleDraft).mockResolvedValue(earlier);
  vi.mocked(refundPayment).mockResolvedValue(isRefunded);
  const document: OpenDocument = openDocument({ type, company: undefined, draft, isStored: true });
  if (await settleBeforeDiscarding({ ...document, change: document.note })) await document.discard();
  expect(await selectEntries(db, { context: 'generic_documents' }).execute()).toMatchObject(left);
});
