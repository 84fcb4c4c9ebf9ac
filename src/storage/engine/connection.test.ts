/*
 * Drives a connection through sign-out, a full device, a broken worker, a page that is left and
 * shown again, a failed import and damaged data, and checks that entered drafts survive. Most
 * tests open real SQLite data on files in memory; a second opening on the same `files` sees what
 * the first one left there. Writers keep a function rather than a text, so a repeated write stores
 * the newest state. What the user would be told is read from `condition`.
 */
import { CompiledQuery } from 'kysely';
import { expect, test, vi } from 'vitest';
import { deleteForGood, getText, putText } from '../drafts/keyValues.ts';
import type { LocalData } from '../localData.ts';
import { secondsNow } from '../seconds.ts';
import { openTestData, sqliteForTests } from '../testing.ts';
import { LocalDataError } from '../trouble.ts';
import { upsert } from '../upsert.ts';
import { connect } from './connection.ts';
import { filesInMemory } from './files.ts';
import { FileError, type RemoteFile } from './remoteFile.ts';

const draft = (key: string) => ({ context: 'orders', key }) as const;

test('who signs out in the middle of writing finds everything that was entered before, and later nothing gets lost silently', async () => {
  const files = filesInMemory(await sqliteForTests());
  const data = await openTestData('ana', files);
  // Nothing is awaited here, so these three writes are still under way when `close` is called. It
  // has to let them finish, while the fourth, which comes after it, is rejected.
  const entered = ['1', '2', '3'].map((key) => putText(data.db, draft(key), key));
  const signedOut = data.close();
  const late = expect(putText(data.db, draft('4'), '4')).rejects.toMatchObject({ trouble: 'closed' });
  await Promise.all([...entered, signedOut, late]);
  const { db } = await openTestData('ana', files);
  expect(await Promise.all(['1', '2', '3', '4'].map((key) => getText(db, draft(key))))).toEqual(['1', '2', '3', undefined]);
});

test('users who sign out find the last thing that they typed', async () => {
  const files = filesInMemory(await sqliteForTests());
  const data = await openTestData('ana', files);
  let text = 'typed';
  const writer = data.writer((db) => putText(db, draft('a'), text));
  writer.writeSoon();
  // The writer's function reads `text` when it runs. Closing must therefore run it once more or
  // for the first time, and store 'typed on'.
  text = 'typed on';
  await data.close();
  const { db } = await openTestData('ana', files);
  expect(await getText(db, draft('a'))).toBe('typed on');
});

test('what a full device refuses is told until its newest state is written, whatever else is saved', async () => {
  const data = await openTestData();
  const trouble = () => data.condition.getState().trouble;
  const texts = { a: 'large '.repeat(50_000), b: 'large '.repeat(50_000) };
  const [a, b] = (['a', 'b'] as const).map((key) => data.writer((db) => putText(db, draft(key), texts[key])));
  const { rows } = await data.db.executeQuery<{ pageCount: number }>(CompiledQuery.raw('pragma page_count'));
  // Leaves room for five more pages: too little for either text of 300,000 bytes, enough for
  // 'small'.
  await data.db.executeQuery(CompiledQuery.raw(`pragma max_page_count = ${Number(rows[0]?.pageCount) + 5}`));
  for (const writer of [a, b]) {
    writer?.writeSoon();
    await expect(writer?.finish()).rejects.toMatchObject({ trouble: 'full' });
  }
  await putText(data.db, draft('c'), 'small');
  texts.a = 'small';
  a?.writeSoon();
  await a?.finish();
  // Both 'c' and the new 'a' have been written by now, but the newest state of 'b' hasn't, so the
  // trouble must stay.
  expect(trouble()).toBe('full');
  texts.b += 'and newer';
  // SQLite keeps the page limit per connection and not in the file, so it is gone after a restart.
  // Nobody calls `writeSoon` for the longer 'b': its writer still owes a write and picks up the
  // new text by itself.
  data.restart();
  await vi.waitFor(() => expect(trouble()).toBeUndefined());
  expect(await Promise.all(['a', 'b'].map((key) => getText(data.db, draft(key))))).toEqual([texts.a, texts.b]);
});

test('what was refused is written as soon as there is room, or a new worker in the place of one that broke down', async () => {
  vi.useFakeTimers();
  const written: unknown[] = [];
  // Each request takes the first trouble off this list. The first attempt fails with 13, SQLite's
  // code for a full database, the second with 'unloaded', and the third goes through.
  const troubles = [() => new FileError({ message: 'full', code: 13 }), () => new LocalDataError('unloaded')];
  const file = (): RemoteFile => ({
    opened: Promise.resolve(),
    stop() {},
    async ask(_, ...[, values]) {
      const trouble = troubles.shift();
      if (trouble) throw trouble();
      // The delete below binds one value, 'a', so `written` is ['a'] exactly when one attempt has
      // succeeded.
      written.push(...(values as unknown[]));
      return { rows: [], columns: [], changes: 0, reads: [], writes: [] } as never;
    },
  });
  const data = connect('ana', '', file);
  data.writer((db) => db.deleteFrom('deletedKeyValueIds').where('id', '=', 'a').execute()).writeSoon();
  await vi.advanceTimersByTimeAsync(600);
  expect(data.condition.getState().trouble).toBe('full');
  await vi.advanceTimersByTimeAsync(6000);
  expect(data.condition.getState().trouble).toBe('unloaded');
  await vi.advanceTimersByTimeAsync(6000);
  expect([data.condition.getState().trouble, written]).toEqual([undefined, ['a']]);
  vi.useRealTimers();
});

