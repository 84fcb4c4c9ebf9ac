import { turns } from '../../server/turns.ts';

/**
 * The device's own print service, where it does more than open its dialog. The shell puts it here; a browser has none. A printer is described as
 * the user's settings keep it.
 */
export const paperPrinters: {
  /** Prints without asking anything. */
  print?: (file: File, printer: string) => Promise<void>;
  /** Answers the printer that the user chose, if any. */
  pick?: () => Promise<string | undefined>;
} = {};

/** Prints a page with the system's own dialog, where the user chooses the printer. No script in it runs. */
export async function printPage(html: string): Promise<void> {
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-same-origin allow-modals');
  frame.srcdoc = html;
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  place(frame);
  await loaded;
  const page = frame.contentWindow as Window;
  page.addEventListener('afterprint', () => frame.remove());
  page.print();
}

/** Browsers print nothing of what isn't displayed. */
function place(element: HTMLElement) {
  Object.assign(element.style, { position: 'fixed', width: '0', height: '0', border: '0' });
  document.body.append(element);
}

/** Chromium's own PDF viewer, which can be spoken to. */
interface PdfViewer extends HTMLEmbedElement {
  postMessage?: (message: { type: 'initialize' | 'print' }, origin: string) => void;
}

let viewer: PdfViewer | undefined;
const inTurn = turns();

/** Prints a PDF with the system's own dialog, one after the other. False when the browser can't do that: those of phones print pages only. */
export const printPdfFile = (file: File): Promise<boolean> => inTurn(() => printNow(file));

async function printNow(file: File): Promise<boolean> {
  const opened: PdfViewer = document.createElement('embed');
  opened.type = 'application/pdf';
  opened.src = URL.createObjectURL(file);
  place(opened);
  const isReady = !!opened.postMessage && (await hasRead(opened));
  URL.revokeObjectURL(opened.src);
  // Nothing tells when a PDF has gone to the printer, so its viewer stays until the next one has been read.
  viewer?.remove();
  viewer = opened;
  if (isReady) opened.postMessage?.({ type: 'print' }, '*');
  return isReady;
}

/** Before it has read the file, the viewer ignores that it shall print. It tells a page that has spoken to it when it has. */
async function hasRead(viewer: PdfViewer): Promise<boolean> {
  let isRead = false;
  const hear = ({ data }: MessageEvent) => {
    isRead ||= data?.type === 'documentLoaded';
  };
  addEventListener('message', hear);
  for (let wait = 0; wait < 200 && !isRead; wait++) {
    viewer.postMessage?.({ type: 'initialize' }, '*');
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  removeEventListener('message', hear);
  return isRead;
}
