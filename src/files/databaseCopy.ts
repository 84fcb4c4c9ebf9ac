import type { SavedFileDtoInput } from '../server/types.generated.ts';
import { localData } from '../storage/localData.ts';
import { memory } from '../storage/small/memory.ts';

/** A copy of what this device keeps of the signed-in user, as a file for the server. */
export async function databaseCopy(): Promise<SavedFileDtoInput & { data: number[] }> {
  const data = localData();
  const archive = await packed(await data.read());
  return {
    data: Array.from(archive),
    name: `user-database-${data.userId}-device-${memory.get('AppDetails')?.deviceIdentifier ?? ''}.zip`,
    contentType: 'application/zip',
    contentDisposition: 'attachment',
    maxDim: 0,
    publicImage: false,
  };
}

function packed(content: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const worker = new Worker(new URL('./zipWorker.ts', import.meta.url), { type: 'module' });
  return new Promise<Uint8Array>((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = ({ message }) => reject(new Error(message));
    worker.postMessage({ name: 'db.sqlite', content }, [content.buffer]);
  }).finally(() => worker.terminate());
}
