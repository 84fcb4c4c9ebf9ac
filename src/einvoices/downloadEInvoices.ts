import { dprint } from '../reports/log.ts';
import { handledMutation } from '../server/handled.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { open } from '../ui/navigation.tsx';
import { StartEInvoiceDownloadPAMutation } from './einvoices.generated.ts';

/** Has the server fetch what suppliers have sent, and shows what came; the list behind it then asks again. */
export async function downloadEInvoices(refresh?: () => unknown) {
  dprint('Pulling DMS e-invoices');
  const { startMerDownload } = await handledMutation(StartEInvoiceDownloadPAMutation, {}, { showUserHandlableErrors: true });
  if (!startMerDownload) return showToast(byKey('no_new_dms_einvoices'));
  showToast(byKey('dms_einvoices_pulled'));
  void refresh?.();
  return open('eInvoiceReport');
}
