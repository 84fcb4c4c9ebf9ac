import type { PdfPageProps } from '../../pdf/viewer/PdfPage.tsx';
import { writePdf } from '../../pdf/writing/writePdf.ts';
import { currentUser } from '../../session/session.ts';
import { open } from '../../ui/navigation.tsx';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { printableCopy } from '../editor/printableCopy.ts';
import { workOrderPaper } from './workOrderPaper.ts';

type Look = Pick<PdfPageProps, 'allowSign' | 'allowBack' | 'canStayUnsigned' | 'isTemporarySignature' | 'existingSignature'>;

/** Shows the work order on paper as it is by now, and may have it signed. Answers nothing when the user has gone back. */
export function showWorkOrder({ type, state }: OpenWorkOrder, look: Look) {
  const user = currentUser();
  if (!user) throw new Error('Only a signed-in user prints');
  const printed = printableCopy(state);
  const name = state.acKey ?? '';
  return open('pdf', {
    ...look,
    name,
    saveUnsignedAsSignedPdf: !!type.saveUnsignedAsSignedPDF,
    createPDFUsing: (signature) => writePdf(workOrderPaper(printed, { type, user, signature }), name),
  });
}
