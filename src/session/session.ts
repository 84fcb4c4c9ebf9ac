import { create } from 'zustand';
import { dprint, setDetailedLogging } from '../reports/log.ts';
import { reportError, reportUser } from '../reports/reports.ts';
import { chosenServer, goToServer, type Server, serverAt, useServer } from '../server/environment.ts';
import { FailedAnswer, failureText, NoAnswer } from '../server/failure.ts';
import { byItself, endsSession, handledMutation, rawSend, session as serverSession } from '../server/handled.ts';
import { dropPendingAnswers, inThisSession } from '../server/transport.ts';
import { turns } from '../server/turns.ts';
import { type LocalData, openLocalData, useLocalData } from '../storage/localData.ts';
import { memory } from '../storage/small/memory.ts';
import { preferences } from '../storage/small/preferences.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError } from '../ui/dialogs/messages.tsx';
import { startWith } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { forget, remember, remembered, type SignIn, updateRemembered } from './remembered.ts';
import { RefreshTokenMutation } from './session.generated.ts';
import { isTicketOnlyToken, jwtNeedsRefresh, jwtUserDomain } from './token.ts';
import { type MobileSettings, type OwnSettings, type User, withSettings } from './user.ts';

/** The signed-in user with everything that is theirs. It changes as a whole or not at all. */
export interface Session extends SignIn {
  /** Another mark is another session: another person, company or sign-in. A renewed token keeps it. All tabs know the session by it. */
  readonly mark: string;
  /** A support-portal account: it has tickets, but no user record and no local data. */
  readonly isTicketOnly: boolean;
  readonly data?: LocalData;
}

interface State {
  session?: Session;
  /** Those who have signed in on this device, in that order. */
  deviceUsers: string[];
  /** The user whom the sign-in page expects next. */
  pendingUserName?: string;
}

export const useSession = create<State>(() => ({ deviceUsers: preferences.get('device_users') ?? [] }));

export const currentSession = () => useSession.getState().session;
export const currentUser = () => currentSession()?.user;
export const useUser = () => useSession(({ session }) => session?.user);

/** One change after the other: each sees the session that the one before it left. */
const inTurn = turns();

let changesUnderWay = 0;

/** Whether somebody is signing in or out: nothing more should begin for the session that ends. */
export const isSessionChanging = () => changesUnderWay > 0;

function changeSession<T>(change: () => Promise<T>): Promise<T> {
  changesUnderWay++;
  return inTurn(change).finally(() => changesUnderWay--);
}

/** The mark of the sign-in by which this tab goes. */
let followed: string | undefined;

/** False when another tab has signed somebody in or out: this one changes nothing that all tabs share until it has gone along. */
const isUpToDate = () => preferences.get('signIn') === followed;

/**
 * The only road from one sign-in to another, or to none. Answers false, changing nothing, when another change was faster, be it in another tab.
 */
const enter = (next: SignIn | undefined, from: string | undefined) =>
  changeSession(async () => {
    const data = next && (await dataOf(next));
    if (currentSession()?.mark !== from || !isUpToDate()) return false;
    const mark = next && crypto.randomUUID();
    if (mark) await remember(mark, next);
    else await forget();
    await goOver(mark, next, data);
    return true;
  });

/**
 * Goes on with the user who is signed in on this device. Answers whether it is another one than before. A tab that isn't in use only leaves: it would
 * keep the local data from the one that is.
 */
const follow = ({ isInUse }: { isInUse: boolean }) =>
  changeSession(async () => {
    const mark = isInUse || isUpToDate() ? preferences.get('signIn') : undefined;
    if (mark === followed) return false;
    const known = mark ? await remembered(mark) : undefined;
    // An update of the app may have changed the shape of a user.
    const isComplete = !known || known.user || isTicketOnlyToken(known.token);
    const user = isComplete ? known?.user : await fetchUser(known.token, known.server);
    const next = known && { ...known, user };
    await goOver(mark, next, next && (await dataOf(next)));
    if (mark && !isComplete) await updateRemembered(mark, { user });
    return true;
  });

async function dataOf({ user, server }: SignIn): Promise<LocalData | undefined> {
  const open = currentSession()?.data;
  if (open?.userId === user?.id && server.basePath === useServer.getState().basePath) return open;
  return user && openLocalData(user.id, server.basePath);
}

