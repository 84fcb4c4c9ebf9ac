import type { Kysely } from 'kysely';
import { create } from 'zustand';
import { reportError } from '../../reports/reports.ts';
import { turns } from '../../server/turns.ts';
import { noteCopied } from '../drafts/neverLeft.ts';
import { refuseWhileDocumentsWait } from '../drafts/waitingDocuments.ts';
import type { LocalData } from '../localData.ts';
import { queriesOver } from '../queries.ts';
import type { Schema, TableName } from '../schema.ts';
import { LocalDataError, type Trouble } from '../trouble.ts';
import { writersFor } from '../writers.ts';
import type { Records } from './load.ts';
import { nameInFile } from './names.ts';
import { FileError, type RemoteFile, remoteFile } from './remoteFile.ts';

interface Opening {
  file: RemoteFile;
  /** Settles when it is known whether the file can be used. */
  ready(): Promise<void>;
}

/** In milliseconds, until the next try when a part of the app could not be loaded. */
const patience = 5000;

/** A user's file in a worker. What is asked of it meanwhile waits; what can't be done is refused, and never silently forgotten. */
export function connect(userId: string, server: string, openFile = remoteFile): LocalData {
  const condition = create<ReturnType<LocalData['condition']['getState']>>(() => ({ replacements: 0 }));
  const queries = queriesOver(async (sql, values) => {
    const { file, ready } = current();
    await ready();
    return file.ask('run', sql, values).catch((error) => refuse(error, !/^\s*(select|with|pragma)/i.test(sql)));
  });
  const writers = writersFor((areThere) => {
    isRefused = areThere;
    tellTrouble();
  });
  let opening: Opening | undefined;
  /** Why the file can't be used. */
  let trouble: Trouble | undefined;
  /** Something that the user entered is only on the screen, because the device is full. */
  let isRefused = false;
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  let isClosed = false;
  const lastWrites = new Set<() => Promise<unknown>>();
  /** One load follows the other: each has a large answer in memory. */
  const loadInTurn = turns();
  void navigator.storage?.persist?.().catch(reportError);
  // Phones end apps in the background without a word.
  const finishWriting = () => writers.finish();
  globalThis.document?.addEventListener('visibilitychange', finishWriting);
  globalThis.addEventListener?.('pagehide', letGo);
  globalThis.addEventListener?.('pageshow', takeAgain);

  const tellTrouble = () => condition.setState({ trouble: trouble ?? (isRefused ? 'full' : undefined) });

  function setTrouble(next: Trouble) {
    trouble = next;
    tellTrouble();
    if (next === 'unloaded') nextTry ??= setTimeout(restart, patience);
  }

  /** The first question opens the file: by then the user before has closed theirs. */
  function current(): Opening {
    if (isClosed) throw new LocalDataError('closed');
    opening ??= open();
    return opening;
  }

  function open(): Opening {
    let refuseForNow = () => {};
    const elsewhere = new Promise<void>((_, reject) => {
      refuseForNow = () => reject(new LocalDataError('elsewhere'));
    });
    elsewhere.catch(() => setTrouble('elsewhere'));
    const file = openFile(userId, server, () => refuseForNow());
    const opened = file.opened.catch((error) => {
      throw error instanceof LocalDataError ? error : new LocalDataError(isFull(error) ? 'full' : 'unreadable', error);
    });
    opened.then(
      async () => {
        if (!condition.getState().trouble) return;
        trouble = undefined;
        await writers.finish();
        tellTrouble();
        queries.askAgain();
      },
      (error: LocalDataError) => {
        if (error.trouble === 'unreadable') reportError(error.cause);
        if (error.trouble !== 'closed') setTrouble(error.trouble);
      },
    );
    // When both are settled the first one counts: the other tab is gone.
    return { file, ready: () => Promise.race([opened, elsewhere]) };
  }

  function refuse(error: unknown, isWrite = true): never {
    // The worker has broken down since it opened the file.
    if (error instanceof LocalDataError && error.trouble === 'unloaded') setTrouble('unloaded');
    if (isWrite && isFull(error)) throw new LocalDataError('full', error);
    if (!isDamaged(error)) throw error;
    reportError(error);
    setTrouble('unreadable');
    throw new LocalDataError('unreadable', error);
  }

  /** While no statement and no transaction is under way. */
  const alone = <T>(work: (file: RemoteFile, db: Kysely<Schema>) => Promise<T>) =>
    queries.db.connection().execute(async (db) => {
      const { file, ready } = current();
      await ready();
      return work(file, db).catch(refuse);
    });

  /** Also when the database itself can't be opened. */
  const aloneEvenDamaged = <T>(work: (file: RemoteFile) => Promise<T>) =>
    queries.db.connection().execute(async () => {
      const { file, ready } = current();
      await ready().catch((error) => {
        if (error.trouble === 'elsewhere') throw error;
      });
      return work(file).catch(refuse);
    });

  const restart = () => void queries.db.connection().execute(async () => isClosed || reopen());

  /** Safari keeps a page that was left, as it stood, for those who come back. Its worker would keep the files from all other pages. */
  function letGo({ persisted }: PageTransitionEvent) {
    if (!persisted || !opening) return;
    setTrouble('closed');
    opening.file.stop();
  }

  function takeAgain({ persisted }: PageTransitionEvent) {
    if (persisted && opening) restart();
  }

  function reopen() {
    clearTimeout(nextTry);
    nextTry = undefined;
    opening?.file.stop();
    opening = open();
  }

  /** Whether another file takes the place of this one or that fails, one of them is open afterwards. */
  async function replace(work: Promise<void>) {
    try {
      await work;
    } finally {
      reopen();
      queries.askAgain();
      condition.setState(({ replacements }) => ({ replacements: replacements + 1 }));
    }
  }

  /** Loads records slice by slice. Others who wait for the file have their turn after each. */
  async function loadInSlices(table: TableName, records: Records, all?: boolean) {
    try {
      let count = await alone((file) => file.ask('load', table, records, all));
      while (count === undefined) count = await alone((file) => file.ask('loadMore'));
      return count;
    } finally {
      queries.askAgain([nameInFile(table)]);
    }
  }

  return {
    ...queries,
    userId,
    condition,
    restart,
    writer: (write) => writers.add(() => write(queries.db)),
    finishWriting,
    beforeClosing(write) {
      lastWrites.add(write);
      return () => void lastWrites.delete(write);
    },

    load: (table, records, { all } = {}) => loadInTurn(() => loadInSlices(table, records, all)),

    tryImport: (bytes) => alone((file) => file.ask('tryImport', bytes)),
    replaceByImport: () =>
      alone(async (file, db) => {
        await refuseWhileDocumentsWait(db);
        await replace(file.ask('replaceByImport'));
      }),
    deleteAll: () =>
      alone(async (file, db) => {
        await refuseWhileDocumentsWait(db);
        await replace(file.ask('deleteAll'));
      }),
    startOver: () => aloneEvenDamaged((file) => replace(file.ask('startOver'))),
    files: () => aloneEvenDamaged((file) => file.ask('files')),
    async read(name) {
      await noteCopied();
      return aloneEvenDamaged((file) => file.ask('read', name));
    },

    async close() {
      globalThis.document?.removeEventListener('visibilitychange', finishWriting);
      globalThis.removeEventListener?.('pagehide', letGo);
      globalThis.removeEventListener?.('pageshow', takeAgain);
      if (writers.areDue()) await writers.finish();
      if (lastWrites.size) await Promise.allSettled([...lastWrites].map((write) => write()));
      const closed = queries.db.connection().execute(async () => {
        isClosed = true;
        await opening?.ready();
        await opening?.file.ask('close');
      });
      await closed.catch((error) => error instanceof LocalDataError || reportError(error));
      isClosed = true;
      opening?.file.stop();
    },
  };
}

/** SQLite's numbers for a disk that takes no more; a browser's file system only says that writing failed. */
const isFull = (error: unknown) => error instanceof FileError && [13, 10].includes((error.code ?? 0) & 0xff);
const isDamaged = (error: unknown) => error instanceof FileError && [11, 26].includes((error.code ?? 0) & 0xff);
