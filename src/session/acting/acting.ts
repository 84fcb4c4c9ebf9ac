import type { Server } from '../../server/environment.ts';
import { handledQuery } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { Secrets } from '../../storage/small/secrets.ts';
import { readJson } from '../../text/json.ts';
import { compareTexts, concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import { showFirstPage } from '../firstPage.ts';
import { finishWork } from '../leaving.ts';
import { readServer, type SignIn } from '../remembered.ts';
import { currentSession, currentUser, signIn } from '../session.ts';
import { jwtUserId } from '../token.ts';
import { forgetUnsaved, unsavedQuestion } from '../unsavedWork.ts';
import { companyName, firstAndLastName, hasRole, storedUser, type User } from '../user.ts';
import { GetAccountingUserTokenQuery, GetUserTokenQuery, LoginAsAlternativeUserQuery } from './acting.generated.ts';

/** Somebody who went on as another user and will want to come back. */
interface AccountingSession {
  token: string;
  userId: string;
  userInfo?: User;
  server: Server;
}

const waysBack = () => currentSession()?.waysBack ?? {};

/** Testers stay testers while they act as somebody else. Who only acts as a tester is none any more when they come back. */
export const isTester = () => hasRole(currentUser(), 'Tester') || waysBack().acts_as_tester === 'T';

/** Goes on as another user without a password. If that fails, the user stays the same, with all ways back. */
async function goOnAs({ token, ...known }: Pick<SignIn, 'token'> & Partial<SignIn>, remember: Secrets) {
  const unsaved = unsavedQuestion();
  if (unsaved && !(await confirm([unsaved, byKey('change_account_anyway')].join('\n\n'), { destructive: true }))) return;
  const acts_as_tester = waysBack().acts_as_tester ?? (isTester() ? 'T' : 'F');
  if (!(await finishWork('leave')) || !(await signIn(token, { ...known, waysBack: { ...remember, acts_as_tester } }))) return;
  forgetUnsaved();
  await showFirstPage();
}

/** The one of a person's two accounts that isn't in use now. */
function otherAccount(which: 'main' | 'alternative'): SignIn | undefined {
  const {
    [`${which}_user_token` as const]: token,
    [`${which}_user_info` as const]: user,
    [`${which}_user_server` as const]: server,
  } = waysBack();
  return token ? { token, user: storedUser(user), server: readServer(server) } : undefined;
}

const remembering = (which: 'main' | 'alternative', { token, user, server }: SignIn): Secrets => ({
  [`${which}_user_token`]: token,
  [`${which}_user_info`]: user && JSON.stringify(user),
  [`${which}_user_server`]: JSON.stringify(server),
});

/** Has this person another account to go on with, or to go back to? */
export const hasWayToAlternativeUser = () => !!(otherAccount('main') ?? otherAccount('alternative') ?? currentUser()?.alternativeUserId);

/** The id of the user to whom `switchToAlternativeUser` leads. */
export function alternativeAccount(): string | undefined {
  const { token } = otherAccount('main') ?? otherAccount('alternative') ?? {};
  return token ? jwtUserId(token) : (currentUser()?.alternativeUserId ?? undefined);
}

/** Back and forth between a person's two accounts. */
export async function switchToAlternativeUser() {
  const session = currentSession();
  if (!session || !hasWayToAlternativeUser()) return;
  const main = otherAccount('main');
  if (main) return goOnAs(main, remembering('alternative', session));
  const alternative = otherAccount('alternative');
  const token = alternative?.token ?? (await handledQuery(LoginAsAlternativeUserQuery)).loginAsAlternativeUser;
  if (!token) return showError(byKey('error_loading_alternative_user'));
  await goOnAs({ ...alternative, token }, remembering('main', session));
}

/** Keeps the books of somebody else's company. The users left behind form a stack, with a way back step by step. */
export async function switchToAccountingUser(userId: string) {
  const { token: current, user, server } = currentSession() ?? {};
  if (!current || !server || !user || user.id === userId) return;
  const stack = accountingStack();
  if (stack.at(-1)?.userId !== user.id) stack.push({ token: current, userId: user.id, userInfo: user, server });
  // A token says itself where it belongs. Over http somebody on the way may have changed that, so none is kept, nor shown to such a server.
  const isSafe = server.basePath.startsWith('https:');
  const tokens = isSafe ? accountingTokens() : {};
  const token = tokens[userId] ?? (await handledQuery(GetAccountingUserTokenQuery, { userId })).loginAsAccountingUser;
  if (!token) return showError(byKey('error_loading_accounting_user'));
  const remember = {
    accounting_session_stack_v1: JSON.stringify(stack),
    accounting_tokens_v1: isSafe ? JSON.stringify({ ...tokens, [userId]: token }) : undefined,
  };
  await goOnAs({ token }, remember);
}

export async function returnFromAccountingUser() {
  const stack = accountingStack();
  const last = stack.pop();
  if (!last) return showError(byKey('no_accounting_user_to_return_to'));
  const { token, userInfo: user, server } = last;
  await goOnAs({ token, user, server }, stack.length ? { accounting_session_stack_v1: JSON.stringify(stack) } : {});
}

/** An administrator goes on as anybody. The only way back is to sign in again. */
export async function mimicUser(userId: string) {
  const { loginAsUser: token } = await handledQuery(GetUserTokenQuery, { userId });
  if (!token) return showError(byKey('error_loading_accounting_user'));
  await goOnAs({ token }, {});
}

/** The users whom somebody has left behind to keep other companies' books, the oldest first. What can't be read counts as not there. */
export function accountingStack(): AccountingSession[] {
  const entries = readJson(waysBack().accounting_session_stack_v1);
  if (!Array.isArray(entries)) return [];
  return entries
    .map((entry) => ({
      token: entry?.token ?? '',
      userId: entry?.userId ?? '',
      userInfo: storedUser(JSON.stringify(entry?.userInfo ?? null)),
      server: readServer(JSON.stringify(entry?.server ?? null)),
    }))
    .filter(({ token, userId }) => token && userId);
}

function accountingTokens(): Record<string, string> {
  const tokens = readJson(waysBack().accounting_tokens_v1);
  return tokens && Object.values(tokens).every((token) => typeof token === 'string') ? tokens : {};
}

/** The user to whom a return leads, as "name • company". */
export function returnLabel(user: User | undefined): string | undefined {
  if (!user) return;
  const name = user.userName?.trim() || firstAndLastName(user) || user.fullName?.trim();
  return concat([name, companyName(user)], ' • ');
}

/** The users of other companies for whom the signed-in user may act, by company. */
export function accountingTargets() {
  const targets = withoutNulls(currentUser()?.accountingForUsers).filter((target) => target.id);
  return targets.sort((one, other) => compareTexts(companyName(one).toLowerCase(), companyName(other).toLowerCase()));
}
