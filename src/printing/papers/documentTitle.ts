import { isCreditNote, isDeliveryNote } from '../../documents/documentTypes.ts';
import type { DocumentType } from '../../session/user.ts';
import { onPaper } from './onPaper.ts';

/** The name of a document on paper. */
export const documentTitle = (type: DocumentType): string => type.printDocumentTitleOverride?.trim() || kindTitle(type);

/** What all documents of its kind are called. */
export function kindTitle(type: DocumentType): string {
  if (type.functionality === 'INVOICE_DELIVERY_NOTES') return onPaper('invoiceDeliveryNote');
  if (isCreditNote(type)) return onPaper('invoice_type_credit_note');
  return onPaper(isDeliveryNote(type) ? 'deliveryNote' : 'invoice');
}
