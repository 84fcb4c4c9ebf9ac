import { dprint } from '../reports/log.ts';
import { failureText, StaleAnswer } from '../server/failure.ts';
import { inTime } from '../server/inTime.ts';
import { currentSession } from '../session/session.ts';
import { countSignedDocuments, countWaitingDocuments } from '../storage/drafts/waitingDocuments.ts';
import { useLocalData } from '../storage/localData.ts';
import { truthy } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { background } from './background.ts';

/** In milliseconds. */
const longestVeil = 55_000;

/** Refreshes under the veil. What takes longer than anybody wants to look at that goes on without it. */
export const refreshVeiled = () => withOverlay(() => inTime(refreshEverything(), longestVeil));

/** Brings everything new, and tells the user how it went. They ask for it with the refresh button or by pulling. */
export async function refreshEverything() {
  try {
    let isDone = true;
    for (const { run } of background.refresh) isDone &&= (await run()) !== false;
    // A user who was signed out meanwhile has been told why.
    if (currentSession())
      showToast(isDone ? ((await unsentHere()) ?? byKey('data_successfully_refreshed')) : byKey('error_fetching_user_info'));
  } catch (error) {
    dprint('refresh failed', error);
    if (!(error instanceof StaleAnswer)) showToast(`${byKey('error_fetching_user_info')}: ${failureText(error)}`);
  }
}

async function unsentHere(): Promise<string | undefined> {
  const { data } = useLocalData.getState();
  if (!data) return;
  const documents = await countWaitingDocuments(data.db).executeTakeFirst();
  const signed = await countSignedDocuments(data.db).executeTakeFirst();
  return unsentText(documents?.count, signed?.count);
}

/** Tells how many documents the server still lacks; nothing when it has them all. */
export function unsentText(documents = 0, signed = 0): string | undefined {
  const unsent = [documents && `${byKey('documents')}: ${documents}`, signed && `${byKey('signed_documents')}: ${signed}`].filter(truthy);
  return unsent.length ? [byKey('there_exist_unsynced_objects'), ...unsent].join('\n') : undefined;
}
