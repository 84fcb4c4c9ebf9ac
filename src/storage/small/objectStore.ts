import { reportError } from '../../reports/reports.ts';
import { inTime } from '../../server/inTime.ts';

/**
 * A place in IndexedDB for the little that must still be there when the browser is killed the next moment, as `preferences` are not. Each
 * piece of work is done whole or not at all, also beside other tabs.
 */
export function objectStore(name: string) {
  let opened: Promise<IDBDatabase> | undefined;

  function open(): Promise<IDBDatabase> {
    opened ??= new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(name, 1);
      request.onupgradeneeded = () => request.result.createObjectStore(name);
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    }).catch((error) => {
      opened = undefined;
      throw error;
    });
    return opened;
  }

  async function begin(mode: IDBTransactionMode): Promise<IDBTransaction> {
    const transaction = async () => (await open()).transaction(name, mode, { durability: 'strict' });
    try {
      return await transaction();
    } catch (error) {
      if ((error as DOMException).name !== 'InvalidStateError') throw error;
      // The browser has closed it: somebody has cleared the site's data under the open app.
      opened = undefined;
      return transaction();
    }
  }

  return async function run<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    const transaction = await begin(mode);
    const request = work(transaction.objectStore(name));
    return new Promise((resolve, reject) => {
      transaction.oncomplete = () => resolve(request.result);
      transaction.onerror = transaction.onabort = () => reject(transaction.error);
    });
  };
}

/** In milliseconds. */
const patience = 2000;

/** The answer of such a place when the app can do without it: nothing when the browser gives none. */
export const ifAnswered = <T>(answer: Promise<T>): Promise<T | undefined> =>
  inTime(answer, patience).catch((error) => {
    reportError(error);
    return undefined;
  });
