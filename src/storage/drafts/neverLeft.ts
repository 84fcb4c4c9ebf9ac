import { ifAnswered, objectStore } from '../small/objectStore.ts';

// Documents that have certainly never left this device, by their keys on it: neither on their way to the server, nor in a copy of the user's data,
// from which another device may send them. The server can't have them, so nobody looks for them there. That lies beside the users' data: a document
// from a backup may have been sent since the backup was made, and doesn't know of it.

const run = objectStore('neverSent');

export const noteNeverLeft = (key: string): Promise<unknown> => ifAnswered(run('readwrite', (store) => store.put(true, key)));

/** Once this is done, the document counts as sent, whatever happens next. */
export const noteSent = (key: string): Promise<unknown> => ifAnswered(run('readwrite', (store) => store.delete(key)));

/** Comes before a copy of documents leaves. Of those in it nothing is certain any more, and of the others the server will say it. */
export const noteCopied = (): Promise<unknown> => ifAnswered(run('readwrite', (store) => store.clear()));

export const hasNeverLeft = async (key: string): Promise<boolean> => !!(await ifAnswered(run('readonly', (store) => store.get(key))));
