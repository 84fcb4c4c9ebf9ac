import { background, type Step } from '../app/background.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { pickDeviceUser } from './deviceUsers.ts';
import { currentSession, signOut } from './session.ts';

export async function leave() {
  if (await confirm(byKey('are_you_sure_you_want_to_log_out'), { destructive: true })) await signOutSaved();
}

/** Lets one of the others who use this device sign in. */
export async function switchUser(others: string[]) {
  const userName = others.length === 1 ? others[0] : await pickDeviceUser(others);
  if (userName) await signOutSaved({ userName });
}

export async function signOutSaved(next?: { userName: string }) {
  if (await finishWork([...background.leave, ...background.signOut])) await signOut(next);
}

const patience = 5000;

/**
 * Before somebody goes, or goes on as somebody else. Nobody waits long for a server that doesn't answer; what it lacks stays on the device.
 * Answers whether he is still there: another tab may have been faster.
 */
export async function finishWork(steps: readonly Step[] = background.leave): Promise<boolean> {
  const mark = currentSession()?.mark;
  const done = Promise.allSettled(steps.map(({ run }) => run()));
  await withOverlay(() => Promise.race([done, new Promise((resolve) => setTimeout(resolve, patience))]));
  return currentSession()?.mark === mark;
}
