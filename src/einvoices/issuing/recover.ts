import { oneAtATime } from '../../offline/runs.ts';
import { dprint } from '../../reports/log.ts';
import { captureSession } from '../../session/captured.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { isStill } from './asking.ts';
import { isBusyWith, issue } from './issue.ts';
import { changeRow, dueInvoices, nextTry } from './queue.ts';

/** Goes on with the e-invoices that were interrupted, as far as that is possible without the user. Those being concluded right now are left alone. */
export const recoverInvoices = oneAtATime(
  'e-invoices',
  () => undefined,
  async ({ db }) => {
    const origin = captureSession()?.identity;
    if (!origin) return;
    for (const id of await dueInvoices(db, origin).execute()) {
      if (!isStill(origin)) return;
      if (isBusyWith(id)) continue;
      await changeRow(db, id, { nextAttemptAt: nextTry() });
      try {
        const { refusal } = await issue(id);
        // The user has gone on in the belief that it will be issued.
        if (refusal !== undefined) void showError(refusal);
      } catch (error) {
        dprint('E-invoice not finished:', id.documentUid, error);
        if (isStill(origin)) await changeRow(db, id, { reasonCode: 'EINVOICE_PDF_OR_STATUS_UNCONFIRMED' });
      }
    }
  },
);
