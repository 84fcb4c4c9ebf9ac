import { byKey } from '../../text/texts.ts';
import { drawPage, readPdf } from './readPdf.ts';

/** As fine as offices archive their papers. */
const dotsPerPoint = 300 / 72;

/** A file may claim to have any number of pages, and each takes a phone about a second. */
const mostPages = 500;

/** Each page of a PDF as a PNG file. One with too many is refused. */
export async function pageImages(file: Blob): Promise<Blob[]> {
  const pdf = await readPdf(file);
  try {
    if (pdf.numPages > mostPages) throw new Error(byKey('pdf_has_too_many_pages', mostPages));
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