/** Goes over to another session. What was begun for the user before is written first; then all changes at once, and late answers are dropped. */
async function goOver(mark: string | undefined, next: SignIn | undefined, data: LocalData | undefined) {
  const before = currentSession()?.data;
  if (before !== data) await before?.close().catch(reportError);
  followed = mark;
  dropPendingAnswers();
  memory.clear({ keep: ['AppDetails'] });
  goToServer(next?.server ?? chosenServer());
  publish(mark && next ? { ...next, mark, data } : undefined);
}

/** The same person goes on, with a renewed token or user record. */
function renew(change: { token: string } | { user: User }, mark: string | undefined): Promise<boolean> {
  return inTurn(async () => {
    const session = currentSession();
    if (!session || session.mark !== mark || !isUpToDate()) return false;
    await updateRemembered(session.mark, change);
    const next = { ...session, ...change };
    publish({ ...next, data: await dataOf(next) });
    return true;
  });
}

function publish(next: Omit<Session, 'isTicketOnly'> | undefined) {
  const user = next?.user && withSettings(next.user, unsentSettings());
  const session = next && { ...next, user, isTicketOnly: isTicketOnlyToken(next.token) };
  memory.set('auth_token', session?.token);
  memory.set('UserDomain', session && jwtUserDomain(session.token));
  setDetailedLogging(user?.mobileSettings?.detailedLogging ?? false);
  reportUser(
    user
      ? {
          id: user.id,
          email: user.email ?? undefined,
          username: user.userName ?? undefined,
          name: user.fullName,
          'Pantheon company': user.companySettings?.pantheonCompanyName,
          Connection: user.companySettings?.connectionName,
        }
      : null,
  );
  useLocalData.setState({ data: session?.data });
  useSession.setState({ session, ...(session && { pendingUserName: undefined }) });
}

/** Settings that were changed on this device. Until the server has them, they hold over what it says. */
export const unsentSettings = () => preferences.get('unsentSettings') as Partial<OwnSettings> | undefined;

/** Changes settings of the user. All that goes by them follows at once; `saveSettings` brings them to the server. */
export function changeSettings(changes: Partial<OwnSettings>) {
  if (!currentUser() || !isUpToDate()) return;
  preferences.set('unsentSettings', { ...unsentSettings(), ...changes });
  publish(currentSession());
}

/** Notes that the server has these settings now; what the user has changed since then still waits. */
export function noteSavedSettings(saved: Partial<OwnSettings>, mark: string) {
  return inTurn(async () => {
    if (currentSession()?.mark !== mark) return;
    await updateRemembered(mark, { user: currentUser() });
    if (!isUpToDate()) return;
    const newer = Object.entries(unsentSettings() ?? {}).filter(([name, value]) => value !== saved[name as keyof OwnSettings]);
    preferences.set('unsentSettings', newer.length ? Object.fromEntries(newer) : undefined);
  });
}

/** Other tabs add and remove names too. */
function changeDeviceUsers(change: (known: string[]) => string[]) {
  const deviceUsers = change(preferences.get('device_users') ?? []);
  preferences.set('device_users', deviceUsers);
  useSession.setState({ deviceUsers });
}

export const removeDeviceUser = (userName: string) => changeDeviceUsers((known) => known.filter((name) => name !== userName));

/** Finds the session that this device remembers; false when somebody has to sign in. */
export async function restoreSession(): Promise<boolean> {
  serverSession.end = signOut;
  await follow({ isInUse: true });
  return !!currentSession();
}

/** Shows the first page of a session that began without its user's doing: the open pages belong to the one before. */
let arrived: () => unknown = () => {};

/** Another tab can sign somebody in or out at any time. This one goes along, and `showFirstPage` follows. */
export function followOtherTabs(showFirstPage: () => unknown) {
  arrived = showFirstPage;
  const look = async () => {
    if (!isUpToDate() && (await withOverlay(() => follow({ isInUse: !document.hidden })))) arrived();
  };
  preferences.follow('signIn', look);
  document.addEventListener('visibilitychange', look);
}

/**
 * Signs in with a token. The user is fetched before anything changes: when that fails, the user before stays signed in. Without a `server` the
 * token says where it belongs.
 */
export function signIn(token: string, { server = serverOf(token), ...known }: Partial<SignIn> = {}): Promise<boolean> {
  return withOverlay(async () => {
    const from = currentSession()?.mark;
    const user = known.user ?? (isTicketOnlyToken(token) ? undefined : await fetchUser(token, server));
    if (!user && !isTicketOnlyToken(token)) return false;
    if (!(await enter({ token, server, user, waysBack: known.waysBack }, from))) return false;
    // Somebody for whom another one acts hasn't signed in here.
    const userName = known.waysBack ? undefined : user?.userName;
    if (userName && userName !== 'test') changeDeviceUsers((names) => [...new Set([...names, userName])]);
    return true;
  });
}

