import { privateFiles } from './files.ts';
import { loadSqlite } from './sqlite.ts';
import { type UserFile, userFile } from './userFile.ts';

/** A question of the page to a user's file, with a number that the answer carries too. The first question opens the file. */
export type Request = [number: number, name: keyof UserFile, args: unknown[]];
export type Response = [number: number, result: unknown, failure?: Failure] | 'elsewhere' | 'unloaded';
export interface Failure {
  message: string;
  /** SQLite's number for what went wrong. */
  code?: number;
}

let file: UserFile | undefined;
let last: Promise<void> = Promise.resolve();

addEventListener('message', ({ data }: MessageEvent<Request>) => {
  last = last.then(() => answer(data));
});

const post = (response: Response, moved: Transferable[] = []) => postMessage(response, { transfer: moved });

async function answer([number, name, args]: Request) {
  try {
    if (name === 'open') file ??= await findFile(...(args as [userId: string, server: string]));
    if (!file) throw new Error('The files could not be reached');
    const work = file[name] as (...args: unknown[]) => unknown;
    const result = await work(...args);
    post([number, result], result instanceof Uint8Array ? [result.buffer as ArrayBuffer] : []);
  } catch (error) {
    const { message, resultCode } = error as Error & { resultCode?: number };
    post([number, undefined, { message, code: isFull(error as Error) ? SQLITE_FULL : resultCode }]);
  }
}

const SQLITE_FULL = 13;

/** Whole files are written without SQLite. A full device takes only a part of one, or nothing. */
const isFull = ({ name, message }: Error) => name === 'QuotaExceededError' || message.startsWith('Expected to write');

async function findFile(userId: string, server: string) {
  const sqlite3 = await loadSqlite().catch((error) => {
    post('unloaded');
    throw error;
  });
  await ownFiles();
  return userFile(sqlite3, await privateFiles(sqlite3), userId, server);
}

/** Only one tab can have the files. Another one says so and waits, until the first is closed or its user signs out. */
async function ownFiles() {
  const tell = setTimeout(() => post('elsewhere'), 1000);
  await new Promise<void>((owned, failed) => {
    const untilThisWorkerEnds = () => {
      owned();
      return new Promise<void>(() => {});
    };
    navigator.locks.request('vamophone files', untilThisWorkerEnds).catch(failed);
  });
  clearTimeout(tell);
}
