import { safeFileName } from '../../device/files.ts';
import type { A4Paper } from '../a4.ts';

interface Answer {
  id: number;
  file?: Uint8Array<ArrayBuffer>;
  error?: unknown;
}

let worker: Worker | undefined;
const waiting = new Map<number, { resolve: (answer: Answer) => void; reject: (error: unknown) => void }>();
let last = 0;

/** The paper as a PDF file. */
export async function writePdf(paper: A4Paper, name: string): Promise<File> {
  const { file } = await ask(paper);
  return new File(file ? [file] : [], safeFileName(name, 'pdf'), { type: 'application/pdf' });
}

/** So that the first PDF needn't wait for the writer and its letters. */
export const prepareWriter = () => ask(undefined);

function ask(paper: A4Paper | undefined): Promise<Answer> {
  worker ??= startWorker();
  const id = ++last;
  return new Promise<Answer>((resolve, reject) => {
    waiting.set(id, { resolve, reject });
    worker?.postMessage({ id, paper });
  });
}

function startWorker() {
  const started = new Worker(new URL('./pdfWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<Answer>) => {
    const { resolve, reject } = waiting.get(data.id) ?? {};
    waiting.delete(data.id);
    if (data.error) reject?.(data.error);
    else resolve?.(data);
  };
  // It could not be loaded, or has no memory left: the next paper gets a new one.
  started.onerror = (event) => {
    event.preventDefault();
    worker = undefined;
    for (const { reject } of waiting.values()) reject(new Error(event.message || 'The PDF writer did not start'));
    waiting.clear();
    started.terminate();
  };
  return started;
}
