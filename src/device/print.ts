/**
 * What the device's own print service can do besides opening its dialog. The shell puts it here; a browser can't. A printer is described as the
 * user's settings keep it.
 */
export const paperPrinters: {
  /** Prints without asking anything. */
  print?: (file: File, printer: string) => Promise<void>;
  /** Answers the printer that the user chose, if any. */
  pick?: () => Promise<string | undefined>;
} = {};

/** Prints a page with the system's own dialog, where the user chooses the printer. No script in it runs. */
export const printPage = (html: string) =>
  printFrame((frame) => {
    frame.setAttribute('sandbox', 'allow-same-origin allow-modals');
    frame.srcdoc = html;
  });

/** The same for a PDF, where the browser can show one by itself (`navigator.pdfViewerEnabled`). */
export async function printPdfFrame(file: File): Promise<void> {
  const address = URL.createObjectURL(file);
  await printFrame((frame) => {
    frame.src = address;
  });
}

let printed: HTMLIFrameElement | undefined;

async function printFrame(fill: (frame: HTMLIFrameElement) => void) {
  // Nothing tells when a PDF has gone to the printer, so its frame stays until the next one comes.
  printed?.remove();
  const frame = document.createElement('iframe');
  printed = frame;
  // Browsers print nothing of a frame that isn't displayed.
  Object.assign(frame.style, { position: 'fixed', width: '0', height: '0', border: '0' });
  fill(frame);
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  document.body.append(frame);
  await loaded;
  frame.contentWindow?.print();
}