test('a page that was left and is kept by the browser leaves the files to others; when it is shown again, it writes what was typed last', async () => {
  const page = new EventTarget();
  // The listeners must be caught before the data is opened, or the events of `turn` wouldn't reach
  // them. `persisted` tells that the browser keeps the page instead of unloading it.
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page));
  const turn = (name: string) => page.dispatchEvent(Object.assign(new Event(name), { persisted: true }));
  const files = filesInMemory(await sqliteForTests());
  const data = await openTestData('ana', files);
  await putText(data.db, draft('a'), 'saved');
  const { writeSoon, finish } = data.writer((db) => putText(db, draft('b'), 'typed last'));
  writeSoon();
  turn('pagehide');
  // The files are given up at 'pagehide', so this write fails; its writer keeps it for later.
  await expect(finish()).rejects.toThrow();

  const other = await openTestData('ana', files);
  expect(await getText(other.db, draft('a'))).toBe('saved');
  await putText(other.db, draft('a'), 'changed there');
  // The other connection has to let go of the files before the first page takes them again. That
  // page must then find 'changed there' and add its own 'typed last'.
  await other.close();
  turn('pageshow');
  await vi.waitFor(() => expect(data.condition.getState().trouble).toBeUndefined());
  expect(await Promise.all(['a', 'b'].map((key) => getText(data.db, draft(key))))).toEqual(['changed there', 'typed last']);
  await data.close();
  vi.unstubAllGlobals();
});

test('a draft that was thrown away does not come back with a late write', async () => {
  const { db, writer } = await openTestData();
  const { writeSoon, finish, stop } = writer(() => putText(db, draft('a'), ''));
  writeSoon();
  void finish();
  // Asks for another write while the first may still be running. `stop` is awaited before the
  // draft is deleted, so that neither can land afterwards and bring it back.
  writeSoon();
  await stop();
  await deleteForGood(db, draft('a'));
  // A stopped writer ignores this, and `finish` still resolves.
  writeSoon();
  await finish();
  expect(await getText(db, draft('a'))).toBeUndefined();
});

test('when a change of files fails, the present one is open again', async () => {
  const files = filesInMemory(await sqliteForTests());
  const data = await openTestData('ana', files);
  await putText(data.db, draft('a'), '{}');
  await data.tryImport(await data.read());
  const { write } = files;
  // Fails once and puts the real function back first, so that whatever is written on the way back
  // to the present file succeeds.
  files.write = async () => {
    files.write = write;
    throw new Error('No');
  };
  await expect(data.replaceByImport()).rejects.toThrow('No');
  expect(await getText(data.db, draft('a'))).toBe('{}');
});

test.each<[string, (db: LocalData['db']) => Promise<void>]>([
  ['a finished document', (db) => putText(db, draft('a'), '{"isUnsavedButFinalized":true}')],
  [
    'a signed PDF',
    (db) =>
      upsert(db, 'signedDocumentQueue', {
        id: 'a',
        acKey: '2630000000001',
        documentId: 1,
        fileName: 'a.pdf',
        fileContent: new Uint8Array(1),
        sendByCompanyOutboundEmail: false,
        skipSavingPDFPages: false,
      }),
  ],
  [
    'an e-invoice',
    (db) =>
      upsert(db, 'einvoiceArtifactQueueEntries', {
        originalUserId: 'ana',
        companySettingsId: 1,
        environmentKey: 'demo',
        documentUid: 'a',
        documentTypeId: 1,
        createdAt: secondsNow(),
      }),
  ],
])('nothing can be deleted or replaced while %s waits for the server', async (_, store) => {
  const data = await openTestData();
  await putText(data.db, draft('b'), '{}');
  // `replaceByImport` needs an import that was tried before; here it is a copy of the data itself.
  // The draft 'b' isn't finished, so it holds nothing up and merely shows whether something was
  // removed.
  await data.tryImport(await data.read());
  await store(data.db);
  for (const attempt of [data.deleteAll, data.replaceByImport]) await expect(attempt()).rejects.toThrow();
  expect(await getText(data.db, draft('b'))).toBe('{}');
});

test('a file that turns out to be damaged is told, until the user starts over', async () => {
  const files = filesInMemory(await sqliteForTests());
  const first = await openTestData('ana', files);
  for (let number = 0; number < 100; number++) await putText(first.db, draft(String(number)), '-'.repeat(3000));
  await first.close();
  // Overwrites 12,000 bytes in the middle of the closed file. Opening it again still works; the
  // damage comes to light when the whole table is read.
  files.read('vamophone_ana.sqlite').fill(7, 600_000, 612_000);
  const data = await openTestData('ana', files);
  const readAll = () => data.db.selectFrom('keyValueStorage').selectAll().execute();
  await expect(readAll()).rejects.toMatchObject({ trouble: 'unreadable' });
  expect(data.condition.getState().trouble).toBe('unreadable');
  await data.startOver();
  // Starting over keeps what can still be read. The damaged stretch has room for about four texts
  // of 3000 bytes, so more than 90 of the 100 must be left.
  expect((await readAll()).length).toBeGreaterThan(90);
  expect(data.condition.getState().trouble).toBeUndefined();
});
