import { beforeEach, expect, test, vi } from 'vitest';
import { background } from '../app/background.ts';
import { http } from '../server/transport.ts';
import { putText, selectEntries } from '../storage/drafts/keyValues.ts';
import { openTestData } from '../storage/testing.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { provideLastSteps, signOutSaved } from './leaving.ts';
import { currentSession, signIn } from './session.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn() }));

const user = { id: 'ana', isDeleted: false, useNewDocumentFlow: false };
const takesDrafts = vi.fn<() => Promise<Response>>();

provideLastSteps(async () => background);

beforeEach(async () => {
  http.send = async (_, request) => {
    const { operationName } = JSON.parse(String(request?.body));
    return operationName === 'User' ? Response.json({ data: { user } }) : takesDrafts();
  };
  await signIn('token');
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

test.each([
  ['takes the drafts', async () => Response.json({ data: { submitKeyValueStorageChangeLog: true } })],
  ['can not be reached', () => Promise.reject(new TypeError())],
  ['does not answer', () => new Promise<never>(() => {})],
])('signing out works when the server %s; the drafts stay, the last pallet does not', async (_, answer) => {
  takesDrafts.mockReset().mockImplementation(answer);
  const { db } = await openTestData();
  await putText(db, { context: 'orders', key: 'draft' }, '');
  await putText(db, { context: 'last_pallet' }, '');

  const left = signOutSaved();
  await vi.waitFor(() => expect(takesDrafts).toHaveBeenCalledOnce());
  await vi.advanceTimersByTimeAsync(5000);
  await left;
  expect(currentSession()).toBeUndefined();
  expect(await selectEntries(db, { context: 'orders' }).execute()).toHaveLength(1);
  expect(await selectEntries(db, { context: 'last_pallet' }).execute()).toEqual([]);
});

test('whoever would leave bills behind that the server lacks reads so, once for several taps, and can stay', async () => {
  const { db } = await openTestData();
  await putText(db, { context: 'generic_documents', key: 'bill' }, '{"isUnsavedButFinalized":true}');
  await Promise.all([signOutSaved(), signOutSaved()]);
  expect(confirm).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('bills_wait_for_next_sign_in'), { destructive: true });
  expect(currentSession()).toBeDefined();
});
