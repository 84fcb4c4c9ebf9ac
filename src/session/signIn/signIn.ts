import { openOutside } from '../../device/browser.ts';
import { dprint } from '../../reports/log.ts';
import { reportError } from '../../reports/reports.ts';
import { refuseScan } from '../../scanning/scans.ts';
import { useServer } from '../../server/environment.ts';
import { NoAnswer, NotSent } from '../../server/failure.ts';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { dropPendingAnswers } from '../../server/transport.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showFirstPage } from '../firstPage.ts';
import { isSessionChanging, signIn } from '../session.ts';
import { isOPLToken } from '../token.ts';
import { DemoLoginMutation, LoginMutation, LoginWithPermanentTokenMutation } from './signIn.generated.ts';

export async function signInWithPassword(userNameOrEmail: string, password: string) {
  const { login } = await handledMutation(LoginMutation, { userNameOrEmail, password }, changeToldByCaller);
  await goIn(login);
}

export async function signInToDemo() {
  const { demoLogin } = await handledMutation(DemoLoginMutation, {}, changeToldByCaller);
  await goIn(demoLogin);
}

/** The newest sign-in by a code, until it has ended. */
let underWay: { code: string } | undefined;

/** A card's permanent code, or a code that joins user name and password with a colon. Anything else isn't for this page. */
export async function signInWithCode(code: string) {
  const [name, secret, ...more] = code.split(':');
  if (!name || secret === undefined || more.length) return;
  // A card that lies under the scanner is read again and again.
  if (code === underWay?.code) return;
  // Somebody else is as good as signed in. Their session would end this sign-in without a word.
  if (isSessionChanging()) return refuseScan(byKey('card_is_for_signing_in'));
  // Whoever shows a card now means theirs, and not that of the colleague whose sign-in is still under way.
  dropPendingAnswers();
  const begun = { code };
  underWay = begun;
  try {
    await (isOPLToken(code) ? signInWithCard(secret) : signInWithPassword(name, secret));
  } finally {
    if (underWay === begun) underWay = undefined;
  }
}

async function signInWithCard(permanentToken: string) {
  const { loginWithPermanentToken } = await handledMutation(LoginWithPermanentTokenMutation, { permanentToken }, changeToldByCaller);
  await goIn(loginWithPermanentToken);
}

/** Why nobody can sign in at this address: browsers keep from an unsafe page what signing in needs. */
export const addressProblem = () =>
  globalThis.isSecureContext === false ? byKey('address_must_begin_with_https', location.host) : undefined;

/**
 * Whether the user doesn't let the app reach servers with a private address, as a company's own may have it. Chrome and Edge ask since version 142,
 * and call it `local-network` since 145.
 */
async function isLocalNetworkRefused(): Promise<boolean> {
  for (const name of ['local-network', 'local-network-access']) {
    // Browsers that don't know the name throw.
    const permission = await navigator.permissions?.query({ name: name as PermissionName }).catch(() => undefined);
    if (permission) return permission.state === 'denied';
  }
  return false;
}

/** Whoever isn't signed in reads why, also when nobody has thought of the reason. */
export async function tellSignInFailure(failure: unknown) {
  reportError(failure);
  const isUnreached = failure instanceof NoAnswer && failure.cause instanceof TypeError && !(failure instanceof NotSent);
  const problem = addressProblem() ?? (isUnreached && (await isLocalNetworkRefused()) && byKey('local_network_refused'));
  return problem ? showError(problem) : tellFailure(failure);
}

export async function goIn(token: string | null) {
  if (token && (await signIn(token))) await showFirstPage({ afterSignIn: true });
}

/** The address at which this server lets people choose a new password; nothing if no browser could open it. */
function passwordRecoveryAddress(basePath: string): string | undefined {
  try {
    const { host, protocol, origin } = new URL(basePath.trim());
    return host && /^https?:$/.test(protocol) ? `${origin}/forgot-password` : undefined;
  } catch {
    return undefined;
  }
}

export async function openPasswordRecovery() {
  const address = passwordRecoveryAddress(useServer.getState().basePath);
  if (address && openOutside(address)) return;
  dprint('Failed opening password recovery', address);
  await showError(byKey('password_recovery_open_failed'));
}
