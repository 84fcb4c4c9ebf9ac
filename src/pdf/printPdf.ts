import { paperPrinters, printPage, printPdfFile } from '../device/printers/print.ts';
import { recordRequest } from '../device/recorder.ts';
import { currentUser } from '../session/session.ts';
import { readJson } from '../text/json.ts';

/** The name of the user's A4 printer. The setting holds the printer as the device's print service describes it. */
export const a4PrinterModel = (description: string | null | undefined): string | undefined => readJson(description)?.model;

/** Prints on the user's own A4 printer where the device can do that without asking. Elsewhere the system's dialog opens. */
export async function printPdf(file: File): Promise<void> {
  if (recordRequest({ way: 'print', file: file.name })) return;
  const printer = currentUser()?.mobileSettings?.a4PrinterURL?.trim();
  if (printer && paperPrinters.print) return paperPrinters.print(file, printer);
  if (await printPdfFile(file)) return;
  const { pageImages } = await import('./viewer/pageImages.ts');
  const addresses = (await pageImages(file)).map((image) => URL.createObjectURL(image));
  await printPage(`<style>${onePageEach}</style>${addresses.map((address) => `<img src="${address}">`).join('')}`);
  for (const address of addresses) URL.revokeObjectURL(address);
}

/** With their full height, some browsers would add empty pages. */
const onePageEach = '@page, body { margin: 0 } img { display: block; width: 100%; height: 98vh; object-fit: contain; break-inside: avoid }';
