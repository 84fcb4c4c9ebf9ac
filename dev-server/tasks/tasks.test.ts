import { expect, test } from 'vitest';
import {
  MarkTaskCompletedMutation,
  VamoPhoneUserTaskMessagesHistoryQuery,
  VamoPhoneUserTasksQuery,
} from '../../src/tasks/tasks.generated.ts';
import { answerOf, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany();

test('a message that was shown leaves the open tasks for the history, and only its own user can say so', async () => {
  const [ask, stranger] = [await signedIn(server, 'prodaja'), await signedIn(server, 'demo')];
  const open = () => answerOf<{ id: number; taskData: string }[]>(ask(VamoPhoneUserTasksQuery.text));
  const [task, ...others] = await open();
  const report = { taskId: task?.id, taskFailed: false, taskResult: 'OK' };

  expect(await answerOf(stranger(MarkTaskCompletedMutation.text, report))).toBe(false);
  expect(await open()).toEqual([task, ...others]);
  expect(await answerOf(ask(MarkTaskCompletedMutation.text, report))).toBe(true);
  expect(await open()).toEqual(others);
  expect(await answerOf(ask(VamoPhoneUserTaskMessagesHistoryQuery.text))).toContainEqual(
    expect.objectContaining({ id: task?.id, taskData: task?.taskData }),
  );
});
