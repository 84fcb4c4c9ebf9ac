import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { prepareWriter } from './writing/writePdf.ts';

/** Whoever has his papers signed or printed doesn't wait for their first one, and can do it without a connection too. */
export async function preparePapers(): Promise<void> {
  if (!documentTypes(currentUser()).some(makesPapers)) return;
  await Promise.all([prepareViewer(), import('./documents/movePaper.ts')]);
}

/** Loads what writes a PDF and what shows it, for one that will be signed in a moment. */
export async function prepareViewer(): Promise<void> {
  await prepareWriter();
  const [{ startReader }] = await Promise.all([import('./viewer/readPdf.ts'), import('./viewer/PdfPage.tsx')]);
  await startReader();
}

const makesPapers = ({ requireASignature, documentOnCreateMakeA4Print, documentOnCreateMakePDF }: DocumentType) =>
  requireASignature || documentOnCreateMakeA4Print || documentOnCreateMakePDF;
