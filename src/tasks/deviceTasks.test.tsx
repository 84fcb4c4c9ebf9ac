import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import type { VamoPhoneUserTaskEnum } from '../../dev-server/core/rows.generated.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo } from '../server/testing.ts';
import { currentUser, signIn, signOut } from '../session/session.ts';
import { selectEntries } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { openDialog } from '../ui/dialogs/dialogs.tsx';
import { endOfEntries } from '../ui/navigation.tsx';
import { doTasks } from './deviceTasks.tsx';
import { allMessages } from './messageHistory.ts';

vi.mock('../ui/dialogs/dialogs.tsx', async (original) => ({ ...(await original<object>()), openDialog: vi.fn(async () => true) }));
vi.mock('../ui/navigation.tsx', async (original) => ({ ...(await original<object>()), endOfEntries: vi.fn() }));
vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
const asked = connectTo(company);
const { store } = company;

beforeEach(async () => {
  vi.clearAllMocks();
  await signOut();
  await signIn(await tokenOf(company, 'demo'));
  store.update('VamoPhoneUserTaskQueue', {}, { isCompleted: true });
  company.faults.clear();
  asked.length = 0;
});

const give = (task: string, taskData: string | null) =>
  store.insert('VamoPhoneUserTaskQueue', {
    userId: currentUser()?.id,
    task: task as VamoPhoneUserTaskEnum,
    taskData,
    createdOn: new Date().toISOString(),
  }).id;
const reported = (id: number) => {
  const { isCompleted, isFailed, response } = store.row('VamoPhoneUserTaskQueue', { id }) ?? {};
  return [isCompleted, isFailed ?? false, response];
};

test('a statement is run once, though its report is refused', async () => {
  const id = give('EXECUTE_SQ_LITE_SQL', `insert into key_value_storage (key, context, value) values ('repaired', 'orders', '{}')`);
  company.faults.add({ operation: 'markTaskCompleted', kind: 'error' });
  await doTasks();
  expect(reported(id)[0]).toBe(false);
  await doTasks();
  expect(reported(id)).toEqual([true, false, expect.stringMatching(/^\d+$/)]);
  // The server has answered, and lists it all the same.
  store.update('VamoPhoneUserTaskQueue', { id }, { isCompleted: false });
  await doTasks();
  expect(reported(id)[0]).toBe(true);
  expect(await selectEntries(localData().db, { context: 'orders' }).execute()).toHaveLength(1);
});

test('a statement waits until no document is open, and a message does not wait with it', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  vi.mocked(endOfEntries).mockReturnValue(promise);
  const statement = give('EXECUTE_SQ_LITE_SQL', 'select 1 a');
  await doTasks();
  const message = give('SHOW_MESSAGE_TO_USER', 'Kamion je stigao.');
  await doTasks();
  expect([reported(statement)[0], reported(message)[0]]).toEqual([false, true]);
  vi.mocked(endOfEntries).mockReturnValue(undefined);
  resolve();
  await expect.poll(() => reported(statement)).toEqual([true, false, '[{"a":1}]']);
});

test('messages come first and can be read again, and what fails says why', async () => {
  const broken = give('EXECUTE_SQ_LITE_SQL', 'select nothing');
  const message = give('SHOW_MESSAGE_TO_USER', ' Kamion kasni. ');
  await doTasks();
  expect(openDialog).toHaveBeenCalledOnce();
  expect(asked.filter((operation) => operation === 'markTaskCompleted')).toHaveLength(2);
  expect(reported(message)).toEqual([true, false, 'OK']);
  expect(reported(broken)).toEqual([true, true, expect.stringContaining('nothing')]);
  expect((await allMessages())[0]).toMatchObject({ taskId: message, message: 'Kamion kasni.' });
});
