/*
 * Checks what the user gets to see after a download of e-invoices. The list behind is refreshed
 * once in every case, even when the answer is lost, while the report opens only for a user who is
 * still there and whose answer arrived.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo } from '../server/testing.ts';
import { signIn } from '../session/session.ts';
import { open } from '../ui/navigation.tsx';
import { downloadEInvoices } from './downloadEInvoices.ts';

/**
 * `vi.mock` is hoisted above this declaration. That works because the mock reads the variable only
 * when the inner function is called, after the case has set it.
 */
let isHere = true;
vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showToast: vi.fn() }));
vi.mock('../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn(), stayingHere: () => () => isHere }));
vi.stubGlobal('navigator', { onLine: true });
vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
connectTo(company);

beforeEach(async () => {
  await signIn(await tokenOf(company, 'knjigovodstvo'));
  // All cases share this mock; a call left over from the first would be counted in the second.
  vi.mocked(open).mockClear();
});

test.each([
  ['the report opens', true, false, 1],
  ['who has left meanwhile stays where they are', false, false, 0],
  ['after a lost answer the user has read why', true, true, 0],
])('the list behind has the fetched e-invoices; %s', async (_, stays, isLost, reports) => {
  isHere = stays;
  if (isLost) company.faults.add({ operation: 'StartEInvoiceDownloadPA', kind: 'lost' });
  const refresh = vi.fn();
  await downloadEInvoices(refresh).catch(() => undefined);
  expect([refresh.mock.calls.length, vi.mocked(open).mock.calls.length]).toEqual([1, reports]);
});
