import { beforeEach, expect, test, vi } from 'vitest';
import { changeEnvironmentTo } from '../server/environment.ts';
import type { Operation } from '../server/operation.ts';
import { http } from '../server/transport.ts';
import { captureSession, environmentKey, isTokenOf } from './captured.ts';
import { refreshToken, signIn, signOut } from './session.ts';
import { tokenWith } from './testing.ts';

vi.hoisted(() => vi.stubEnv('VITE_PRODUCTION_SERVER', 'https://one.example'));
vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: async () => {}, confirm: async () => false }));

const anasToken = tokenWith({ nameid: 'ana', CompanySettingsId: 7 });
const ana = { id: 'ana', userName: 'ana', isDeleted: false, useNewDocumentFlow: false, companySettings: { id: 7 } };

const work: Operation<{ done: boolean }, object> = { name: 'Work', kind: 'mutation', variables: [], text: 'mutation Work { done }' };
const heard = vi.fn<(request: { address: string; token: string | null }) => unknown>();

beforeEach(async () => {
  heard.mockReset().mockReturnValue({ data: { done: true } });
  http.send = async (address, request) => {
    const { operationName } = JSON.parse(String(request?.body));
    if (operationName === 'User') return Response.json({ data: { user: ana } });
    if (operationName === 'RefreshToken')
      return Response.json({ data: { refreshToken: tokenWith({ nameid: 'ana', CompanySettingsId: 7, exp: 1 }) } });
    const answer = await heard({ address: String(address), token: new Headers(request?.headers).get('Authorization') });
    request?.signal?.throwIfAborted();
    return Response.json(answer);
  };
  await signOut();
  await signIn(anasToken);
});

const captured = () => captureSession() ?? expect.unreachable();

test('work reaches the server in the name of the captured session', async () => {
  const session = captured();
  expect(session.identity).toEqual({ originalUserId: 'ana', companySettingsId: 7, environmentKey: 'Production|https://one.example' });
  expect(await session.send(work, {}, { path: '/graphql/einvoice-artifacts' })).toEqual({ done: true });
  expect(heard).toHaveBeenCalledWith({ address: 'https://one.example/graphql/einvoice-artifacts', token: `Bearer ${anasToken}` });
});

test.each([
  ['the token', refreshToken],
  [
    'the server, there and back',
    () => ['https://two.example', 'https://one.example'].map((server) => changeEnvironmentTo('Production', server)),
  ],
])('nothing is sent after a change of %s', async (_, change) => {
  const session = captured();
  await change();
  await expect(session.send(work, {})).rejects.toThrow('EINVOICE_ORIGIN_CHANGED');
  expect(heard).not.toHaveBeenCalled();
});

test('an answer that comes after the change does not count, a refusal before it is unconfirmed', async () => {
  heard.mockReturnValueOnce({ errors: [{ message: 'no' }] });
  await expect(captured().send(work, {})).rejects.toThrow('EINVOICE_REQUEST_UNCONFIRMED');
  heard.mockImplementationOnce(async () => {
    await refreshToken();
    return { data: { done: true } };
  });
  await expect(captured().send(work, {})).rejects.toThrow('EINVOICE_ORIGIN_CHANGED');
});

test('from the first moment of signing out nothing is sent and nothing captured', async () => {
  const session = captured();
  const leaving = signOut();
  expect(captureSession()).toBeUndefined();
  await expect(session.send(work, {})).rejects.toThrow('EINVOICE_ORIGIN_CHANGED');
  expect(heard).not.toHaveBeenCalled();
  await leaving;
});

test('nothing is captured with the token of somebody else', async () => {
  await signOut();
  await signIn(tokenWith({ nameid: 'ivo', CompanySettingsId: 7 }));
  expect(captureSession()).toBeUndefined();
});

test.each([
  ['HTTPS://Server.Example:443/api//', 'OnPremise|https://server.example/api'],
  ['http://server.example:8080', 'OnPremise|http://server.example:8080'],
  ['https://ana@server.example', undefined],
  ['https://server.example/?company=1', undefined],
  ['', undefined],
])('the server at %j has the key %s', (address, key) => expect(environmentKey('OnPremise', address)).toBe(key));

const longName = 'http://schemas.xmlsoap.org/ws/2005/05/identity/claims/nameidentifier';

test.each([
  [{ nameid: 'ana', CompanySettingsId: '7' }, true],
  [{ [longName]: 'ana', CompanySettingsId: 7 }, true],
  [{ nameid: 'ivo', [longName]: 'ana', CompanySettingsId: 7 }, false],
  [{ nameid: 'ana', CompanySettingsId: 8 }, false],
  [{ nameid: 'ana' }, false],
])('a token with %j is of Ana in company 7: %s', (claims, isHers) =>
  expect(isTokenOf(tokenWith(claims), { originalUserId: 'ana', companySettingsId: 7 })).toBe(isHers),
);
