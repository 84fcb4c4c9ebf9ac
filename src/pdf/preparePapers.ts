import { kindOf } from '../documents/functionalities.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { prepareWriter } from './writing/writePdf.ts';

/** Loads all that makes papers, for users who have them signed or printed: the first one comes at once then, and without a connection too. */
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
