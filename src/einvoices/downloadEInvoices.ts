import { dprint } from '../reports/log.ts';
import { handledMutation } from '../server/handled.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { open, stayingHere } from '../ui/navigation.tsx';
import { StartEInvoiceDownloadPAMutation } from './einvoices.generated.ts';

/** Has the server fetch the invoices that suppliers have sent, and shows the report about them. `refresh` brings the list behind it up to date. */
export async function downloadEInvoices(refresh: () => void) {
  dprint('Pulling DMS e-invoices');
  const isHere = stayingHere();
  try {
    const { startMerDownload } = await handledMutation(StartEInvoiceDownloadPAMutation);
    showToast(byKey(startMerDownload ? 'dms_einvoices_pulled' : 'no_new_dms_einvoices'));
    if (!startMerDownload) return;
  } finally {
    // The server may have fetched them although its answer got lost.
    refresh();
  }
  if (isHere()) await open('eInvoiceReport');
}
