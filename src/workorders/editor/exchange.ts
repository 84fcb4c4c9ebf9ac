import { FailedAnswer, failureText, NoAnswer } from '../../server/failure.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { unsavedEntries } from '../header/header.ts';
import { GetWorkOrderQuery } from '../workOrder.generated.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import type { WorkOrderHeader } from './workOrder.ts';

/** Starts or ends the work order: until that is decided, the user can't leave it. */
export async function settle<T>(workOrder: OpenWorkOrder, work: () => Promise<T>): Promise<T> {
  workOrder.change({ isSettling: true });
  try {
    return await withOverlay(work);
  } finally {
    workOrder.change({ isSettling: false });
  }
}

/** Loads the work order as it is by now. What was typed into its header and isn't saved stays. */
export async function reload(workOrder: OpenWorkOrder, { hideLoading = false } = {}): Promise<WorkOrderHeader> {
  const { acKey = '' } = workOrder.now();
  const { workOrder: loadedWorkOrder } = await handledQuery(GetWorkOrderQuery, { acKey }, { ...toldByCaller, hideLoading });
  const header = loadedWorkOrder?.workMove;
  if (!header) throw new FailedAnswer([{ message: byKey('work_order_not_found') }]);
  workOrder.change(({ edited, loadedWorkOrder: before }) => {
    // The start has settled the workers, and the server may have added the one who started it.
    const entered = before ? edited : { ...edited, otherAcWorkers: undefined };
    return { loadedWorkOrder, edited: unsavedEntries(entered, loadedWorkOrder) };
  });
  return header;
}

/**
 * Sends a change and answers what came of it; nothing when it failed, and the user knows why. Without an answer it may have been done all the
 * same: then the user sees the work order as it is by now.
 */
export async function sendChange<T>(workOrder: OpenWorkOrder, send: () => Promise<T>): Promise<T | undefined> {
  try {
    return await send();
  } catch (failure) {
    if (!(failure instanceof NoAnswer)) return void (await showError(failureText(failure)));
    await reload(workOrder).catch(() => undefined);
    await showError(byKey('may_be_done_already'));
  }
}
