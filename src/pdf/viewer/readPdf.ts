import './olderWebViews.ts';
import { GlobalWorkerOptions, getDocument, type PDFDocumentProxy, type PDFPageProxy, PDFWorker } from 'pdfjs-dist/legacy/build/pdf.mjs';
import jbig2 from 'pdfjs-dist/wasm/jbig2.wasm?url';
import openjpeg from 'pdfjs-dist/wasm/openjpeg.wasm?url';
import colors from 'pdfjs-dist/wasm/qcms_bg.wasm?url';
import drawing from './drawing.ts?worker&url';
import parsing from './parsing.ts?worker&url';

export type Pdf = PDFDocumentProxy;
export type PdfPage = PDFPageProxy;

GlobalWorkerOptions.workerSrc = parsing;
GlobalWorkerOptions.rendererSrc = drawing;
// Workers that stay: nobody waits for them to start again, and they are there without a connection too.
const parser = new PDFWorker();
GlobalWorkerOptions.rendererPorts = [new Worker(drawing, { type: 'module' })];

/** Papers that an office has scanned need them. */
const decoders: Record<string, string> = { 'jbig2.wasm': jbig2, 'openjpeg.wasm': openjpeg, 'qcms_bg.wasm': colors };

class Decoders {
  async fetch({ filename }: { filename: string }) {
    const answer = await fetch(decoders[filename] ?? filename);
    if (!answer.ok) throw new Error(`${filename}: ${answer.status}`);
    return new Uint8Array(await answer.arrayBuffer());
  }
}

/** `loadingTask.destroy()` frees its memory. */
export async function readPdf(file: Blob): Promise<Pdf> {
  return getDocument({ data: await file.arrayBuffer(), worker: parser, BinaryDataFactory: Decoders, useWorkerFetch: false, verbosity: 0 })
    .promise;
}

/** Enlarged by `scale`, 1 being 72 dots to the inch. What is meant for paper is also drawn while nobody looks at the app. */
export async function drawPage(
  page: PdfPage,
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
