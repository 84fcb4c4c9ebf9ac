import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo } from '../server/testing.ts';
import { memory } from '../storage/small/memory.ts';
import { confirm, showToast } from '../ui/dialogs/messages.tsx';
import { reportProblem } from './reportProblem.ts';

const description = 'Krivi zbroj';
vi.mock('../ui/dialogs/messages.tsx', () => ({ showToast: vi.fn(), confirm: vi.fn() }));
vi.mock('../ui/dialogs/manualInput.tsx', () => ({
  // The user closes it while the report is being sent.
  showManualInputDialog: async (_: string, { onConfirm }: { onConfirm: (text: string) => Promise<boolean> }) => {
    await onConfirm(description);
  },
}));
vi.mock('../files/databaseCopy.ts', () => ({
  databaseCopy: async () => ({ data: [80, 75], name: 'db.zip', contentType: 'application/zip', maxDim: 0, publicImage: false }),
}));

const company = testCompany();

test('a problem report leaves the device only when the user agrees to what it holds', async () => {
  connectTo(company);
  memory.set('auth_token', await tokenOf(company, 'maja'));
  const reports = () => company.store.rows('SavedFile', { where: { isProblemSubmission: true, description } }).length;
  vi.mocked(confirm).mockResolvedValueOnce(false);
  await reportProblem();
  expect(reports()).toBe(0);
  vi.mocked(confirm).mockResolvedValueOnce(true);
  await reportProblem();
  expect(reports()).toBe(1);
  expect(showToast).toHaveBeenCalledWith('problem_successfully_reported');
});
