import { expect, test, vi } from 'vitest';
import { type Session, useSession } from '../session/session.ts';
import type { User } from '../session/user.ts';
import { type FileReceiver, openDocumentAcceptingFiles, registerFileReceiver } from './fileReceivers.ts';
import { waysFor } from './sharedFiles.ts';
import { nextBatch, receiveShared } from './shareInbox.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({}));

const shared = (batchId: string, name?: string, type?: string) => ({ batchId, file: name ? new File([], name, { type }) : undefined });

test('what was shared together stays together, in its order, and is taken once', () => {
  const entries = [shared('first', 'a.pdf'), shared('second'), shared('first', 'b.pdf'), shared('first')];
  receiveShared(entries);
  receiveShared([...entries, shared('third', 'c.pdf')]);
  const batches = [nextBatch(), nextBatch(), nextBatch()].map((batch) => batch?.files.map(({ name }) => name));
  expect(batches).toEqual([['a.pdf', 'b.pdf'], [], ['c.pdf']]);
  expect(nextBatch()).toBeUndefined();
});

test('shared files go when their user leaves; those that came while nobody was there are for the next one', () => {
  const signedIn = (mark?: string) => useSession.setState({ session: mark ? ({ mark } as Session) : undefined });
  receiveShared([shared('before anybody', 'a.pdf')]);
  signedIn('maja');
  expect(nextBatch()?.files[0]?.name).toBe('a.pdf');

  receiveShared([shared('of Maja', 'b.pdf')]);
  // Another tab may have signed in the next user already.
  signedIn('ivan');
  expect(nextBatch()).toBeUndefined();
  receiveShared([shared('of Ivan', 'c.pdf')]);
  signedIn();
  expect(nextBatch()).toBeUndefined();
});

test.each([
  ['scan', 'IMAGE/JPEG', 'scan.jpg'],
  ['a.b', 'image/jpeg', 'a.b'],
  ['.hidden', 'text/plain', '.hidden.txt'],
  ['end.', 'text/plain', 'end..txt'],
  ['scan', 'image/unheard-of', 'scan'],
])('the file %j of the type %j is called %s', (name, type, expected) => {
  receiveShared([shared(`${name} ${type}`, name, type)]);
  expect(nextBatch()?.files[0]?.name).toBe(expected);
});

test('files go into the document on top, if it takes them, or into a new one, if the user may create it', () => {
  const type = { functionality: 'TMN_DOCUMENTS_DIRECT', create: true, acName: 'Ulazni računi' };
  const clerk = { documentTypes: [type] } as unknown as User;
  const reader = { documentTypes: [{ ...type, create: false }] } as unknown as User;
  const ways = (user: User) => waysFor([], user, openDocumentAcceptingFiles()).map(({ id }) => id);
  const document = (accepts: boolean) => ({ type, acceptsFiles: () => accepts, addFiles() {} }) as unknown as FileReceiver;

  expect([ways(clerk), ways(reader)]).toEqual([['share_inbox_new_document'], []]);
  registerFileReceiver(document(true));
  expect([ways(clerk), ways(reader)]).toEqual([['share_inbox_add_to_open', 'share_inbox_new_document'], ['share_inbox_add_to_open']]);
  const close = registerFileReceiver(document(false));
  expect(ways(reader)).toEqual([]);
  close();
  expect(ways(reader)).toEqual(['share_inbox_add_to_open']);
});
