import './olderWebViews.ts';
import {
  GlobalWorkerOptions,
  getDocument,
  PasswordException,
  type PDFDocumentProxy,
  type PDFPageProxy,
  PDFWorker,
} from 'pdfjs-dist/legacy/build/pdf.mjs';
import jbig2 from 'pdfjs-dist/wasm/jbig2.wasm?url';
import openjpeg from 'pdfjs-dist/wasm/openjpeg.wasm?url';
import colors from 'pdfjs-dist/wasm/qcms_bg.wasm?url';
import { isPartMissing, partMissing } from '../../server/partMissing.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import drawing from './drawing.ts?worker&url';
import parsing from './parsing.ts?worker&url';

export type Pdf = PDFDocumentProxy;

GlobalWorkerOptions.rendererSrc = drawing;

let reader: Promise<PDFWorker> | undefined;

/**
 * Starts what reads PDFs. Its workers stay: nobody waits for them to start again, and they are there without a connection too. The library gets them
 * once they run, for it never tries again by itself.
 */
export function startReader(): Promise<PDFWorker> {
  reader ??= startWorkers();
  return reader;
}

async function startWorkers() {
  const parser = new Worker(parsing, { type: 'module' });
  const renderer = new Worker(drawing, { type: 'module' });
  const workers = [parser, renderer];
  for (const worker of workers) worker.addEventListener('error', forget);
  try {
    await Promise.all(workers.map(hasStarted));
  } catch (error) {
    for (const worker of workers) worker.terminate();
    throw partMissing(error);
  }
  GlobalWorkerOptions.rendererPorts = [renderer];
  return PDFWorker.create({ port: parser, verbosity: 0 });
}

/** The next PDF gets new ones. */
function forget(event: ErrorEvent) {
  event.preventDefault();
  reader = undefined;
}

/** Both say when they can begin. */
const hasStarted = (worker: Worker) =>
  new Promise((resolve, reject) => {
    worker.addEventListener('message', resolve, { once: true });
    worker.addEventListener('error', ({ message }) => reject(new Error(message)), { once: true });
  });

/** Papers that an office has scanned need them. */
const decoders: Record<string, string> = { 'jbig2.wasm': jbig2, 'openjpeg.wasm': openjpeg, 'qcms_bg.wasm': colors };

class Decoders {
  async fetch({ filename }: { filename: string }) {
    const answer = await fetch(decoders[filename] ?? filename);
    if (!answer.ok) throw new Error(`${filename}: ${answer.status}`);
    return new Uint8Array(await answer.arrayBuffer());
  }
}

/** Reads a PDF, to draw its pages. `loadingTask.destroy()` frees its memory. */
export async function readPdf(file: Blob): Promise<Pdf> {
  const worker = await startReader();
  // Safari's engine loses the pictures of a PDF that is drawn in a worker: what an office has scanned would be a blank page.
  const isOffscreenCanvasSupported = !navigator.vendor.startsWith('Apple');
  const reading = getDocument({
    data: await file.arrayBuffer(),
    worker,
    BinaryDataFactory: Decoders,
    useWorkerFetch: false,
    verbosity: 0,
    isOffscreenCanvasSupported,
  });
  return reading.promise.catch((error) => {
    throw new Error(byKey(whyNotShown(error)), { cause: error });
  });
}

export function whyNotShown(error: unknown): TextKey {
  if (isPartMissing(error)) return 'part_of_app_not_loaded';
  return error instanceof Error && (error.cause ?? error) instanceof PasswordException ? 'pdf_has_password' : 'pdf_not_shown';
}

/**
 * Draws a page of a PDF, enlarged by `scale`, 1 being 72 dots to the inch. What is meant for paper is also drawn while nobody looks at the
 * app.
 */
export async function drawPage(
  page: PDFPageProxy,
  scale: number,
  { onPaper = false, signal }: { onPaper?: boolean; signal?: AbortSignal } = {},
) {
  const viewport = page.getViewport({ scale });
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(viewport.width);
  canvas.height = Math.round(viewport.height);
  const drawing = page.render({ canvas, viewport, intent: onPaper ? 'print' : 'display' });
  signal?.addEventListener('abort', () => drawing.cancel());
  await drawing.promise;
  return canvas;
}
