import { dprint } from '../reports/log.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { type KeptMessage, preferences } from '../storage/small/preferences.ts';
import { isDate, readDateTime, writeLocalDateTime } from '../text/dates.ts';
import { truthy } from '../text/strings.ts';
import { VamoPhoneUserTaskMessagesHistoryQuery } from './tasks.generated.ts';

// Messages of the company to this user. The device keeps them too: the server may be out of reach when they are to be read again.

const place = 'vamo_phone_user_task_show_message_history_v1';
const longest = 200;

const newestFirst = (messages: KeptMessage[]) =>
  messages.toSorted((one, other) => Number(readDateTime(other.receivedAt)) - Number(readDateTime(one.receivedAt))).slice(0, longest);

function keptMessages(): KeptMessage[] {
  const kept: unknown = preferences.get(place);
  const messages = Array.isArray(kept) ? (kept as Partial<KeptMessage>[]) : [];
  return newestFirst(
    messages.flatMap((entry) => {
      const { taskId = 0, message, receivedAt = '' } = entry ?? {};
      return taskId > 0 && truthy(message) ? { taskId, message, receivedAt: isDate(receivedAt) ? receivedAt : now() } : [];
    }),
  );
}

const now = () => writeLocalDateTime(new Date());

export function keepMessage(taskId: number, text: string | null): void {
  const message = text?.trim();
  if (!message) return;
  const others = keptMessages().filter((kept) => kept.taskId !== taskId);
  preferences.set(place, [{ taskId, message, receivedAt: now() }, ...others].slice(0, longest));
}

/** All messages to the user. Where the server has one, its version counts, else that of the device. */
export async function allMessages(): Promise<KeptMessage[]> {
  const kept = keptMessages();
  try {
    const { vamoPhoneUserTaskQueue: shown } = await handledQuery(VamoPhoneUserTaskMessagesHistoryQuery, {}, unnoticed);
    const onServer = (shown ?? []).flatMap((task) =>
      task && truthy(task.taskData) ? { taskId: task.id, message: task.taskData.trim(), receivedAt: task.createdOn ?? now() } : [],
    );
    return newestFirst([...new Map([...kept, ...onServer].map((message) => [message.taskId, message])).values()]);
  } catch (error) {
    dprint('Messages of the server not loaded', error);
    return kept;
  }
}
