import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo } from '../server/testing.ts';
import { signIn } from '../session/session.ts';
import { showError, showToast } from '../ui/dialogs/messages.tsx';
import { changePassword } from './changePassword.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showToast: vi.fn() }));

/** What the user enters in the dialog, which they close while it is being saved. */
let entered = '';
vi.mock('../ui/dialogs/manualInput.tsx', () => ({
  showManualInputDialog: async (_: string, { onConfirm }: { onConfirm: (text: string) => Promise<boolean> }) => {
    await onConfirm(entered);
  },
}));

const company = testCompany();
const asked = connectTo(company);

beforeEach(async () => {
  vi.clearAllMocks();
  await signIn(await tokenOf(company, 'maja'));
  asked.length = 0;
});

test('an empty or refused password changes nothing, and the user hears of it', async () => {
  entered = ' ';
  await changePassword();
  entered = 'new';
  company.faults.add({ operation: 'SetPassword', kind: 'error', message: 'Prekratka je' });
  await changePassword();
  expect(vi.mocked(showError).mock.calls).toEqual([['enter_x'], ['Prekratka je']]);
  expect(showToast).not.toHaveBeenCalled();
  expect(await tokenOf(company, 'maja')).toBeTruthy();
});

test('after a new password the user signs in again without noticing', async () => {
  entered = 'Nova lozinka';
  await changePassword();
  expect(showToast).toHaveBeenCalledWith('password_successfully_changed');
  expect(await tokenOf(company, 'maja', entered)).toBeTruthy();
  expect(asked).toEqual(['SetPassword', 'Login', 'User']);
});
