import { byKey } from '../../text/texts.ts';
import { drawPage, readPdf } from './readPdf.ts';

/** As fine as offices archive their papers. */
const dotsPerPoint = 300 / 72;

/** Each page of a PDF as a PNG file. */
export async function pageImages(file: Blob): Promise<Blob[]> {
  const pdf = await readPdf(file);
  try {
    const images: Blob[] = [];
    for (let number = 1; number <= pdf.numPages; number++) {
      const canvas = await drawPage(await pdf.getPage(number), dotsPerPoint, { onPaper: true });
      images.push(
        await new Promise<Blob>((done, fail) => canvas.toBlob((image) => (image ? done(image) : fail(new Error(byKey('pdf_not_shown')))))),
      );
    }
    return images;
  } finally {
    await pdf.loadingTask.destroy();
  }
}
