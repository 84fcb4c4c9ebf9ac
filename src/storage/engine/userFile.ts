import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { documentContexts } from '../drafts/keyValues.ts';
import type { TableName } from '../schema.ts';
import type { Files } from './files.ts';
import { load, type Records } from './load.ts';
import { rescue } from './rescue.ts';
import { type Statements, statementsOf } from './statements.ts';
import { takeRows } from './takeRows.ts';
import { completeEntries, isOurs, losesRows, updateIndexes, upgrade, versionOf } from './upgrades.ts';

export type UserFile = ReturnType<typeof userFile>;

/**
 * The names of a user's files have the user's id in them, so that nobody ever opens those of others. Ids come from the server: on all but the
 * common one, its address stands there too.
 */
function fileNames(userId: string, server: string) {
  const safe = (text: string) => text.replace(/[^A-Za-z0-9-]/gu, (letter) => `~${letter.codePointAt(0)?.toString(16)}~`);
  const name = `vamophone_${safe(userId)}${server && `@${safe(server)}`}`;
  return {
    own: `${name}.sqlite`,
    /** From outside: its rows are taken over, and it goes. */
    given: `${name}_given.sqlite`,
    /** On trial, before it takes the place of the present one. */
    next: `${name}_next.sqlite`,
    /** Opens when the present one is missing or doesn't open: a change of files was interrupted. */
    fallback: `${name}_fallback.sqlite`,
    /** Could not be opened any more; somebody may still get something out of it. */
    damaged: (number: number) => `${name}_damaged${number}.sqlite`,
    isTheirs: (file: string) => file === `${name}.sqlite` || (file.startsWith(`${name}_`) && file.endsWith('.sqlite')),
  };
}

