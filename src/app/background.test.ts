import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo } from '../server/testing.ts';
import { currentUser, signIn, signOut } from '../session/session.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { background } from './background.ts';
import { refreshEverything } from './refresh.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showToast: vi.fn() }));
vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
const asked = connectTo(company);

beforeEach(async () => {
  await signOut();
  await signIn(await tokenOf(company, 'maja'));
});

async function operationsOfStart() {
  asked.length = 0;
  for (const { run } of background.start) await run();
  return asked;
}

test('at start the user is loaded again only when something about him has changed', async () => {
  await operationsOfStart();
  expect(await operationsOfStart()).toEqual(['UserInfoVersionHash']);
  company.store.update('MobileSettings', { userId: currentUser()?.id }, { useDarkTheme: true });
  expect(await operationsOfStart()).toEqual(['UserInfoVersionHash', 'User']);
  expect(currentUser()?.mobileSettings?.useDarkTheme).toBe(true);
});

test.each([
  ['the new user record was taken', undefined, 'data_successfully_refreshed'],
  ['the server refused', 'Baza nije dostupna', 'error_fetching_user_info: Baza nije dostupna'],
])('a refresh tells how it went: %s', async (_, message, told) => {
  if (message) company.faults.add({ operation: 'User', kind: 'error', message });
  await refreshEverything();
  expect(showToast).toHaveBeenLastCalledWith(told);
});
