import { beforeEach, expect, test, vi } from 'vitest';
import { changeEnvironmentTo, useServer } from '../../server/environment.ts';
import { http } from '../../server/transport.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { currentUser, signIn, signOut } from '../session.ts';
import { tokenWith } from '../testing.ts';
import { jwtUserId } from '../token.ts';
import {
  accountingStack,
  alternativeAccount,
  isTester,
  mimicUser,
  returnFromAccountingUser,
  returnLabel,
  switchToAccountingUser,
  switchToAlternativeUser,
} from './acting.ts';

vi.hoisted(() => vi.stubEnv('VITE_PRODUCTION_SERVER', 'https://common.example'));
vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), confirm: async () => false }));
vi.mock('../leaving.ts', () => ({ finishWork: async () => true }));

/** The token of a user. Those of the mill name its own server. */
const token = (nameid: string) => tokenWith({ nameid, ...(nameid === 'mlin' && { UserDomain: 'https://mlin.example' }) });

/** The questions to the server, without those for users. */
let asked: string[] = [];

beforeEach(async () => {
  http.send = async (_, request) => {
    const { operationName, variables } = JSON.parse(String(request?.body));
    if (operationName === 'User') {
      const id = jwtUserId(new Headers(request?.headers).get('Authorization') ?? '');
      const alternativeUserId = id === 'maja' ? 'maja.teren' : null;
      const userRoles = id === 'tea' ? [{ role: { name: 'Tester' } }] : [];
      return Response.json({
        data: { user: { id, userName: id, isDeleted: false, useNewDocumentFlow: false, alternativeUserId, userRoles } },
      });
    }
    asked.push(operationName);
    const given = variables.userId === 'nobody' ? null : token(variables.userId ?? 'maja.teren');
    return Response.json({ data: { loginAsAlternativeUser: given, loginAsAccountingUser: given, loginAsUser: given } });
  };
  vi.mocked(showError).mockReset();
  await signOut();
  changeEnvironmentTo('Production');
  asked = [];
});

test('people go back and forth between their two accounts, and the server is asked once', async () => {
  await signIn(token('maja'));
  const seen: unknown[] = [];
  for (let turn = 0; turn < 3; turn++) {
    const expected = alternativeAccount();
    await switchToAlternativeUser();
    expect(currentUser()?.id).toBe(expected);
    seen.push(expected);
  }
  expect(seen).toEqual(['maja.teren', 'maja', 'maja.teren']);
  expect(asked).toEqual(['LoginAsAlternativeUser']);
});

test('an accountant goes from company to company, and back step by step, each time to the right server', async () => {
  await signIn(token('petra'));
  await switchToAccountingUser('mlin');
  expect([currentUser()?.id, useServer.getState().basePath]).toEqual(['mlin', 'https://mlin.example']);
  await switchToAccountingUser('mlin');
  await switchToAccountingUser('adria');
  expect([currentUser()?.id, useServer.getState().basePath]).toEqual(['adria', 'https://common.example']);
  expect(accountingStack().map(({ userId }) => userId)).toEqual(['petra', 'mlin']);

  await returnFromAccountingUser();
  expect([currentUser()?.id, useServer.getState().basePath]).toEqual(['mlin', 'https://mlin.example']);
  await returnFromAccountingUser();
  expect([currentUser()?.id, useServer.getState().basePath]).toEqual(['petra', 'https://common.example']);
  await returnFromAccountingUser();
  expect(showError).toHaveBeenCalledWith('no_accounting_user_to_return_to');
  expect(currentUser()?.id).toBe('petra');
});

test.each([
  ['an accountant', switchToAccountingUser],
  ['an administrator', mimicUser],
])('%s stays the same user, with the way back, when the server has no token for the other user', async (_, goOn) => {
  await signIn(token('petra'));
  await switchToAccountingUser('adria');
  await goOn('nobody');
  expect(showError).toHaveBeenCalledWith('error_loading_accounting_user');
  expect(currentUser()?.id).toBe('adria');
  expect(accountingStack()).toHaveLength(1);
});

test.each([
  ['[{"userId":"petra"},null,{"token":"t","userId":"ana","userInfo":{}}]', [{ token: 't', userId: 'ana' }]],
  ['{', []],
])('of the ways back in %s those stay that can be read', async (accounting_session_stack_v1, expected) => {
  await signIn(token('petra'), { waysBack: { accounting_session_stack_v1 } });
  expect(accountingStack()).toMatchObject(expected);
});

test.each([
  [{ userName: ' ', firstName: 'Petra', companySettings: { pantheonCompanyName: 'Demo ' } }, 'Petra • Demo'],
  [{ userName: 'petra', firstName: 'Petra' }, 'petra'],
])('the way back to %j is called %j', (user, label) => expect(returnLabel(user as never)).toBe(label));

test('testers can still repair data while they act as somebody else, who can not', async () => {
  await signIn(token('tea'));
  await mimicUser('ivo');
  expect([currentUser()?.id, isTester()]).toEqual(['ivo', true]);
  await signOut();
  await signIn(token('ivo'));
  expect(isTester()).toBe(false);
  await switchToAccountingUser('tea');
  expect(isTester()).toBe(true);
  await returnFromAccountingUser();
  expect([currentUser()?.id, isTester()]).toEqual(['ivo', false]);
});
