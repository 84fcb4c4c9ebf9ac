import type { DocumentType } from '../../session/user.ts';
import { onPaper } from './onPaper.ts';

/** The name of a document on paper. */
export function documentTitle({ printDocumentTitleOverride, functionality }: DocumentType): string {
  const ownTitle = printDocumentTitleOverride?.trim();
  if (ownTitle) return ownTitle;
  if (functionality === 'INVOICE_DELIVERY_NOTES') return onPaper('invoiceDeliveryNote');
  return onPaper(functionality === 'DELIVERY_NOTES' ? 'deliveryNote' : 'invoice');
}
