import { partMissing } from '../server/partMissing.ts';
import type { Language } from '../text/languages.ts';
import type { Answer } from './officeWorker.ts';
import type { OfficeModel } from './readOffice.ts';

interface Reading {
  /** Gets the beginning of a long file while the rest is still being read. */
  onBeginning: (model: OfficeModel) => void;
  signal: AbortSignal;
}

/** Each file has a worker of its own: nobody waits for a file that they have left, and a program that could not be loaded is loaded again. */
export function readInWorker(file: Blob, language: Language, { onBeginning, signal }: Reading): Promise<OfficeModel> {
  const worker = new Worker(new URL('./officeWorker.ts', import.meta.url), { type: 'module' });
  signal.addEventListener('abort', () => worker.terminate());
  return new Promise<OfficeModel>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      if ('beginning' in data) onBeginning(data.beginning);
      else if ('model' in data) resolve(data.model);
      else reject(new Error(data.error));
    };
    // An error in the file comes as an answer. This one is the worker's own; without a message its program didn't come.
    worker.onerror = (event) => {
      event.preventDefault();
      reject(event.message ? new Error(event.message) : partMissing());
    };
    worker.postMessage({ file, language });
  }).finally(() => worker.terminate());
}
