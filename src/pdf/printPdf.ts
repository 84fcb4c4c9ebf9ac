import { paperPrinters, printPage, printPdfFrame } from '../device/print.ts';
import { isRecorded } from '../device/recorder.ts';
import { currentUser } from '../session/session.ts';
import { withOverlay } from '../ui/overlay.ts';

/** Prints on the user's own A4 printer where the device can do that without asking. Elsewhere the system's dialog opens. */
export const printPdf = (file: File): Promise<void> =>
  withOverlay(async () => {
    if (isRecorded({ way: 'print', file: file.name })) return;
    const printer = currentUser()?.mobileSettings?.a4PrinterURL?.trim();
    if (printer && paperPrinters.print) return paperPrinters.print(file, printer);
    if (navigator.pdfViewerEnabled) return printPdfFrame(file);
    // Browsers of phones print web pages only.
    const { pageImages } = await import('./viewer/pageImages.ts');
    const addresses = (await pageImages(file)).map((image) => URL.createObjectURL(image));
    const images = addresses.map((address) => `<img src="${address}">`);
    await printPage(
      `<style>@page { margin: 0 } body { margin: 0 } img { display: block; width: 100%; break-after: page }</style>${images.join('')}`,
    );
    for (const address of addresses) URL.revokeObjectURL(address);
  });
