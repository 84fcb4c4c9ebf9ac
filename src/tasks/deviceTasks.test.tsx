import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import type { VamoPhoneUserTaskEnum } from '../../dev-server/core/rows.generated.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo } from '../server/testing.ts';
import { currentUser, signIn, signOut } from '../session/session.ts';
import { selectEntries } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { byKey } from '../text/texts.ts';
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
  company.faults.add({ operation: 'vamoPhoneUserTasks', kind: 'nothing' });
  await doTasks();
  await doTasks();
  expect(reported(id)).toEqual([true, false, expect.stringMatching(/^\d+$/)]);
  // The server has answered, and lists it all the same.
  store.update('VamoPhoneUserTaskQueue', { id }, { isCompleted: false });
  await doTasks();
  expect(reported(id)[0]).toBe(true);
  expect(await selectEntries(localData().db, { context: 'orders' }).execute()).toHaveLength(1);
});

test('a result that is too large for the server is reported as failed, and no refusal holds up the next task or tells the user', async () => {
  const tasks = ['select 1 a', 'select 2 b', 'select 3 c'].map((statement) => give('EXECUTE_SQ_LITE_SQL', statement));
  company.faults.add({ operation: 'markTaskCompleted', kind: 'error', message: 'Request body too large. The limit is 30000000 bytes.' });
  await doTasks();
  company.faults.add({ operation: 'markTaskCompleted', kind: 'error' });
  const last = give('EXECUTE_SQ_LITE_SQL', 'select 4 d');
  const next = give('EXECUTE_SQ_LITE_SQL', 'select 5 e');
  await doTasks();
  expect([...tasks, last, next].map(reported)).toEqual([
    [true, true, byKey('request_body_too_large')],
    [true, false, '[{"b":2}]'],
    [true, false, '[{"c":3}]'],
    [false, false, null],
    [true, false, '[{"e":5}]'],
  ]);
  expect(openDialog).not.toHaveBeenCalled();
});

test('a statement waits until no document is open; what comes after it waits too, and only messages go past', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  vi.mocked(endOfEntries).mockReturnValue(promise);
  const statement = give('EXECUTE_SQ_LITE_SQL', 'select 1 a');
  const settings = give('UPDATE_USER_SETTINGS', null);
  await doTasks();
  const message = give('SHOW_MESSAGE_TO_USER', 'Kamion je stigao.');
  await doTasks();
  expect([statement, settings, message].map((task) => reported(task)[0])).toEqual([false, false, true]);
  vi.mocked(endOfEntries).mockReturnValue(undefined);
  resolve();
  await expect.poll(() => reported(settings), { timeout: 10_000 }).toEqual([true, false, 'OK']);
  expect(reported(statement)).toEqual([true, false, '[{"a":1}]']);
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
