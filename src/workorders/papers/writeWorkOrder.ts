import type { A4Paper } from '../../pdf/a4.ts';
import type { PdfPageProps } from '../../pdf/viewer/PdfPage.tsx';
import { writePdf } from '../../pdf/writing/writePdf.ts';
import { currentUser } from '../../session/session.ts';
import { open } from '../../ui/navigation.tsx';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { printableCopy } from '../editor/printableCopy.ts';
import { printsSpecification } from '../editor/printedParts.ts';
import { workOrderPaper } from './workOrderPaper.ts';

type Look = Pick<PdfPageProps, 'allowSign' | 'allowBack' | 'canStayUnsigned' | 'isTemporarySignature'>;

/** Lays the work order out on paper as it is by now. Answers the paper with a signature, or without one. */
export function layOutWorkOrder({ type, now }: OpenWorkOrder): (signature?: Uint8Array) => A4Paper {
  const user = currentUser();
  if (!user) throw new Error('Only a signed-in user prints');
  const printed = printableCopy(now());
  const settings = { type: { ...type, workOrderPrintSpecificationDuration: printsSpecification(type) }, user };
  return (signature) => workOrderPaper(printed, { ...settings, signature });
}

/** Begins to write the work order on paper as it is by now: the user may have a question to answer before they see it. */
export function writeWorkOrder(workOrder: OpenWorkOrder, existingSignature?: Uint8Array) {
  const { type } = workOrder;
  const { acKey: name = '' } = workOrder.now();
  const paper = layOutWorkOrder(workOrder);
  const write = (signature?: Uint8Array) => writePdf(paper(signature), name);
  let first: Promise<File> | undefined = write(existingSignature);
  // A failure is told when the paper is shown.
  first.catch(() => {});
  return {
    /** It may be signed. Answers nothing when the user has gone back. */
    show: (look: Look) =>
      open('pdf', {
        ...look,
        name,
        existingSignature,
        saveUnsignedAsSignedPdf: !!type.saveUnsignedAsSignedPDF,
        createPDFUsing(signature) {
          const written = first ?? write(signature);
          first = undefined;
          return written;
        },
      }),
  };
}
