import { databaseCopy } from '../files/databaseCopy.ts';
import { AddSavedFileMutation } from '../files/savedFiles.generated.ts';
import { dprint } from '../reports/log.ts';
import { useAnswers } from '../server/answers.ts';
import { failureMessages, failureText, isRequestBodyTooLargeMessage, isSilence } from '../server/failure.ts';
import { byItself, handledMutation, handledQuery } from '../server/handled.ts';
import { inThisSession } from '../server/transport.ts';
import type { VamoPhoneUserTasksQuery_vamoPhoneUserTaskQueue as Task } from '../server/types.generated.ts';
import { currentSession, reloadUser } from '../session/session.ts';
import { deleteForGood, getText, putText, selectEntries } from '../storage/drafts/keyValues.ts';
import { useLocalData } from '../storage/localData.ts';
import type { Db } from '../storage/queries.ts';
import { preferences } from '../storage/small/preferences.ts';
import { runSql } from '../storage/sqlConsole.ts';
import { readJson } from '../text/json.ts';
import { byKey } from '../text/texts.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';
import { endOfEntries } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { keepMessage } from './messageHistory.ts';
import { MarkTaskCompletedMutation, VamoPhoneUserTasksQuery } from './tasks.generated.ts';

// Tasks that the company gives this device: show a message, repair something in the local data, send a copy of them. Their texts and results
// stay out of logs. Users read nothing of tasks that fail: it is the company's business.

type Kind = Task['task'];
type Outcome = { failed: boolean; response: string };

interface Work {
  task: Task;
  /** Notes the outcome for good. */
  keep: (response: string, db?: Db) => Promise<unknown>;
}

/** How each kind is done. Messages come first, one after the other. What a newer server wants stays open. */
const kinds: { [Name in Kind]?: (work: Work) => Promise<unknown> } = {
  SHOW_MESSAGE_TO_USER: async ({ task, keep }) => {
    keepMessage(task.id, task.taskData);
    if (await showMessage(task.taskData)) await keep('OK');
  },
  EXECUTE_SQ_LITE_SQL: async ({ task, keep }) => {
    if (task.taskData === null) throw new Error('No statement');
    // An editor would write back what it had before. Messages that come meanwhile don't wait for that.
    const end = endOfEntries();
    if (end) return void end.then(() => running?.done).then(doTasks);
    await runSql(task.taskData, { keep: (db, answer) => keep(answer ?? 'OK', db) });
    await useAnswers.getState().client.invalidateQueries({ queryKey: ['draft'] });
  },
  UPLOAD_SQ_LITE_DATABASE: async ({ keep }) => {
    const file = { ...(await inThisSession(databaseCopy())), description: 'User database' };
    await handledMutation(AddSavedFileMutation, { file }, { ...byItself, mustBeDone: true });
    await keep('OK');
  },
  UPDATE_USER_SETTINGS: async ({ keep }) => {
    if (!(await withOverlay(() => reloadUser()))) throw new Error('No user was loaded');
    await keep('OK');
  },
};

/** Answers true once the user has confirmed that they have read it. */
function showMessage(message: string | null): Promise<boolean | undefined> {
  const path = byKey('task_message_hint_path', byKey('settings'), byKey('task_messages_history'));
  return openDialog<boolean>(
    (close) => (
      <DialogFrame
        title={byKey('informations')}
        hasWayOut
        data-testid="task-message"
        onClose={() => undefined}
        actions={<BigMaterialButton fullWidth text={byKey('ok')} onClick={() => close(true)} />}
      >
        {!!message?.trim() && <p style={{ whiteSpace: 'pre-line' }}>{message}</p>}
        <small>{byKey('task_message_settings_hint', path)}</small>
      </DialogFrame>
    ),
    { mustBeAnswered: true },
  );
}

let running: { mark: string | undefined; done: Promise<void> } | undefined;

/** Does what waits for this device. Only the window with the local data can. Who asks meanwhile waits for the same run. */
export function doTasks(): Promise<void> {
  const mark = currentSession()?.mark;
  if (running && running.mark === mark) return running.done;
  const run = { mark, done: Promise.resolve() };
  running = run;
  run.done = check(mark)
    .catch((error) => dprint('Tasks failed', failureText(error)))
    .finally(() => {
      if (running === run) running = undefined;
    });
  return run.done;
}

async function check(mark: string | undefined): Promise<void> {
  const { data } = useLocalData.getState();
  if (!data || data.condition.getState().trouble || mark === undefined) return;
  const isCurrent = () => currentSession()?.mark === mark;
  if (!preferences.get('last_checked_user_tasks')) preferences.set('last_checked_user_tasks', new Date().toISOString());
  const { vamoPhoneUserTaskQueue: listed } = await handledQuery(VamoPhoneUserTasksQuery, {}, byItself);
  // An empty answer says of no task that its report has arrived.
  if (!listed) return;
  const open = listed.filter((task) => task !== null && !task.isCompleted) as Task[];
  await forgetOutcomes(
    data.db,
    listed.flatMap((task) => task?.id ?? []),
  );
  const isMessage = ({ task }: Task) => task === 'SHOW_MESSAGE_TO_USER';
  for (const task of open.toSorted((one, other) => Number(isMessage(other)) - Number(isMessage(one)))) {
    // A task for one user isn't done for the next one.
    if (!isCurrent()) return;
    const isDone = await finish(task, data.db, isCurrent);
    // The next ones may count on it: a copy of the data, for example, on their repair.
    if (!isDone && !isMessage(task)) return;
  }
}

const outcomes = 'task_outcomes';

/** Forgets the outcomes of tasks that the server no longer lists: their report has arrived. */
async function forgetOutcomes(db: Db, listed: readonly number[]) {
  for (const { key } of await selectEntries(db, { context: outcomes }).execute())
    if (!listed.includes(Number(key))) await deleteForGood(db, { context: outcomes, key });
}

/**
 * Answers whether the task is behind us; a statement may have to wait. What was done is never done again for as long as the server lists it, whatever
 * became of its report.
 */
async function finish(task: Task, db: Db, isCurrent: () => boolean): Promise<boolean> {
  const place = { context: outcomes, key: String(task.id), isDeletable: false } as const;
  const note = (outcome: Outcome, where = db) => putText(where, place, JSON.stringify(outcome));
  const work = kinds[task.task];
  if (!work) return true;
  if (!(await getText(db, place))) {
    try {
      await work({ task, keep: (response, where) => note({ failed: false, response }, where) });
    } catch (error) {
      if (!isCurrent()) return false;
      await note({ failed: true, response: failureText(error) });
    }
  }
  const outcome: Outcome | undefined = readJson(await getText(db, place));
  if (!outcome || !isCurrent()) return false;
  try {
    await report(task, outcome);
  } catch (failure) {
    if (!failureMessages(failure).some(isRequestBodyTooLargeMessage)) return waitsForNextCheck(failure);
    const refused = { failed: true, response: failureText(failure) };
    await note(refused);
    await report(task, refused).catch(waitsForNextCheck);
  }
  return true;
}

const report = ({ id }: Task, { failed, response }: Outcome) =>
  handledMutation(MarkTaskCompletedMutation, { taskId: id, taskFailed: failed, taskResult: response }, byItself);

/** A refused report holds up nothing. Without a connection none of the others would arrive either. */
function waitsForNextCheck(failure: unknown): true {
  const isLost = isSilence(failure);
  if (isLost) throw failure;
  dprint('The report of a task was refused', failureText(failure));
  return true;
}
