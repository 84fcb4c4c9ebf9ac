import { fieldsAt, fieldTexts } from '../../documents/arbitraryFields/fields.ts';
import { isSilence } from '../../server/failure.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import type { A4Paper, PdfSettings } from '../a4.ts';
import { PeltoInvoiceAdditionalQueriesQuery } from './deliveryNotes.generated.ts';
import { deliveryNotesQuery } from './deliveryNotesQuery.ts';
import { invoicePdf } from './invoice.ts';
import { peltoInvoicePdf } from './peltoInvoice.ts';
import { transferPdf } from './transfer.ts';

/**
 * A saved goods move in the form that its type asks for, with what its layout needs besides: the server is asked for the delivery notes behind
 * an invoice, unless they are known. The caller shows the veil, and tells of failures.
 */
export async function movePaper(saved: THeMovePDFQuery, settings: PdfSettings, deliveryNotes?: string): Promise<A4Paper> {
  const { type, user } = settings;
  const [field] = fieldsAt(type, 'PDF_AN_CLERK');
  const [clerk] = field ? await fieldTexts(field, [saved], user.companySettings) : [];
  if (type.printTicketNameOverride === 'pelto_invoice_pdf')
    return peltoInvoicePdf(saved, { ...settings, clerk, deliveryNotes: deliveryNotes ?? (await deliveryNotesBehind(saved)) });
  return (type.functionality === 'TRANSFER' ? transferPdf : invoicePdf)(saved, { ...settings, clerk });
}

async function deliveryNotesBehind({ singleTHeMove: move }: THeMovePDFQuery) {
  const linksQuery = deliveryNotesQuery(move?.acKey ?? '');
  try {
    const { links } = await handledQuery(PeltoInvoiceAdditionalQueriesQuery, { linksQuery }, unnoticed);
    return links?.value;
  } catch (failure) {
    // The query reads the ERP's own tables. Where it is refused, or they have other names, the invoice comes without the delivery notes.
    if (isSilence(failure)) throw failure;
  }
}
