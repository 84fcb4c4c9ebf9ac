import { byKey } from '../text/texts.ts';
import { confirm, showInfo } from '../ui/dialogs/messages.tsx';
import { type Unsaved, unsavedNow } from '../ui/unsaved.ts';
import { currentSession, isSessionChanging, type Session, useSession } from './session.ts';
import { jwtUserId } from './token.ts';

// Whoever ends a session in this window is asked about what is unsaved there. It can also end without them: the server no longer accepts it, or another
// window signs somebody in or out. Then they read what is missing, and the same user can go on with it after signing in.

interface Left {
  owner: string;
  works: readonly Unsaved[];
  /** Nobody looked at this window when the session ended, as when its user works in another one. */
  isUnseen: boolean;
}

/** What was unsaved when a session ended, and whose it is. */
let left: Left | undefined;

const isHidden = () => !!globalThis.document?.hidden;

const ownerOf = ({ token, user }: Session) => `${jwtUserId(token) ?? token} ${user?.companySettings?.id}`;

export const followSessions = () =>
  useSession.subscribe(({ session }, { session: before }) => {
    if (session?.mark === before?.mark) return;
    if (before) left = { owner: ownerOf(before), works: unsavedNow(), isUnseen: isHidden() };
    else if (session && !left?.isUnseen && left?.owner !== ownerOf(session)) left = undefined;
  });

const notSaved = (works: readonly Unsaved[]) => byKey('not_saved', works.map(({ name }) => name).join(', '));

/** What the user should know before they end the session here; nothing while all is saved. */
export function unsavedQuestion(): string | undefined {
  const works = unsavedNow();
  return works.length ? notSaved(works) : undefined;
}

/** The user has ended the session here, and knew what they would lose. */
export function forgetUnsaved() {
  left = undefined;
}

/** After the first page has opened: tells what the session before has left unsaved, and offers it to the same user. */
export async function offerUnsaved() {
  const session = currentSession();
  if (!left?.works.length) return;
  // Once the window is in use again it may go over to somebody who has signed in elsewhere: then their first page tells it.
  if (isHidden()) return document.addEventListener('visibilitychange', () => isSessionChanging() || offerUnsaved(), { once: true });
  const { owner, works } = left;
  left = session ? undefined : { ...left, isUnseen: false };
  const isTheirs = session && owner === ownerOf(session);
  const ways = isTheirs ? works.flatMap(({ openAgain }) => openAgain ?? []) : [];
  if (!ways.length) return showInfo(notSaved(works));
  if (await confirm([notSaved(works), byKey('go_on_with_unsaved')].join('\n\n'))) for (const openAgain of ways) openAgain();
}
