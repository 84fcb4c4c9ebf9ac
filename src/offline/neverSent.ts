import { ifAnswered, objectStore } from '../storage/small/objectStore.ts';

// Documents that have certainly never left this device, by their keys on it. The server can't have them, so nobody looks for them there. That lies
// beside the users' data: a document from a backup may have been sent since the backup was made, and doesn't know of it.

const run = objectStore('neverSent');

export const noteNeverSent = (key: string): Promise<unknown> => ifAnswered(run('readwrite', (store) => store.put(true, key)));

/** Once this is done, the document counts as sent, whatever happens next. */
export const noteSent = (key: string): Promise<unknown> => ifAnswered(run('readwrite', (store) => store.delete(key)));

export const wasNeverSent = async (key: string): Promise<boolean> => !!(await ifAnswered(run('readonly', (store) => store.get(key))));
