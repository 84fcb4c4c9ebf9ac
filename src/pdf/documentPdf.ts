import type { A4Paper, PdfSettings } from './a4.ts';
import { pdfFile, writePdf } from './writing/writePdf.ts';

/** A document that was just concluded or fetched. */
interface OnPaper {
  acKey: string;
  /** Missing when the server didn't say what stands in the document. */
  paper?: (settings: PdfSettings) => Promise<A4Paper>;
  /** The file that was stored when the customer signed. */
  signedCopy?: ArrayLike<number> | null;
}

/** The document's PDF: the copy that the customer signed, if there is one. */
export async function documentPdf({ acKey, paper, signedCopy }: OnPaper, settings: PdfSettings): Promise<File> {
  if (signedCopy?.length) return pdfFile(signedCopy, acKey);
  if (!paper) throw new Error(`Nothing to print: ${acKey}`);
  return writePdf(await paper(settings), acKey);
}
