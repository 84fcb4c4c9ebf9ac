import { safeFileName } from '../../device/fileNames.ts';
import { isPartMissing, partMissing } from '../../server/partMissing.ts';
import { byKey } from '../../text/texts.ts';
import type { A4Paper } from '../a4.ts';

interface Answer {
  id: number;
  file?: Uint8Array;
  error?: unknown;
}

interface Waiting {
  order: WriterTask;
  resolve: (file: Uint8Array) => void;
  reject: (error: unknown) => void;
}

let worker: Worker | undefined;
const waiting = new Map<number, Waiting>();
let last = 0;

export const pdfFile = (content: ArrayLike<number>, name: string) =>
  new File([Uint8Array.from(content)], safeFileName(name, 'pdf'), { type: 'application/pdf' });

/** The paper as a PDF file. What strangers wrote may have been made to keep the writer busy, so it gets a `signal` to stop. */
export const writePdf = async (paper: A4Paper, name: string, signal?: AbortSignal) => pdfFile(await ask({ paper }, signal), name);

/** Several PDFs as one, so that they print as one job. */
export const mergePdfs = async (files: readonly File[], name: string) => pdfFile(await ask({ files }), name);

/** Loads the writer and its letters, so that the first PDF needn't wait for them. */
export const prepareWriter = () => ask({});

/** A task for the worker: to write a paper or to join files. An empty one only makes it ready. */
export interface WriterTask {
  paper?: A4Paper;
  files?: readonly File[];
}

/** The user reads that there is no PDF. The library's own words, in `cause`, are for the error report. */
const notMade = (cause: unknown) => new Error(byKey('pdf_not_made'), { cause });

function ask(order: WriterTask, signal?: AbortSignal): Promise<Uint8Array> {
  const id = ++last;
  return new Promise((resolve, reject) => {
    waiting.set(id, { order, resolve, reject });
    handOver(id, order);
    signal?.addEventListener('abort', () => stop(id, signal.reason));
  });
}

function handOver(id: number, order: WriterTask) {
  worker ??= startWorker();
  worker.postMessage({ id, order });
}

/** Only ending the worker stops it; a new one goes on with the other papers. */
function stop(id: number, reason: unknown) {
  const stopped = waiting.get(id);
  if (!stopped) return;
  waiting.delete(id);
  stopped.reject(reason);
  worker?.terminate();
  worker = undefined;
  for (const [id, { order }] of waiting) handOver(id, order);
}

function startWorker() {
  const started = new Worker(new URL('./pdfWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<Answer>) => {
    const { resolve, reject } = waiting.get(data.id) ?? {};
    waiting.delete(data.id);
    if (data.error) reject?.(isPartMissing(data.error) ? data.error : notMade(data.error));
    else resolve?.(data.file ?? new Uint8Array());
  };
  // It could not be loaded, or has no memory left: the next paper gets a new one.
  started.onerror = (event) => {
    event.preventDefault();
    worker = undefined;
    for (const { reject } of waiting.values()) reject(event.message ? notMade(event) : partMissing());
    waiting.clear();
    started.terminate();
  };
  return started;
}
