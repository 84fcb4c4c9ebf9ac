import { create, type StoreApi } from 'zustand';
import { productionServer } from '../server/environment.ts';
import type { Records } from './engine/load.ts';
import type { Queries } from './queries.ts';
import type { TableName } from './schema.ts';
import { LocalDataError, type Trouble } from './trouble.ts';
import type { Writer } from './writers.ts';

/** A user's data on this device: drafts, codebooks and waiting documents. Nobody else ever sees them. */
export interface LocalData extends Queries {
  readonly userId: string;
  /** Why nothing can be read or written now, if so, and how often another file has taken the place of the one before. */
  readonly condition: StoreApi<{ trouble?: Trouble; replacements: number }>;
  /** Tries again to open what couldn't be opened, and to write what was refused. */
  restart(): void;

  /** For what the user enters: `write` stores its newest state, and is called again until the device has taken it. */
  writer(write: (db: Queries['db']) => Promise<unknown>): Writer;
  /** Answers when all writers have tried to write what they still have to. */
  finishWriting(): Promise<unknown>;
  /** Has something written should the user leave now, also when somebody else makes them. Call the answer when it is settled otherwise. */
  beforeClosing(write: () => Promise<unknown>): () => void;

  /**
   * Writes the server's records into a table and answers how many were new or changed. Others can read and write meanwhile. When this fails or
   * the user leaves, the next download brings what is missing. Records that are `all` there are take the place of those here, unless there are
   * none. Bytes move to where they are read; the caller has them no more.
   */
  load(table: TableName, records: Records, how?: { all?: boolean }): Promise<number>;

  /** Checks a database file, which moves there too, and makes it ready to take the place of this one. Answers how many documents it has. */
  tryImport(bytes: Uint8Array): Promise<number>;
  /** This and the next are refused while finished documents wait for the server. */
  replaceByImport(): Promise<void>;
  /** Goes on with an empty file. */
  deleteAll(): Promise<void>;
  /** Goes on with a new file that has what can still be read of a damaged one; that one is kept. */
  startOver(): Promise<void>;

  /** The user's database, and copies that were kept of it. */
  files(): Promise<{ name: string; size: number }[]>;
  /** The bytes of one of these files, or of the database itself. */
  read(name?: string): Promise<Uint8Array<ArrayBuffer>>;

  /** Everything asked before is done first, also by writers, except for a load, which is broken off; what is asked later is refused. */
  close(): Promise<void>;
}

/** The data of the signed-in user. */
export const useLocalData = create<{ data?: LocalData }>(() => ({}));

/**
 * The signed-in user's data. Take it once when a piece of work begins, and keep it to the end: after a change of user it refuses what is
 * still to be written, and nothing lands with somebody else.
 */
export function localData(): LocalData {
  const { data } = useLocalData.getState();
  if (!data) throw new LocalDataError('closed');
  return data;
}

/**
 * Opens the data that this user of this server has here, as they were left. The session shows them to the screens together with everything else of
 * the user.
 */
export async function openLocalData(userId: string, server: string): Promise<LocalData> {
  const { connect } = await import('./engine/connection.ts');
  return connect(userId, ownServer(server));
}

/** The part of a server's address in the names of its users' files: nothing for the common one, also when that gets another address. */
export function ownServer(address: string, common = productionServer) {
  const [own, other] = [address, common].map((each) => each.trim().toLowerCase().replace(/\/+$/, '')) as [string, string];
  return own === other ? '' : own.replace(/^https?:\/\//, '');
}
