import { safeFileName } from '../device/files.ts';
import type { A4Paper, PdfSettings } from './a4.ts';
import { writePdf } from './writing/writePdf.ts';

/** A document that was just concluded or fetched. */
interface OnPaper {
  acKey: string;
  paper: (settings: PdfSettings) => Promise<A4Paper>;
  /** The file that was stored when the customer signed. */
  signedCopy?: ArrayLike<number> | null;
}

/** The document's PDF: what the customer signed, if he did. */
export async function documentPdf({ acKey, paper, signedCopy }: OnPaper, settings: PdfSettings): Promise<File> {
  if (!signedCopy?.length) return writePdf(await paper(settings), acKey);
  return new File([Uint8Array.from(signedCopy)], safeFileName(acKey, 'pdf'), { type: 'application/pdf' });
}
