import { writePdf } from '../../pdf/writing/writePdf.ts';
import { askForPrintable, type PrintableMove } from '../../printing/papers/corrections.ts';
import type { Queries } from '../../storage/queries.ts';
import { readJson } from '../../text/json.ts';
import type { EInvoiceDispatchFragment } from '../einvoices.generated.ts';
import type { Ask } from './asking.ts';
import { contextOf } from './pdfContext.ts';
import { changeRow, type InvoiceId, invoiceRow } from './queue.ts';

interface Issued {
  db: Queries['db'];
  id: InvoiceId;
  dispatch: Pick<EInvoiceDispatchFragment, 'acKey'>;
  ask: Ask;
}

/**
 * Writes the invoice, with a signature or without, from what was stored of it: the same paper today and after a month, whatever has changed in
 * the company since.
 */
export async function invoiceWriter({ db, id, dispatch: { acKey }, ask }: Issued) {
  const row = await invoiceRow(db, id);
  const context = contextOf(row);
  if (!context || !acKey) throw new Error('EINVOICE_INTENT_MISSING');
  const saved: PrintableMove = readJson(row?.savedModelJson) ?? (await askForPrintable(acKey, ask));
  if (saved.singleTHeMove?.acKey !== acKey) throw new Error('EINVOICE_SAVED_MODEL_MISMATCH');
  if (!row?.savedModelJson) await changeRow(db, id, { savedModelJson: JSON.stringify(saved) });
  const { doc: type, user, maxPdfBytes = Number.POSITIVE_INFINITY } = context;
  const { movePaper } = await import('../../pdf/documents/movePaper.ts');
  const write = async (signature?: Uint8Array): Promise<File> => {
    const file = await writePdf(await movePaper(saved, { type, user, signature }), acKey);
    if (file.size > maxPdfBytes) throw new Error('EINVOICE_PDF_SIZE_INVALID');
    return file;
  };
  return { type, write };
}
