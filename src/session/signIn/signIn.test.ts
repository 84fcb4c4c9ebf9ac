import { beforeEach, expect, test, vi } from 'vitest';
import { http } from '../../server/transport.ts';
import { showError, showSnackBar } from '../../ui/dialogs/messages.tsx';
import { currentUser, isSessionChanging, signOut } from '../session.ts';
import { tokenWith } from '../testing.ts';
import { decodeJwtPayload } from '../token.ts';
import { signInWithCode, tellSignInFailure } from './signIn.ts';

const isLoading = vi.hoisted(() => Promise.withResolvers<void>());
// The question for the user's record comes apart, after the first sign-in has got its token.
vi.mock('../user.generated.ts', (original) => {
  isLoading.resolve();
  return original();
});
vi.mock('../../ui/dialogs/messages.tsx', () => ({ showSnackBar: vi.fn(), showError: vi.fn() }));

beforeEach(async () => {
  http.send = async (_, request) => {
    const { operationName, variables } = JSON.parse(String(request?.body));
    const id = decodeJwtPayload(new Headers(request?.headers).get('Authorization') ?? '')?.userId;
    await Promise.resolve();
    request?.signal?.throwIfAborted();
    const data =
      operationName === 'Login' ? { login: tokenWith({ userId: variables.userNameOrEmail }) } : { user: { id, isDeleted: false } };
    return Response.json({ data });
  };
  await signOut();
});

test.each([
  ['while the first one is being loaded', () => isLoading.promise],
  ['at once', undefined],
])('of two colleagues who scan their cards right after each other, the second one is signed in: %s', async (_, moment) => {
  const first = signInWithCode('ana:1');
  if (moment) await moment();
  await Promise.allSettled([first, signInWithCode('ivo:1')]);
  expect(currentUser()?.id).toBe('ivo');
});

test('a card that lies under the scanner signs its owner in, also after it has failed once', async () => {
  const { send } = http;
  http.send = () => Promise.reject(new TypeError());
  await expect(signInWithCode('ana:1')).rejects.toThrow();
  http.send = send;
  const readings = [signInWithCode('ana:1'), signInWithCode('ana:1')];
  await vi.waitUntil(isSessionChanging, { interval: 0 });
  await Promise.all([...readings, signInWithCode('ana:1')]);
  expect(currentUser()?.id).toBe('ana');
  expect(showSnackBar).not.toHaveBeenCalled();
});

test('a card that is scanned while a colleague’s session begins is refused aloud', async () => {
  const first = signInWithCode('ana:1');
  await vi.waitUntil(isSessionChanging, { interval: 0 });
  await signInWithCode('ivo:1');
  expect(showSnackBar).toHaveBeenCalledOnce();
  await first;
  expect(currentUser()?.id).toBe('ana');
});

test.each<[string, Record<string, string>, string]>([
  ['newer ones', { 'local-network': 'denied', 'local-network-access': 'prompt' }, 'local_network_refused'],
  ['older ones', { 'local-network-access': 'denied' }, 'local_network_refused'],
  ['those that were allowed to', { 'local-network': 'granted' }, 'vamo_server_not_reachable'],
  ['those that never ask', {}, 'vamo_server_not_reachable'],
])('when the server can’t be reached, one reads whether the browser was forbidden to: %s', async (_, states, told) => {
  const query = async ({ name }: { name: string }) => {
    if (!states[name]) throw new TypeError();
    return { state: states[name] };
  };
  vi.stubGlobal('navigator', { permissions: { query } });
  http.send = () => Promise.reject(new TypeError());
  await signInWithCode('ana:1').catch(tellSignInFailure);
  vi.unstubAllGlobals();
  expect(vi.mocked(showError).mock.calls).toEqual([[told]]);
});
