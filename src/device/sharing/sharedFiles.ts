import { dprint } from '../../reports/log.ts';
import { holdLock } from '../holdLock.ts';
import { closeShared, forgetShared, lockOf, readShared, sharedBatches } from './sharedInbox.ts';

/** A file that another app handed over to this one. What was shared together has the same batch; a mere text brings no file. */
export interface SharedEntry {
  batchId: string;
  file?: File;
}

interface SharedFiles {
  /** Hears of what was shared, also of what opened the app. A device may hand over the same again. */
  listen(shared: (entries: SharedEntry[]) => unknown): void;
  /** The user has decided about this batch; without one, nobody is asked about any of them any more. */
  forget(batchId?: string): void;
}

/** The batches about which this window asks the user, so that no other does, and whose files it uses. When it closes without an answer, another asks. */
const holding = new Map<string, () => void>();

function release(id: string) {
  holding.get(id)?.();
  holding.delete(id);
}

const hold = (id: string) =>
  new Promise<boolean>((resolve) => {
    void holdLock(lockOf(id), { ifAvailable: true }, (lock) => {
      resolve(!!lock);
      return lock && new Promise<void>((release) => holding.set(id, release));
    });
  });

/** In a browser, files are dropped on the app. Without this it would leave the page and open them. An installed app gets those of other apps too. */
export const sharedFiles: SharedFiles = {
  listen(shared) {
    const filesIn = (event: DragEvent) => (event.defaultPrevented ? [] : [...(event.dataTransfer?.files ?? [])]);
    addEventListener('dragover', (event) => event.dataTransfer?.types.includes('Files') && event.preventDefault());
    addEventListener('drop', (event) => {
      const files = filesIn(event);
      if (!files.length) return;
      event.preventDefault();
      const batchId = crypto.randomUUID();
      shared(files.map((file) => ({ batchId, file })));
    });

    if (!navigator.serviceWorker) return;
    const take = async () => {
      // Only the window that the user is looking at asks.
      if (document.hidden) return;
      for (const batchId of await sharedBatches()) {
        if (holding.has(batchId) || !(await hold(batchId))) continue;
        const files = await readShared(batchId);
        if (files) shared(files.length ? files.map((file) => ({ batchId, file })) : [{ batchId }]);
        // It is still being written; the worker tells when it is there.
        else release(batchId);
      }
    };
    let last = Promise.resolve();
    // One look after the other: files that come too late for one are found by the next.
    const look = () => {
      last = last.then(take).catch((error) => dprint('Shared files not read', error));
    };
    look();
    navigator.serviceWorker.addEventListener('message', ({ data }) => data === 'shared' && look());
    document.addEventListener('visibilitychange', look);
  },

  forget(batchId) {
    const tell = (error: unknown) => dprint('Shared files not removed', error);
    // They may be in a document now, so this window holds them on.
    if (batchId) return void (holding.has(batchId) && closeShared(batchId).catch(tell));
    void forgetShared()
      .catch(tell)
      .then(() => {
        for (const id of [...holding.keys()]) release(id);
      });
  },
};