/** A user's database and the files around it. This runs where the files are: in the worker, or in a unit test. */
export function userFile(sqlite3: Sqlite3Static, files: Files, userId: string, server = '') {
  const names = fileNames(userId, server);
  let opened: { database: Database; statements: Statements } | undefined;
  let loading: ReturnType<typeof load> | undefined;

  const current = () => {
    if (!opened) throw new Error('The database is closed');
    return opened;
  };
  const exists = (name: string) => files.names().includes(name);

  function remove(name: string) {
    // A journal that stayed behind would be played into the next file of this name.
    for (const each of [`${name}-journal`, name]) if (exists(each)) files.remove(each);
  }

  async function copy(from: string, to: string) {
    const bytes = files.read(from);
    remove(to);
    await files.write(to, bytes);
  }

  function openFile(name: string) {
    const database = files.open(name);
    try {
      // The journal stays between writes. That is much cheaper than a new one for each, and on a full device small changes still find their place.
      database.exec('pragma journal_mode = persist; pragma journal_size_limit = 1000000');
      return database;
    } catch (error) {
      database.close();
      throw error;
    }
  }

  /** If an upgrade leaves rows behind, a copy from before it stays. */
  async function bringUpToDate(name: string, database: Database) {
    if (losesRows(database)) await copy(name, name.replace('.sqlite', `_version${versionOf(database)}.sqlite`));
    upgrade(database);
  }

  async function open() {
    try {
      if (!exists(names.own) && exists(names.fallback)) await copy(names.fallback, names.own);
      await openOwn();
    } catch (error) {
      if (!exists(names.fallback)) throw error;
      await copy(names.fallback, names.own);
      await openOwn();
    }
    remove(names.fallback);
    remove(names.next);
  }

  async function openOwn() {
    const database = openFile(names.own);
    try {
      await bringUpToDate(names.own, database);
      updateIndexes(database);
      opened = { database, statements: statementsOf(sqlite3, database) };
    } catch (error) {
      database.close();
      throw error;
    }
  }

  function close() {
    if (!opened) return;
    const { database, statements } = opened;
    opened = undefined;
    statements.close();
    database.close();
  }

  function loadMore(): number | undefined {
    if (!loading) throw new Error('The load was broken off');
    const { value, done } = loading.next();
    if (done) loading = undefined;
    return value;
  }

  function takeAllRows(given: Database, next: Database) {
    const [from, to] = [statementsOf(sqlite3, given), statementsOf(sqlite3, next)];
    try {
      takeRows(from, current().statements, to);
    } finally {
      from.close();
      to.close();
    }
  }

  /** Makes a new file with the rows of the given one, and counts its documents. */
  async function takeIntoNext(): Promise<number> {
    remove(names.next);
    const given = openFile(names.given);
    const next = openFile(names.next);
    try {
      if (!isOurs(given)) throw new Error('Not a sound database of this app');
      await bringUpToDate(names.given, given);
      upgrade(next);
      takeAllRows(given, next);
      completeEntries(next);
      const contexts = documentContexts.map((context) => `'${context}'`);
      return Number(next.selectValue(`select count(*) from key_value_storage where deleted_at is null and context in (${contexts})`));
    } finally {
      given.close();
      next.close();
    }
  }

  /** Makes a new file with what can still be read of a damaged one. */
  function rescueIntoNext(damagedName: string) {
    remove(names.next);
    const next = openFile(names.next);
    const damaged = files.open(damagedName);
    try {
      upgrade(next);
      // Or SQLite reads nothing at all of a file that lacks its end.
      damaged.exec('pragma writable_schema = on');
      rescue(damaged, next);
    } finally {
      damaged.close();
      next.close();
    }
  }

  return {
    open,
    close,
    run: (sql: string, values: readonly unknown[]) => current().statements.run(sql, values),
    /** Writes a first slice of the records, and `loadMore` the next ones. The last one answers how many were new or changed. */
    load(table: TableName, records: Records, all?: boolean) {
      loading = load(current().statements, table, records, all);
      return loadMore();
    },
    loadMore,

    /** Takes over what a file from outside has, beside the present one, which stays as it is. Answers how many documents that are. */
    async tryImport(bytes: Uint8Array): Promise<number> {
      remove(names.given);
      await files.write(names.given, bytes);
      try {
        return await takeIntoNext();
      } catch (error) {
        remove(names.next);
        throw error;
      } finally {
        remove(names.given);
      }
    },

    /** Whenever this stops half-way, opening brings back what was there before. */
    async replaceByImport() {
      close();
      await copy(names.own, names.fallback);
      await copy(names.next, names.own);
      await open();
    },

    /** An empty file takes the place of this one. The copies go first: if this stops half-way, the user sees that the data are still there. */
    async deleteAll() {
      close();
      for (const name of files.names().filter(names.isTheirs)) if (name !== names.own) remove(name);
      remove(names.own);
      await open();
    },

    /** Goes on with a new file that has what can still be read of this one, which is kept. */
    async startOver() {
      close();
      let number = 1;
      while (exists(names.damaged(number))) number++;
      const damaged = names.damaged(number);
      await files.write(damaged, likeDatabase(files.read(names.own)));
      try {
        rescueIntoNext(damaged);
        await copy(names.next, names.fallback);
      } catch (error) {
        remove(damaged);
        throw error;
      }
      remove(names.own);
      await open();
    },

    files: () =>
      files
        .names()
        .filter(names.isTheirs)
        .map((name) => ({ name, size: files.read(name).length })),

    read(name = names.own): Uint8Array<ArrayBuffer> {
      if (!names.isTheirs(name)) throw new Error(`Not a file of this user: ${name}`);
      return files.read(name) as Uint8Array<ArrayBuffer>;
    },
  };
}

/** The browser's files take only what begins like a database and has whole pages. */
function likeDatabase(damaged: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(Math.max(Math.ceil(damaged.length / 512), 1) * 512);
  bytes.set(damaged);
  bytes.set(new TextEncoder().encode('SQLite format 3\0'));
  return bytes;
}
