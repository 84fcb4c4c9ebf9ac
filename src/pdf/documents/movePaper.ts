import { fieldsAt, fieldTexts } from '../../documents/arbitraryFields/fields.ts';
import { PeltoInvoiceAdditionalQueriesQuery } from '../../moves/printedMove.generated.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import type { A4Paper, PdfSettings } from '../a4.ts';
import { deliveryNotesQuery } from './deliveryNotesQuery.ts';
import { invoicePdf } from './invoice.ts';
import { peltoInvoicePdf } from './peltoInvoice.ts';
import { transferPdf } from './transfer.ts';

/** A saved goods move in the form that its type asks for, with what its layout needs besides. Whoever wants it shows the veil, and tells of failures. */
export async function movePaper(saved: THeMovePDFQuery, settings: PdfSettings): Promise<A4Paper> {
  const { type, user } = settings;
  const [field] = fieldsAt(type, 'PDF_AN_CLERK');
  const [clerk] = field ? await fieldTexts(field, [saved], user.companySettings) : [];
  if (type.printTicketNameOverride === 'pelto_invoice_pdf') {
    const linksQuery = deliveryNotesQuery(saved.singleTHeMove?.acKey ?? '');
    const { links } = await handledQuery(PeltoInvoiceAdditionalQueriesQuery, { linksQuery }, { ...unnoticed, fetchPolicy: 'network-only' });
    return peltoInvoicePdf(saved, { ...settings, clerk, deliveryNotes: links?.value });
  }
  return (type.functionality === 'TRANSFER' ? transferPdf : invoicePdf)(saved, { ...settings, clerk });
}
