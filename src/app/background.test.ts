import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo } from '../server/testing.ts';
import { currentUser, restoreSession, signIn, signOut } from '../session/session.ts';
import { putText } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { showError, showToast } from '../ui/dialogs/messages.tsx';
import { background } from './background.ts';
import { refreshEverything } from './refresh.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showToast: vi.fn() }));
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
  for (const { id, run } of background.start) if (!['numbers', 'ahead', 'tasks'].includes(id)) await run();
  return asked;
}

test('at start the user is loaded again only when something about them has changed', async () => {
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

test('a refresh after which a document still waits does not end as if the server had everything', async () => {
  await putText(localData().db, { context: 'generic_documents', key: 'a' }, '{"isUnsavedButFinalized":true}');
  await refreshEverything();
  expect(showToast).toHaveBeenLastCalledWith('there_exist_unsynced_objects\ndocuments: 1');
});

test('whoever has to leave at a refresh hears it once', async () => {
  vi.mocked(showToast).mockReset();
  await restoreSession();
  company.faults.add({ operation: 'RefreshToken', kind: 'error', message: 'Pokušajte se ponovno prijaviti!' });
  await refreshEverything();
  expect(currentUser()).toBeUndefined();
  expect(vi.mocked(showError).mock.calls).toEqual([['Pokušajte se ponovno prijaviti!']]);
  expect(showToast).not.toHaveBeenCalled();
});
