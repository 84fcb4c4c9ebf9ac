/*
 * Follows the device's push token through sign-in, renewal, change of user and sign-out, and
 * compares it with what the test company's store holds. The tests share that store, the
 * preferences and one listener. listenToPushes takes effect once, in the first test, so the later
 * ones rely on it having run.
 */
import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { background } from '../app/background.ts';
import { type PushListener, push } from '../device/messages/push.ts';
import { connectTo } from '../server/testing.ts';
import { http } from '../server/transport.ts';
import { provideLastSteps, signOutSaved } from '../session/leaving.ts';
import { currentSession, signIn } from '../session/session.ts';
import { preferences } from '../storage/small/preferences.ts';
import { listenToPushes } from './pushes.ts';
import { unregisterDevice } from './pushToken.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({}));

const company = testCompany();

/**
 * Filled when listenToPushes calls push.listen; before that there is nothing to send a renewed
 * token to.
 */
let pushService: PushListener;
push.listen = (listener) => {
  pushService = listener;
};
push.askForToken = async () => 'first token';

connectTo(company);
provideLastSteps(async () => background);

const signInAs = async (userName: string) => signIn(await tokenOf(company, userName));

const devices = () =>
  company.store.rows('FCMToken').map(({ userId, token }) => [company.store.row('ApplicationUser', { id: userId })?.userName, token]);
const soon = (expectation: () => void) => vi.waitFor(expectation, { timeout: 30_000 });
const isRegistered = (token: string) => soon(() => expect(preferences.get('fcmToken')).toBe(token));

test('a device gets the messages of the user who is signed in and wants them', async () => {
  await signInAs('prodaja');
  listenToPushes();
  await signInAs('demo');
  await isRegistered('first token');
  expect(devices()).toEqual([['demo', 'first token']]);

  pushService.renewed('second token');
  await isRegistered('second token');
  expect(devices()).toEqual([['demo', 'second token']]);

  // The record from before still says that the device is theirs.
  const { token = '', user } = currentSession() ?? {};
  // Asking gives "first token" again, so this registration also replaces the renewed one.
  await signInAs('podrska');
  await soon(() => expect(devices()).toEqual([['podrska', 'first token']]));
  // The token equals the saved one here, but fcmUser is still the other user's, so registerDevice
  // goes on and the device changes hands.
  await signIn(token, { user });
  await soon(() => expect(devices()).toEqual([['demo', 'first token']]));

  await signOutSaved();
  await soon(() => expect(devices()).toEqual([]));
});

test('a token that takes long to come registers only who still is signed in', async () => {
  const { promise, resolve } = Promise.withResolvers<string>();
  const { askForToken } = push;
  push.askForToken = () => promise;
  await signInAs('demo');
  await signOutSaved();
  push.askForToken = askForToken;
  await signInAs('prodaja');
  resolve('late token');
  // A fixed wait, because polling for an empty list would succeed at once, before a late
  // registration could show.
  await new Promise((done) => setTimeout(done, 300));
  expect(devices()).toEqual([]);
  await signOutSaved();
});

test('signing out does not wait for a server that does not answer', async () => {
  await signInAs('demo');
  await soon(() => expect(devices()).toHaveLength(1));
  // It is never put back, so this test has to stay the last one. The promise never settles: if
  // unregisterDevice awaited the answer, the test would time out.
  http.send = () => new Promise(() => {});
  await unregisterDevice();
});