/**
 * In production a company may have a server of its own, which its users' tokens name. All others belong to the common one, wherever the app was
 * before. What came over http can't send the app elsewhere: somebody on the way may have written it.
 */
function serverOf(token: string): Server {
  const here = useServer.getState();
  const named = jwtUserDomain(token);
  if (here.environment !== 'Production' || (named && !here.basePath.startsWith('https:'))) return here;
  return serverAt('Production', named);
}

let isSigningOut = false;

/** Works without a connection too: nothing here waits for the server. People leave through leaving.ts, which saves their work first. */
export async function signOut(next: { userName?: string } = {}) {
  if (isSigningOut) return dprint('signOut already in progress, skipping duplicate call');
  isSigningOut = true;
  try {
    if (!(await withOverlay(() => enter(undefined, currentSession()?.mark)))) return;
    useSession.setState({ pendingUserName: next.userName });
    startWith('login');
  } finally {
    isSigningOut = false;
  }
}

/** The question for the user's record. It comes apart: its text is as long as all else that signing in needs, and nobody should wait for it to type. */
export const userQuery = async () => (await import('./user.generated.ts')).UserQuery;

/** The user of a token; without an answer the user may try again, and nothing when they don't want to. */
export async function fetchUser(token: string, { basePath: server }: Server): Promise<User | undefined> {
  for (;;) {
    try {
      const { user } = await rawSend(await inThisSession(userQuery()), {}, { token, server });
      if (user?.isDeleted) return void (await showError(byKey('user_is_deleted')));
      if (user) return user;
    } catch (error) {
      dprint('network fetch userinfo failed', error);
      if (endsSession(error)) return void (await showError(failureText(error)));
      if (!(error instanceof FailedAnswer || error instanceof NoAnswer)) throw error;
    }
    if (!(await confirm(byKey('error_fetching_user_info_retry_confirm')))) return;
  }
}

/** The settings that may be newer here than in an answer: those that were unsent when the server was asked, and those that have changed since. */
function settingsSince(before: User | undefined, unsent: Partial<OwnSettings> = {}): Partial<MobileSettings> | undefined {
  const isNewer = (name: string, value: unknown) => name in unsent || value !== before?.mobileSettings?.[name as keyof MobileSettings];
  const newer = Object.entries(currentUser()?.mobileSettings ?? {}).filter(([name, value]) => isNewer(name, value));
  return newer.length ? Object.fromEntries(newer) : undefined;
}

/** Takes the user's newest record from the server; false when there was none to take, or the session changed meanwhile. */
export async function reloadUser({ patience }: { patience?: number } = {}): Promise<boolean> {
  const session = currentSession();
  if (!session || session.isTicketOnly) return false;
  const unsent = unsentSettings();
  const answer = await rawSend(await userQuery(), {}, { patience });
  const user = answer.user && withSettings(answer.user, settingsSince(session.user, unsent));
  if (!user) return false;
  if (user.isDeleted) {
    await showError(byKey('user_is_deleted'));
    if (currentSession()?.mark === session.mark) await signOut();
    return false;
  }
  const isSame = !session.user || (session.user.id === user.id && session.user.companySettings?.id === user.companySettings?.id);
  if (isSame) return renew({ user }, session.mark);
  // The server has moved them to another company.
  const hasEntered = await enter({ ...session, user }, session.mark);
  if (hasEntered) arrived();
  return hasEntered;
}

/** The signed-in user goes on with another token of their own. */
export const takeToken = (token: string) => renew({ token }, currentSession()?.mark);

let refreshing: Promise<void> | undefined;

/** Asks for a new token for the same session. Without one, the old one goes on. */
export function refreshToken(): Promise<void> {
  refreshing ??= renewToken().finally(() => {
    refreshing = undefined;
  });
  return refreshing;
}

async function renewToken() {
  const session = currentSession();
  if (!session) return;
  try {
    const { refreshToken: token } = await handledMutation(RefreshTokenMutation, {}, byItself);
    if (token) await renew({ token }, session.mark);
  } catch (error) {
    dprint('Token refresh failed', error);
  }
}

export async function refreshTokenIfAging() {
  const token = currentSession()?.token;
  if (token && jwtNeedsRefresh(token)) await refreshToken();
}
