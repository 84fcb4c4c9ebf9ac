import { ifAnswered, objectStore } from '../small/objectStore.ts';

// Documents that are on this device only, by their keys on it: the server hasn't taken them, and no copy of the user's data has left from which another
// device may send them. Nobody looks for them there. That lies beside the users' data: a document from a backup may have been sent since the backup was
// made, and doesn't know of it.

type Known = 'here' | 'sent';

const run = objectStore('neverSent');

export const noteNeverLeft = (key: string): Promise<unknown> => ifAnswered(run('readwrite', (store) => store.put('here', key)));

/**
 * Once this is done, the document counts as sent, whatever happens next. A full browser still forgets things: then nothing is known of it. False when
 * it doesn't even do that.
 */
export async function noteSent(key: string): Promise<boolean> {
  const noted = change(key, 'sent').catch(() => run('readwrite', (store) => store.delete(key)));
  return !!(await ifAnswered(noted.then(() => true)));
}

/** The server certainly hasn't taken what was sent. */
export const noteNotTaken = (key: string): Promise<unknown> => ifAnswered(change(key, 'here'));

/** Nothing is known of a document that came from a backup, or went into one. */
const change = (key: string, next: Known): Promise<unknown> =>
  run('readwrite', (store) => {
    const known = store.get(key);
    known.onsuccess = () => known.result && store.put(next, key);
    return known;
  });

/** Comes before a copy of documents leaves: another device may send those in it. All are forgotten here, and the server is asked about each instead. */
export const noteCopied = (): Promise<unknown> => ifAnswered(run('readwrite', (store) => store.clear()));

export const knownOf = (key: string): Promise<Known | undefined> =>
  ifAnswered(run<Known | undefined>('readonly', (store) => store.get(key)));
