import { beforeEach, expect, test, vi } from 'vitest';
import { changeEnvironmentTo, useServer } from '../server/environment.ts';
import { http } from '../server/transport.ts';
import { preferences } from '../storage/preferences.ts';
import { secrets } from '../storage/secrets.ts';
import { currentSession, currentUser, refreshToken, restoreSession, signIn, signOut } from './session.ts';
import { tokenWith } from './testing.ts';
import { decodeJwtPayload } from './token.ts';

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
  await signOut();
  changeEnvironmentTo('Production', 'https://one.example');
});

test('a failed sign-in as somebody else changes nothing', async () => {
  await signIn(token('ana'), { remember: { main_user_token: 'way back' } });
  expect(await signIn(token('unknown'))).toBe(false);
  expect(currentUser()?.id).toBe('ana');
  expect(await secrets.get('token_v2')).toBe(token('ana'));
  expect(await secrets.get('main_user_token')).toBe('way back');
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
  expect(currentSession()?.token).toBe(token('ivo'));
  expect(await secrets.get('token_v2')).toBe(token('ivo'));
});

test('a renewed token keeps the session, so that its pages still get their answers', async () => {
  answers.RefreshToken = () => ({ refreshToken: token('ana', { renewed: true }) });
  await signIn(token('ana'));
  const { generation } = currentSession() ?? {};
  await refreshToken();
  expect(currentSession()).toMatchObject({ generation, token: token('ana', { renewed: true }) });
});

test.each([
  ['https://one.example', undefined, 'https://two.example'],
  ['http://one.example', undefined, 'http://one.example'],
  ['https://one.example', false, 'https://one.example'],
])('a token got at %s (from the server: %s) leads to %s', async (basePath, fromServer, expected) => {
  changeEnvironmentTo('Production', basePath);
  const asked = vi.fn(() => {
    // Whoever is still signed in goes on with his own server.
    expect(useServer.getState().basePath).toBe(basePath);
    return { user: userOf('ana') };
  });
  answers.User = asked;
  expect(await signIn(token('ana', { UserDomain: 'https://two.example' }), { fromServer })).toBe(true);
  expect(asked).toHaveBeenCalledWith(expect.objectContaining({ address: `${expected}/graphql` }));
  expect(useServer.getState().basePath).toBe(expected);
  // Nor does it by being found on the device later.
  await restoreSession();
  expect(useServer.getState().basePath).toBe(expected);
  await signOut();
  expect(useServer.getState().basePath).not.toBe('https://two.example');
});

test('the device remembers who is signed in, and after signing out only what is its own', async () => {
  await signIn(token('ana'));
  preferences.set('user-info-version-hash', 'of Ana');
  preferences.set('fcmToken', 'of the device');
  answers.User = () => undefined;
  expect(await restoreSession()).toBe(true);
  expect(currentUser()?.id).toBe('ana');

  await signOut({ userName: 'ivo' });
  expect(await restoreSession()).toBe(false);
  expect([preferences.get('user-info-version-hash'), preferences.get('fcmToken')]).toEqual([undefined, 'of the device']);
  expect(preferences.get('device_users')).toContain('ana');
});
