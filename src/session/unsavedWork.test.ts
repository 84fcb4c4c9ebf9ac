import { beforeEach, expect, test, vi } from 'vitest';
import { http } from '../server/transport.ts';
import { confirm, showInfo } from '../ui/dialogs/messages.tsx';
import { holdUnsaved } from '../ui/unsaved.ts';
import { signIn, signOut } from './session.ts';
import { tokenWith } from './testing.ts';
import { decodeJwtPayload } from './token.ts';
import { followSessions, offerUnsaved } from './unsavedWork.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn(), confirm: vi.fn(async () => true) }));

const openAgain = vi.fn();
followSessions();

const signInAs = (nameid: string) => signIn(tokenWith({ nameid }));

beforeEach(async () => {
  http.send = async (_, request) => {
    const id = decodeJwtPayload(new Headers(request?.headers).get('Authorization') ?? '')?.nameid;
    return Response.json({ data: { user: { id, isDeleted: false, useNewDocumentFlow: false } } });
  };
  await signInAs('petra');
  vi.clearAllMocks();
  return holdUnsaved(() => ({ name: 'Račun 8152/1/1', openAgain }));
});

test('what somebody had open when the server ended their session is offered to them again, and to nobody else', async () => {
  await signOut();
  await signInAs('petra');
  await offerUnsaved();
  expect(confirm).toHaveBeenCalledWith(expect.stringContaining('not_saved'));
  expect(openAgain).toHaveBeenCalledOnce();

  await signOut();
  await signInAs('marko');
  await signOut();
  await signInAs('petra');
  vi.clearAllMocks();
  await offerUnsaved();
  expect([confirm, showInfo, openAgain].map((each) => vi.mocked(each).mock.calls)).toEqual([[], [], []]);
});

test('who has changed the company in another window reads what this one has lost', async () => {
  await signInAs('klijent');
  await offerUnsaved();
  expect(showInfo).toHaveBeenCalledWith('not_saved');
  expect(openAgain).not.toHaveBeenCalled();
});
