/*
 * Checks how the files of a document change while they are sent, replaced, removed and read again,
 * and what a clerk's rights allow. It also checks which file stands for the document and how
 * content is fetched. The helpers below build small records, which the tests pass through
 * functions that return new records instead of changing the old ones. In the last test `http.send`
 * is replaced by an answer made here.
 */
import { expect, test } from 'vitest';
import { useServer } from '../../server/environment.ts';
import { http } from '../../server/transport.ts';
import {
  contentOf,
  type DocumentFile,
  fileRights,
  isUnsent,
  mainFile,
  newFile,
  withContent,
  withFound,
  withRemovalTurned,
  withServerFiles,
  withUpload,
} from './documentFiles.ts';

const scan = (name: string, content = 'x') => new File([content], name);
const onServer = (anQid: number, acFileName: string, anFileSize: number) => ({ anQid, acFileName, anFileSize, anUserIns: 4 });
const stored = (anQid: number, anUserIns?: number): DocumentFile => ({ id: `${anQid}`, anQid, name: 'a.pdf', anUserIns });

test('files that were sent without an answer are found on the server, each once', () => {
  // `content` stays beside `sent`, so such a file counts as unsent until it is found on the
  // server.
  const lost = (file: File) => ({ ...newFile(file), sent: file });
  const twice = [lost(scan('račun.pdf', '123')), lost(scan('račun.pdf', '123'))];
  const files = [stored(1), ...twice, newFile(scan('nova.pdf', '123'))];
  // Only 7 can be matched: 1 already belongs to a file in the list, 8 has four bytes instead of
  // three, and 9 fits a file that was never sent. The first twin takes 7, so the second finds
  // nothing and keeps its content to be sent again.
  const there = [onServer(1, 'račun.pdf', 3), onServer(7, 'račun.pdf', 3), onServer(8, 'račun.pdf', 4), onServer(9, 'nova.pdf', 3)];
  const after = withFound(files, there);
  expect(after.map(({ anQid }) => anQid)).toEqual([1, 7, undefined, undefined]);
  expect(after.map(isUnsent)).toEqual([false, false, true, true]);
});

test('a file that is replaced while it is being sent is sent again, with its new content', () => {
  const first = newFile(scan('prva.jpg', '12'));
  const second = withContent({ ...first, isSaving: true }, scan('druga.jpg', '1234'));
  // Contents are compared as objects. The replaced file takes the number 5 but keeps its own name
  // and its four bytes.
  const after = withUpload(second, first, onServer(5, 'prva.jpg', 2));
  expect(after).toMatchObject({ anQid: 5, name: 'druga.jpg' });
  expect(after.content?.size).toBe(4);
  expect(withUpload(first, first, onServer(5, 'prva.jpg', 2)).content).toBeUndefined();
});

test('what the user does to files while they are read again stays', () => {
  const [first, second] = [stored(1), stored(2)];
  const discarded = newFile(scan('stara.pdf'));
  // A file counts as changed when its object isn't among those of before, so `first` must be the
  // very same object in both lists. `discarded` is unchanged and has no number, so it vanishes.
  const since = [first, { ...second, isRemoved: true }, discarded, newFile(scan('nova.pdf'))];
  const after = withServerFiles(
    since,
    // The last one was deleted since, and the answer is older.
    [first, second, discarded, stored(4)],
    [onServer(3, 'c.pdf', 1), onServer(2, 'b.pdf', 1), onServer(1, 'a.pdf', 1), onServer(4, 'd.pdf', 1)],
  );
  // The server's files come first, in its order, then the changed ones. The removed "a.pdf" is
  // number 2: the record from here wins over the server's "b.pdf".
  expect(after.map(({ name, isRemoved }) => `${name} ${!!isRemoved}`)).toEqual([
    'c.pdf false',
    'a.pdf false',
    'a.pdf true',
    'nova.pdf false',
  ]);
});

test('a file that the server may have is only marked until it is deleted there', () => {
  const only = newFile(scan('a.pdf'));
  expect(withRemovalTurned([only], only.id)).toEqual([]);
  // Three signs that the server may have a file: its number, a sending under way, and one without
  // an answer.
  for (const known of [stored(1), { ...only, isSaving: true }, { ...only, sent: only.content }]) {
    const removed = withRemovalTurned([known], known.id);
    expect(removed).toMatchObject([{ isRemoved: true }]);
    expect(withRemovalTurned(removed, known.id)).toMatchObject([{ isRemoved: false }]);
  }
});

// Without the right to their own files, owning one changes nothing, as the second row shows. In
// the last two rows user and owner are equal, yet a missing number or 0 owns nothing.
test.each([
  // rights, user, owner of the file: may the user replace and remove it
  [{ update: true, delete: true }, 4, 5, true, true],
  [{ update: true, delete: false }, 4, 4, true, false],
  [{ allowDMSCRUDOnlyForUsersFiles: true }, 4, 4, true, true],
  [{ allowDMSCRUDOnlyForUsersFiles: true }, 4, 5, false, false],
  [{ allowDMSCRUDOnlyForUsersFiles: true }, undefined, undefined, false, false],
  [{ allowDMSCRUDOnlyForUsersFiles: true }, 0, 0, false, false],
])('with %o clerk %s does with a file of clerk %s: replace %s, remove %s', (rights, me, owner, mayReplace, mayRemove) => {
  const may = fileRights(rights as Parameters<typeof fileRights>[0], me);
  expect([may.mayReplace(stored(1, owner)), may.mayRemove(stored(1, owner))]).toEqual([mayReplace, mayRemove]);
  // What has no number yet may be removed whatever the rights are.
  expect(may.mayRemove(newFile(scan('a')))).toBe(true);
});

// The kind decides before the place in the list: XML, PDF, picture, office file, then anything.
// Among files of one kind the first wins, so d.pdf comes before e.pdf. Names are split at spaces
// here, so none may contain one.
test.each([
  ['a.pdf Račun.XML b.pdf', 'Račun.XML'],
  ['a.txt b.docx c.png d.pdf e.pdf', 'd.pdf'],
  ['a.docx b.jfif', 'b.jfif'],
  ['a.zip b.pptx', 'b.pptx'],
  ['a.zip b.txt', 'a.zip'],
])('of %s the main file is %s', (names, main) => expect(mainFile(names.split(' ').map((name) => ({ name })))?.name).toBe(main));

test('a picture whose file the server refuses is fetched as a picture, and other files are not', async () => {
  useServer.setState({ basePath: 'https://erp.example' });
  const asked: string[] = [];
  http.send = async (address) => {
    asked.push(String(address).replace(/.*api\//, ''));
    return new Response('x', { status: String(address).includes('/Image') ? 200 : 500 });
  };
  // Without a size the file itself is asked for first. Its 500 leads to a second request, for the
  // picture, with the word "null" as width and height.
  expect((await contentOf({ id: '1', anQid: 7, name: 'a.JPG' }).load()).size).toBe(1);
  await expect(contentOf({ id: '1', anQid: 7, name: 'a.pdf' }).load()).rejects.toThrow('500');
  expect(asked).toEqual(['TMnFiles/File?anQid=7', 'TMnFiles/Image?anQid=7&width=null&height=null', 'TMnFiles/File?anQid=7']);
});
