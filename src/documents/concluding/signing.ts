import { safeFileName } from '../../device/fileNames.ts';
import { keepSignedCopy } from '../../offline/signedDocuments.ts';
import type { PdfSettings } from '../../pdf/a4.ts';
import { writePdf } from '../../pdf/writing/writePdf.ts';
import { loaded } from '../../server/loaded.ts';
import type { CompanySettings, DocumentType } from '../../session/user.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { functionalityGroup, functionalityName } from '../functionalities.ts';
import type { SavedDocument } from './concludedKinds.ts';

/** The signature, which receipts show, and the signed PDF, which prints in place of the unsigned one. */
interface Signed {
  signature?: Uint8Array;
  signedCopy: Uint8Array;
}

/** Whether the customer signs on the screen. Bills of production are given out at once, and orders are only signed on paper. */
export const isSignedOnScreen = (type: DocumentType): boolean => {
  const group = functionalityGroup(type);
  return !!type.requireASignature && (group === 'Move' || (group === 'Woex' && !type.mustFiscalize));
};

/** Has a saved document signed, and keeps the signed copy until the server has it. Nothing when it stays without a signature. */
export async function haveSigned({ acKey, paper, unsent }: SavedDocument, settings: PdfSettings): Promise<Signed | undefined> {
  const { type, user } = settings;
  if (!paper) throw new Error(`Nothing to sign: ${acKey}`);
  const signed = await open('pdf', {
    name: acKey,
    allowSign: true,
    saveUnsignedAsSignedPdf: !!type.saveUnsignedAsSignedPDF,
    createPDFUsing: async (signature) => writePdf(await paper({ ...settings, signature }), acKey),
  });
  if (!signed) return;
  const signedCopy = new Uint8Array(await signed.pdf.arrayBuffer());
  const copy = { acKey, place: unsent?.place, fileContent: signedCopy, fileName: copyName(acKey, type, user.companySettings) };
  const isKept = await loaded(() => keepSignature(() => withOverlay(() => keepSignedCopy(copy, type))));
  return isKept ? { signature: signed.signature, signedCopy } : undefined;
}

/**
 * Keeps the signed copy. Nobody signs twice because the device is full: the user makes room and tries again, or knowingly goes on without the
 * signature (false).
 */
export async function keepSignature(keep: () => Promise<void>): Promise<boolean> {
  for (;;) {
    try {
      await keep();
      return true;
    } catch (error) {
      if (!(error instanceof LocalDataError) || error.trouble === 'closed') throw error;
      const triesAgain = await confirm(byKey('signature_not_kept_try_again', error.message), { noIsDestructive: true });
      if (triesAgain === false) return false;
    }
  }
}

/** The name of a signed copy's file, such as "Otpremnica_26-300-000007.pdf". */
function copyName(acKey: string, type: DocumentType, company: CompanySettings | null): string {
  const title = [type.printDocumentTitleOverride, type.acName, functionalityName(type.functionality)].find(truthy) ?? 'Dokument';
  return safeFileName(`${title.replaceAll(' ', '_')}_${asReadableKey(acKey, company)}`, 'pdf');
}
