import { paperPrinters, printPage, printPdfFrame } from '../device/print.ts';
import { isRecorded } from '../device/recorder.ts';
import { currentUser } from '../session/session.ts';

/** Prints on the user's own A4 printer where the device can do that without asking. Elsewhere the system's dialog opens. */
export async function printPdf(file: File): Promise<void> {
  if (isRecorded({ way: 'print', file: file.name })) return;
  const printer = currentUser()?.mobileSettings?.a4PrinterURL?.trim();
  if (printer && paperPrinters.print) return paperPrinters.print(file, printer);
  if (navigator.pdfViewerEnabled) return printPdfFrame(file);
  // Browsers of phones print web pages only.
  const { pageImages } = await import('./viewer/pageImages.ts');
  const addresses = (await pageImages(file)).map((image) => URL.createObjectURL(image));
  const images = addresses.map((address) => `<img src="${address}">`).join('');
  await printPage(`<style>@page, body { margin: 0 } img { display: block; width: 100%; break-after: page }</style>${images}`);
  for (const address of addresses) URL.revokeObjectURL(address);
}
