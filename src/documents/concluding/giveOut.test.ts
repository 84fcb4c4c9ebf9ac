import { expect, test, vi } from 'vitest';
import type { DocumentType, User } from '../../session/user.ts';
import { showInfo, showToast } from '../../ui/dialogs/messages.tsx';
import type { SavedDocument } from './concludedKinds.ts';
import { giveOutSaved } from './giveOut.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn(), showToast: vi.fn() }));

test.each<[string, Partial<SavedDocument>, mustFiscalize: boolean, tellsOffice: boolean]>([
  ['a bill with its fiscal number', { isNumbered: true }, true, false],
  ['a bill that the server has not numbered', { isNumbered: false }, true, true],
  ['a bill that could not be read again', {}, true, false],
  ['an e-invoice', { isNumbered: false, isEInvoice: true }, true, false],
  ['a delivery note', { isNumbered: false }, false, false],
])('who has saved %s reads what the office has to do', async (_, fields, mustFiscalize, tellsOffice) => {
  vi.clearAllMocks();
  await giveOutSaved({ acKey: '2632000000221', docType: '3200', ...fields }, { type: '3200', mustFiscalize } as DocumentType, {} as User);
  expect(vi.mocked(showInfo).mock.calls).toEqual(tellsOffice ? [['bill_x_is_saved_without_fiscal_number']] : []);
  expect(vi.mocked(showToast).mock.calls).toEqual(tellsOffice ? [] : [['document_x_is_saved']]);
});
