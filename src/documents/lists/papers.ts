import { newestCopy } from '../../offline/signedDocuments.ts';
import { documentPdf } from '../../pdf/documentPdf.ts';
import { printPdf } from '../../pdf/printPdf.ts';
import { pdfFile } from '../../pdf/writing/writePdf.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import { loaded, loadedHere } from '../../server/loaded.ts';
import type { User } from '../../session/user.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import type { SavedDocument } from '../concluding/concludedKinds.ts';
import { printOut } from '../concluding/giveOut.ts';
import { haveSigned } from '../concluding/signing.ts';
import { GetSignedDocumentQuery } from '../signedDocuments.generated.ts';
import type { DocumentAction, ListedDocument } from './kind.ts';
import { type Listing, typeOf } from './listing.ts';

// The actions on the A4 paper of a listed document.

type Fetch = (acKey: string) => Promise<SavedDocument>;

/** All that the document's papers say, and by which settings. */
async function load({ acKey }: ListedDocument, list: Listing, fetch: Fetch) {
  const saved = await fetch(acKey ?? '');
  const signedCopy = await newestCopy(saved.acKey, saved.signedCopy);
  return { saved: { ...saved, signedCopy }, settings: { type: typeOf({ acDocType: saved.docType }, list), user: list.user as User } };
}

/** A document's PDF: what the customer signed, or a paper written anew. */
export async function pdfOf(document: ListedDocument, list: Listing, fetch: Fetch): Promise<File> {
  const { saved, settings } = await load(document, list, fetch);
  return documentPdf(saved, settings);
}

export const openPdf = (document: ListedDocument, list: Listing, fetch: Fetch): DocumentAction => ({
  id: 'open_pdf',
  run: async () => {
    const file = await withOverlay(() => loadedHere(() => pdfOf(document, list, fetch)));
    if (file) await open('pdf', { name: document.acKey ?? '', file });
  },
});

export const hasA4Printer = ({ user }: Listing) => truthy(user?.mobileSettings?.a4PrinterURL);

export const printA4 = (document: ListedDocument, list: Listing, fetch: Fetch): DocumentAction => ({
  id: 'print_a4',
  when: hasA4Printer(list),
  run: () => withOverlay(() => loaded(async () => printPdf(await pdfOf(document, list, fetch)))),
});

/** Documents that can only be looked at have their signed paper, and no other. */
export const openSignedPdf = ({ acKey }: ListedDocument): DocumentAction => ({
  id: 'open_pdf',
  run: async () => {
    const answer = await loadedHere(() => handledQuery(GetSignedDocumentQuery, { ackey: acKey ?? '' }, toldByCaller));
    if (!answer) return;
    const { signedDocument } = answer;
    if (!signedDocument?.length) return showInfo(`${byKey('no_data')}: ${byKey('document_has_no_signed_copy')}`);
    await open('pdf', { name: acKey ?? '', file: pdfFile(signedDocument, acKey ?? ''), allowDocumentActions: false });
  },
});

/**
 * Has a document signed that was saved without a signature, or changed after it was signed, and then gives it out as if it were new. An e-invoice
 * stays as the customer has got it.
 */
export const sign = (document: ListedDocument & { eInvoiceStatus?: object | null }, list: Listing, fetch: Fetch): DocumentAction => ({
  id: 'infinitive_sign_document',
  when: !!list.settings.allowSigningAfterDocumentIsSaved,
  run: async () => {
    const found = await withOverlay(() => loadedHere(() => load(document, list, fetch)));
    if (!found) return;
    const { saved, settings } = found;
    const isSigned = !!saved.signedCopy?.length;
    if (isSigned && document.eInvoiceStatus) return showInfo(byKey('document-already-signed'));
    if (settings.type.hideAcceptedByFieldOnPrint) return showError(byKey('signature_hidden_by_field'));
    if (settings.type.isRetail) return showError(byKey('signature_hidden_by_retail'));
    if (isSigned && !(await confirm(byKey('sign_document_again')))) return;
    // An unsigned paper never takes the place of a signed one.
    const saveUnsignedAsSignedPDF = settings.type.saveUnsignedAsSignedPDF && !isSigned;
    const signed = await haveSigned(saved, { ...settings, type: { ...settings.type, saveUnsignedAsSignedPDF } });
    if (signed) await printOut({ ...saved, ...signed }, { ...settings, signature: signed.signature });
  },
});
