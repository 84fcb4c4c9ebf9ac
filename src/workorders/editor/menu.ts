import { keepSignature } from '../../documents/concluding/signing.ts';
import { pdfFile } from '../../pdf/writing/writePdf.ts';
import { reportError } from '../../reports/reports.ts';
import { changeToldByCaller, handledMutation, handledQuery } from '../../server/handled.ts';
import { loaded, loadedHere } from '../../server/loaded.ts';
import { currentUser } from '../../session/session.ts';
import { forgetSignature, storeSignature } from '../../storage/drafts/signatures.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import type { Action } from '../../ui/actions.tsx';
import { confirmForPop, showError } from '../../ui/dialogs/messages.tsx';
import { open, stayingHere } from '../../ui/navigation.tsx';
import { hasUnsavedHeader } from '../header/header.ts';
import { offerUnsavedEntries } from '../lines/unsavedEntries.tsx';
import { earlierSignature } from '../papers/earlierSignature.ts';
import { showReports } from '../papers/reports.ts';
import { layOutWorkOrder, writeWorkOrder } from '../papers/writeWorkOrder.ts';
import { GetWorkOrderPDFQuery, UnlockWorkOrderMutation } from '../workOrder.generated.ts';
import { loadChanged, loadToSee, reload, sendChange } from './exchange.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import { canUnlockWorkOrder } from './rights.ts';
import { copyOnce } from './starting.ts';
import { stageOf } from './workOrder.ts';

/** Everything that can be done with a work order besides filling it in. */
export function menuOf(workOrder: OpenWorkOrder, close: () => void): Action[] {
  const { type } = workOrder;
  const state = workOrder.now();
  const isEnded = stageOf(state) === 'ended';
  const unlocking = { unlockable: type.workOrderUnlockableStatus, status: state.loadedWorkOrder?.workMove?.acVerifyStatus, isEnded };
  const reports = currentUser()?.companySettings?.workOrderItemsAdditionalReportData;
  return [
    { id: 'open_pdf', run: () => (isEnded ? showServerPdf(workOrder) : showPresent(workOrder)) },
    { id: 'work_order_additional_report_print', when: !!reports?.jsonSchema, run: () => showReports(workOrder) },
    { id: 'refresh_work_order', run: () => loaded(() => loadToSee(workOrder)) },
    { id: 'duplicate', when: type.create, run: () => duplicate(workOrder, close) },
    { id: 'unlock', when: !type.isDisabled && canUnlockWorkOrder(unlocking), run: () => unlock(workOrder, close) },
    { id: 'temporary_signature', when: !isEnded, run: () => signInAdvance(workOrder) },
  ];
}

async function showServerPdf({ now }: OpenWorkOrder) {
  const { acKey = '' } = now();
  const isHere = stayingHere();
  const { workOrderPDF } = await handledQuery(GetWorkOrderPDFQuery, { acKey });
  if (!isHere()) return;
  if (!workOrderPDF?.data?.length) return showError(byKey('work_order_pdf_not_found'));
  await open('pdf', { name: acKey, file: pdfFile(workOrderPDF.data, acKey) });
}

/** Shows the work order as the server has it: lines that were entered here lack details that only the server knows. */
async function showPresent(workOrder: OpenWorkOrder) {
  if (await loadedHere(() => reload(workOrder))) await writeWorkOrder(workOrder).show({ allowBack: true });
}

/** Asks before what was typed into the header and isn't saved is lost. */
export async function mayDropHeader({ now, change }: OpenWorkOrder): Promise<boolean> {
  if (!hasUnsavedHeader(now())) return true;
  const question = byKey('unsaved_header_changes_confirm_exit');
  const isDropped = await confirmForPop(question, { destructive: true, mustBeYesToPop: true });
  if (isDropped) change({ edited: {} });
  return isDropped;
}

/** The copy takes the place of this one. */
async function duplicate(workOrder: OpenWorkOrder, close: () => void) {
  const { type } = workOrder;
  if (!(await mayDropHeader(workOrder))) return;
  const isHere = stayingHere();
  const acKey = await copyOnce(workOrder);
  if (!acKey || !isHere()) return;
  // This page closes after that of the copy, so that the list below, which is read again then, shows the copy as it was left.
  await open('workOrder', { type, acKey });
  close();
}

async function unlock(workOrder: OpenWorkOrder, close: () => void) {
  const variables = { acKey: workOrder.now().acKey ?? '', documentTypeId: workOrder.type.id };
  const send = () => handledMutation(UnlockWorkOrderMutation, variables, changeToldByCaller);
  if (!(await sendChange(workOrder, send))) return;
  // The customer has signed the work as it was, and will sign anew: no signature stays, also where the device hadn't heard of the end.
  await forgetSignature(localData().db, variables.acKey).catch(reportError);
  // What had come too late for it can be gone on with.
  if (await loadChanged(workOrder)) await offerUnsavedEntries(workOrder, close);
}

/** The customer signs before all is done; the signature goes onto the paper with which the work order ends. */
async function signInAdvance(workOrder: OpenWorkOrder) {
  if (!(await loadedHere(() => reload(workOrder)))) return;
  const { acKey = '' } = workOrder.now();
  const existingSignature = await earlierSignature(acKey, layOutWorkOrder(workOrder)());
  const signed = await writeWorkOrder(workOrder, existingSignature).show({ allowSign: true, isTemporarySignature: true });
  const signature = signed?.signature;
  if (signature && signature !== existingSignature) await keepSignature(() => storeSignature(localData().db, acKey, signature));
}
