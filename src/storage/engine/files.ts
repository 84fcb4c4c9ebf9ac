import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

/** The place of the databases: a browser's private file system, or a test's memory. */
export interface Files {
  names(): string[];
  open(name: string): Database;
  read(name: string): Uint8Array;
  /** The file has its name only once it is complete; one that is there already must be removed before. */
  write(name: string, bytes: Uint8Array): Promise<void>;
  remove(name: string): void;
}

const directory = 'vamophone';

/** Each user has a file with a journal, and importing or starting over needs a few more for a while. */
const neededPlaces = 8;

/**
 * Opens the private file system for this worker alone: the caller holds the lock. It must never be emptied because one handle failed, which
 * is what the library does unless told otherwise.
 */
export async function privateFiles(sqlite3: Sqlite3Static): Promise<Files> {
  const options = { name: directory, initialCapacity: 20, preserveOnInitFailure: true, forceReinitIfPreviouslyFailed: true };
  const pool = await patiently(() => {
    skipTrial();
    return sqlite3.installOpfsSAHPoolVfs(options);
  });
  // On a full device there can't be more of them, and the user's own file opens all the same.
  if (pool.getCapacity() - pool.getFileCount() < neededPlaces) await pool.addCapacity(neededPlaces).catch(() => undefined);
  return {
    names: () => pool.getFileNames().map((path) => path.slice(1)),
    open: (name) => new pool.OpfsSAHPoolDb(`/${name}`),
    read: (name) => pool.exportFile(`/${name}`),
    write: async (name, bytes) => void (await pool.importDb(`/${name}`, bytes)),
    remove: (name) => void pool.unlink(`/${name}`),
  };
}

/** The library first makes a file, to see whether the browser is too old for it. On a full device that fails, and so would everything. */
function skipTrial() {
  const { storage } = navigator;
  const { getDirectory } = storage;
  const trial = { getFileHandle: async () => ({ createSyncAccessHandle: async () => ({ close() {} }) }), removeEntry: async () => {} };
  storage.getDirectory = async () => {
    storage.getDirectory = getDirectory;
    return trial as unknown as FileSystemDirectoryHandle;
  };
}

/** The tab that had the files before may still be closing them. */
async function patiently<T>(open: () => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries++) {
    try {
      return await open();
    } catch (error) {
      if (tries === 40) throw error;
      await new Promise((done) => setTimeout(done, 50));
    }
  }
}

/** Databases in memory, for unit tests. Files that were closed stay until the test ends. */
export function filesInMemory({ capi, wasm, oo1 }: Sqlite3Static): Files {
  const closed = new Map<string, Uint8Array>();
  const open = new Map<string, Database>();
  const read = (name: string) => {
    const database = open.get(name);
    const bytes = database ? capi.sqlite3_js_db_export(database) : closed.get(name);
    if (!bytes) throw new Error(`File not found: ${name}`);
    return bytes;
  };
  return {
    names: () => [...new Set([...closed.keys(), ...open.keys()])],
    read,
    open(name) {
      const database = new oo1.DB(':memory:');
      const bytes = closed.get(name);
      if (bytes?.length) {
        const { SQLITE_DESERIALIZE_FREEONCLOSE, SQLITE_DESERIALIZE_RESIZEABLE } = capi;
        const flags = SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE;
        capi.sqlite3_deserialize(database, 'main', wasm.allocFromTypedArray(bytes), bytes.length, bytes.length, flags);
      }
      database.onclose = {
        before: () => {
          closed.set(name, read(name));
          open.delete(name);
        },
      };
      open.set(name, database);
      return database;
    },
    async write(name, bytes) {
      if (!new TextDecoder().decode(bytes.subarray(0, 15)).startsWith('SQLite format 3') || bytes.length % 512)
        throw new Error('Not a database');
      closed.set(name, bytes);
    },
    remove: (name) => void closed.delete(name),
  };
}
