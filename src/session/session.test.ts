import { beforeEach, expect, test, vi } from 'vitest';
import { changeEnvironmentTo, useServer } from '../server/environment.ts';
import { http } from '../server/transport.ts';
import { preferences } from '../storage/small/preferences.ts';
import { secrets } from '../storage/small/secrets.ts';
import { changeSettings, currentSession, followOtherTabs, refreshToken, reloadUser, signIn, signOut } from './session.ts';
import { tokenWith } from './testing.ts';
import { decodeJwtPayload } from './token.ts';

vi.hoisted(() => vi.stubEnv('VITE_PRODUCTION_SERVER', 'https://common.example'));
vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: async () => {}, confirm: async () => false }));

const token = (userId: string, claims = {}) => tokenWith({ userId, ...claims });
const userOf = (userId: string) => ({ id: userId, userName: userId, isDeleted: false, useNewDocumentFlow: false });

/** Answers by operation; a user who isn't known fails. */
const answers: Record<string, (request: { userId: string; address: string }) => unknown> = {};

beforeEach(async () => {
  http.send = async (address, request) => {
    const { operationName } = JSON.parse(String(request?.body));
    const userId = String(decodeJwtPayload(new Headers(request?.headers).get('Authorization') ?? '')?.userId);
    const data = await answers[operationName]?.({ userId, address: String(address) });
    request?.signal?.throwIfAborted();
    return Response.json(data ? { data } : { errors: [{ message: 'AUTH_NOT_AUTHORIZED' }] });
  };
  answers.User = ({ userId }) => userId !== 'unknown' && { user: userOf(userId) };
  answers.RefreshToken = ({ userId }) => ({ refreshToken: token(userId, { renewed: true }) });
  changeEnvironmentTo('Production');
  await signOut();
});

/** The app as it starts in another tab, or after a restart. */
async function anotherTab() {
  vi.resetModules();
  const tab = await import('./session.ts');
  (await import('../server/transport.ts')).http.send = http.send;
  await tab.restoreSession();
  return tab;
}

test('a failed sign-in as somebody else changes nothing', async () => {
  await signIn(token('ana'), { waysBack: { main_user_token: 'way back' } });
  expect(await signIn(token('unknown'))).toBe(false);
  for (const tab of [{ currentSession }, await anotherTab()])
    expect(tab.currentSession()).toMatchObject({ token: token('ana'), user: { id: 'ana' }, waysBack: { main_user_token: 'way back' } });
});

test('a token that was renewed too late belongs to nobody', async () => {
  let answer: (data: unknown) => void = () => expect.unreachable();
  const asked = vi.fn(() => new Promise((resolve) => (answer = resolve)));
  answers.RefreshToken = asked;
  await signIn(token('ana'));
  const refreshed = refreshToken();
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  await signOut();
  await signIn(token('ivo'));
  answer({ refreshToken: token('ana', { renewed: true }) });
  await refreshed;
  for (const tab of [{ currentSession }, await anotherTab()]) expect(tab.currentSession()?.token).toBe(token('ivo'));
});

test('a renewed token keeps the session and its server, so that its pages still get their answers', async () => {
  await signIn(token('ana', { UserDomain: 'https://mill.example' }));
  const { mark } = currentSession() ?? {};
  await refreshToken();
  for (const tab of [{ currentSession }, await anotherTab()])
    expect(tab.currentSession()).toMatchObject({
      mark,
      token: token('ana', { renewed: true }),
      server: { basePath: 'https://mill.example' },
    });
});

test.each([
  ['Production', 'https://common.example', undefined, 'https://common.example'],
  ['Production', 'https://common.example', 'https://mill.example', 'https://mill.example'],
  ['Production', 'https://mill.example', undefined, 'https://common.example'],
  ['Production', 'https://mill.example', 'https://port.example', 'https://port.example'],
  ['Production', 'http://mill.example', 'https://port.example', 'http://mill.example'],
  ['Production', 'http://mill.example', undefined, 'https://common.example'],
  ['OnPremise', 'https://mill.example', undefined, 'https://mill.example'],
  ['OnPremise', 'https://mill.example', 'https://port.example', 'https://mill.example'],
] as const)('%s: a token got at %s that names %s belongs to %s', async (environment, basePath, UserDomain, expected) => {
  changeEnvironmentTo(environment, basePath);
  const asked = vi.fn(() => {
    // The user who is still signed in goes on with their own server.
    expect(useServer.getState().basePath).toBe(basePath);
    return { user: userOf('ana') };
  });
  answers.User = asked;
  expect(await signIn(token('ana', { UserDomain }))).toBe(true);
  expect(asked).toHaveBeenCalledWith(expect.objectContaining({ address: `${expected}/graphql` }));
  expect(useServer.getState().basePath).toBe(expected);
  expect((await anotherTab()).currentSession()?.server.basePath).toBe(expected);
  await signOut();
  expect(useServer.getState().basePath).toBe(environment === 'Production' ? 'https://common.example' : basePath);
});

test('the device remembers who is signed in, and after signing out only what is its own', async () => {
  await signIn(token('ana'));
  preferences.set('user-info-version-hash', 'of Ana');
  preferences.set('fcmToken', 'of the device');
  expect((await anotherTab()).currentUser()?.id).toBe('ana');

  vi.spyOn(secrets, 'forget').mockRejectedValueOnce(new Error('The disk is full'));
  await signOut();
  expect((await anotherTab()).currentSession()).toBeUndefined();
  expect([preferences.get('user-info-version-hash'), preferences.get('fcmToken')]).toEqual([undefined, 'of the device']);
  await signIn(token('klijent'), { waysBack: {} });
  expect(preferences.get('device_users')).toContain('ana');
  expect(preferences.get('device_users')).not.toContain('klijent');
});

test('who was moved to another company begins there anew: the open pages belong to the one before', async () => {
  const arrived = vi.fn();
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('document', { addEventListener() {} });
  followOtherTabs(arrived);
  const inCompany = (id: number) => () => ({ user: { ...userOf('ana'), companySettings: { id } } });
  answers.User = inCompany(1);
  await signIn(token('ana'));
  await reloadUser();
  expect(arrived).not.toHaveBeenCalled();
  answers.User = inCompany(2);
  await reloadUser();
  expect(arrived).toHaveBeenCalledOnce();
});

test('a tab that has not noticed yet who is signed in now changes nothing of theirs', async () => {
  await signIn(token('ana'));
  const other = await anotherTab();
  await other.signOut();
  await other.signIn(token('ivo'));

  await refreshToken();
  changeSettings({ useDarkTheme: true });
  await signIn(token('ana'));
  await signOut();
  const { currentSession: session } = await anotherTab();
  expect(session()).toMatchObject({ token: token('ivo'), user: userOf('ivo') });
  expect(session()?.user).not.toHaveProperty('mobileSettings');
});
