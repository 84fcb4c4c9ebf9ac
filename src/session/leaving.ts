import { inTime } from '../server/inTime.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { pickDeviceUser } from './deviceUsers.ts';
import { currentSession, signOut } from './session.ts';

export interface Step {
  id: string;
  /** False: it was not possible, and the user knows why or has no use for the reason. */
  run: () => Promise<unknown>;
}

/** By occasion: before somebody goes on as somebody else or signs out, and only before he signs out. */
export type LastSteps = Record<'leave' | 'signOut', readonly Step[]>;

/** None in tests that are about other things. */
let lastSteps: () => Promise<LastSteps> = async () => ({ leave: [], signOut: [] });

/** The start hands them over, as it does the pages: they are work of the domains above. */
export function provideLastSteps(load: typeof lastSteps) {
  lastSteps = load;
}

export async function leave() {
  if (await confirm(byKey('are_you_sure_you_want_to_log_out'), { destructive: true })) await signOutSaved();
}

/** Lets one of the others who use this device sign in. */
export async function switchUser(others: string[]) {
  const userName = others.length === 1 ? others[0] : await pickDeviceUser(others);
  if (userName) await signOutSaved({ userName });
}

export async function signOutSaved(next?: { userName: string }) {
  if (await finishWork('leave', 'signOut')) await signOut(next);
}

const patience = 5000;

/**
 * Before somebody goes, or goes on as somebody else. Nobody waits long for a server that doesn't answer; what it lacks stays on the device.
 * Answers whether he is still there: another tab may have been faster.
 */
export async function finishWork(...occasions: (keyof LastSteps)[]): Promise<boolean> {
  const mark = currentSession()?.mark;
  const done = lastSteps().then((steps) => Promise.allSettled(occasions.flatMap((occasion) => steps[occasion]).map(({ run }) => run())));
  await withOverlay(() => inTime(done, patience));
  return currentSession()?.mark === mark;
}
