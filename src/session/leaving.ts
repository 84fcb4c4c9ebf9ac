import { reportError } from '../reports/reports.ts';
import { inTime } from '../server/inTime.ts';
import { useLocalData } from '../storage/localData.ts';
import { truthy } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { pickDeviceUser } from './deviceUsers.ts';
import { currentSession, signOut } from './session.ts';
import { forgetUnsaved, unsavedQuestion } from './unsavedWork.ts';

/** Work that the app does by itself: before somebody leaves, and also at start and at other moments (src/app/background.ts). */
export interface BackgroundStep {
  id: string;
  run: () => Promise<unknown>;
}

/** The steps before a user leaves: `leave` also when they go on as somebody else, `signOut` only when they sign out. */
type LastSteps = Record<'leave' | 'signOut', readonly BackgroundStep[]>;

/** Loads these steps; there are none in tests of other things. */
let lastSteps: () => Promise<LastSteps> = async () => ({ leave: [], signOut: [] });

/** Takes the steps before a user leaves. The start hands them over, as it does the pages: they are work of the domains above. */
export function provideLastSteps(load: typeof lastSteps) {
  lastSteps = load;
}

/** From the settings, where the button is easily touched by mistake. */
export const leave = () => signOutSaved({ isCertain: false });

/** Lets one of the others who use this device sign in. */
export async function switchUser(others: string[]) {
  const userName = others.length === 1 ? others[0] : await pickDeviceUser(others);
  if (userName) await signOutSaved({ userName });
}

interface Leaving {
  isCertain?: boolean;
  userName?: string;
}

let leaving: Promise<void> | undefined;

/** Who taps again while the bills are being counted is asked once. */
export function signOutSaved(how: Leaving = {}): Promise<void> {
  leaving ??= askAndSignOut(how).finally(() => {
    leaving = undefined;
  });
  return leaving;
}

async function askAndSignOut({ isCertain = true, ...next }: Leaving) {
  const bills = await countWaitingBills();
  const reasons = [unsavedQuestion(), bills ? byKey('bills_wait_for_next_sign_in', bills) : undefined].filter(truthy);
  const question = [...reasons, byKey('are_you_sure_you_want_to_log_out')].join('\n\n');
  if ((reasons.length || !isCertain) && !(await confirm(question, { destructive: true }))) return;
  if (!(await finishWork('leave', 'signOut'))) return;
  await signOut(next);
  forgetUnsaved();
}

/** Counts the bills that wait on this device. A user can leave also when they can't be read: then there seem to be none. */
async function countWaitingBills(): Promise<number> {
  const { data } = useLocalData.getState();
  if (!data) return 0;
  // The sign-in page does without.
  const count = import('../storage/drafts/waitingDocuments.ts').then((waiting) =>
    waiting.countWaitingDocuments(data.db).executeTakeFirst(),
  );
  return (await inTime(count, 1000).catch(reportError))?.count ?? 0;
}

const patience = 5000;

/**
 * Finishes what is under way before somebody leaves, or goes on as somebody else. Nobody waits long for a server that doesn't answer; what
 * it lacks stays on the device. Answers whether they are still signed in: another tab may have been faster.
 */
export async function finishWork(...occasions: (keyof LastSteps)[]): Promise<boolean> {
  const mark = currentSession()?.mark;
  const done = lastSteps().then((steps) => Promise.allSettled(occasions.flatMap((occasion) => steps[occasion]).map(({ run }) => run())));
  await withOverlay(() => inTime(done, patience));
  return currentSession()?.mark === mark;
}
