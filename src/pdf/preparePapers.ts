import { kindOf } from '../documents/functionalities.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { prepareWriter } from './writing/writePdf.ts';

/** Whoever has his papers signed or printed doesn't wait for their first one, and can do it without a connection too. */
export async function preparePapers(): Promise<void> {
  if (!documentTypes(currentUser()).some(makesPapers)) return;
  await prepareWriter();
  const [{ startReader }] = await Promise.all([
    import('./viewer/readPdf.ts'),
    import('./viewer/PdfPage.tsx'),
    import('./documents/movePaper.ts'),
  ]);
  await startReader();
}

/** Work orders always end with a paper to sign. */
const makesPapers = ({ functionality, requireASignature, documentOnCreateMakeA4Print, documentOnCreateMakePDF }: DocumentType) =>
  requireASignature || documentOnCreateMakeA4Print || documentOnCreateMakePDF || kindOf(functionality).drafts === 'work_orders';
