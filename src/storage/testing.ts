import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { connect } from './engine/connection.ts';
import { type Files, filesInMemory } from './engine/files.ts';
import { FileError, type RemoteFile } from './engine/remoteFile.ts';
import { loadSqlite } from './engine/sqlite.ts';
import { userFile } from './engine/userFile.ts';
import { type LocalData, useLocalData } from './localData.ts';

let loading: Promise<Sqlite3Static> | undefined;

/** SQLite for unit tests, the same as in the app. */
export const sqliteForTests = () => {
  loading ??= loadSqlite();
  return loading;
};

/** For unit tests: signs a user in whose data lie in memory, new and empty unless they are given. */
export async function openTestData(userId = 'test', given?: Files): Promise<LocalData> {
  const sqlite3 = await sqliteForTests();
  const files = given ?? filesInMemory(sqlite3);
  const data = connect(userId, '', (): RemoteFile => {
    const file = userFile(sqlite3, files, userId);
    return {
      opened: file.open(),
      async ask(name, ...args) {
        try {
          return await (file[name] as (...args: unknown[]) => never)(...args);
        } catch (error) {
          const { message, resultCode } = error as Error & { resultCode?: number };
          throw new FileError({ message, code: resultCode });
        }
      },
      stop: file.close,
    };
  });
  useLocalData.setState({ data });
  return data;
}
