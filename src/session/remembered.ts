import { reportError } from '../reports/reports.ts';
import { type Server, serverAt } from '../server/environment.ts';
import { preferences } from '../storage/small/preferences.ts';
import { type Secrets, secrets } from '../storage/small/secrets.ts';
import { readJson } from '../text/json.ts';
import { storedUser, type User } from './user.ts';

/** The parts of one sign-in. The device remembers all of them or none, for all its tabs. */
export interface SignIn {
  readonly token: string;
  readonly server: Server;
  readonly user?: User;
  /** The ways back to the users as whom this person has worked before. */
  readonly waysBack?: Secrets;
}

/**
 * Keeps a sign-in on the device. The secrets count only under the mark that the device has. So they come first, and a user who signs out
 * is out though they can't be deleted.
 */
export async function remember(mark: string, signIn: SignIn) {
  await secrets.replaceAll(mark, { ...signIn.waysBack, ...asTexts(signIn) }).catch(reportError);
  preferences.forgetUser();
  preferences.set('signIn', mark);
}

export async function forget() {
  preferences.forgetUser();
  preferences.set('signIn', undefined);
  await secrets.forget().catch(reportError);
}

export async function remembered(mark: string): Promise<SignIn | undefined> {
  const texts = await secrets.read(mark).catch(reportError);
  if (!texts?.token_v2) return;
  const { token_v2: token, plain_user_v1: user, server, ...waysBack } = texts;
  return { token, server: readServer(server), user: storedUser(user), waysBack };
}

export const updateRemembered = (mark: string, changes: Partial<SignIn>) => secrets.change(mark, asTexts(changes)).catch(reportError);

const asTexts = ({ token, server, user }: Partial<SignIn>): Secrets => ({
  ...(token && { token_v2: token }),
  ...(server && { server: JSON.stringify(server) }),
  ...(user && { plain_user_v1: JSON.stringify(user) }),
});

export function readServer(text: string | undefined): Server {
  const { environment = 'Production', address }: Partial<Server> = readJson(text) ?? {};
  return serverAt(environment, address);
}
