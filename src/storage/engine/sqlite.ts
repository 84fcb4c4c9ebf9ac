import init from '@sqlite.org/sqlite-wasm';

const quiet = () => {};

/**
 * Loads SQLite. Its errors are told to the caller. Left alone, SQLite would write it to the console too, with the statement.
 */
export function loadSqlite() {
  Object.assign(globalThis, { sqlite3ApiConfig: { debug: quiet, log: quiet, warn: quiet, error: quiet } });
  return init();
}
