import { lastKnownPosition } from '../../device/place/position.ts';
import type { A4Paper } from '../../pdf/a4.ts';
import { reportError } from '../../reports/reports.ts';
import { NoAnswer } from '../../server/failure.ts';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { inThisSession } from '../../server/transport.ts';
import { forgetSignature } from '../../storage/drafts/signatures.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError, showToast } from '../../ui/dialogs/messages.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { endInput, hasUnsavedHeader } from '../header/header.ts';
import { areSamePapers, earlierSignature, keepForNextTry, tellChangedPaper } from '../papers/earlierSignature.ts';
import { layOutWorkOrder, writeWorkOrder } from '../papers/writeWorkOrder.ts';
import { EndWorkOrderMutation } from '../workOrder.generated.ts';
import { loadChanged, settle, tellFailedChange } from './exchange.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import { checkStillOpen } from './rights.ts';
import { checkFields, saveHeader } from './saving.ts';
import { nowhere } from './starting.ts';
import { remindIfUnreached } from './toConclude.ts';
import { missingWork } from './workOrder.ts';

/** Ends the work: the customer sees what was done, signs it or doesn't, and the server gets the paper. */
export const endWorkOrder = (workOrder: OpenWorkOrder): Promise<void> => tryToEnd(workOrder).then(() => remindIfUnreached(workOrder));

async function tryToEnd(workOrder: OpenWorkOrder): Promise<void> {
  if (!checkFields(workOrder)) return;
  const isHere = stayingHere();
  if (hasUnsavedHeader(workOrder.now()) && !(await saveHeader(workOrder))) return;
  // A colleague may have entered lines, or ended it.
  if (!(await checkStillOpen(workOrder)) || !isHere()) return;
  const missing = missingWork(workOrder.now().loadedWorkOrder, workOrder.type);
  if (missing) return void showToast(byKey('add_x', oneOf(missing.map((key) => byKey(key).toLowerCase()))));
  const shown = layOutWorkOrder(workOrder)();
  const pdf = await letCustomerSign(workOrder, shown);
  if (!pdf) return;
  await settle(workOrder, async () => {
    // Colleagues go on working while the customer reads.
    if (!(await checkStillOpen(workOrder))) return;
    if (areSamePapers(layOutWorkOrder(workOrder)(), shown)) await sendEnd(workOrder, pdf);
    else await tellChangedPaper(workOrder.now().acKey ?? '');
  });
}

/** "usluge, materijal ili prijem" */
const oneOf = (words: readonly string[]) => {
  const [last = '', ...others] = [...words].reverse();
  return others.length ? byKey('x_or_y', others.reverse().join(', '), last) : last;
};

/** The signed paper; nothing when the user doesn't want to end the work order yet. */
async function letCustomerSign(workOrder: OpenWorkOrder, unsigned: A4Paper): Promise<File | undefined> {
  const { acKey = '' } = workOrder.now();
  const existingSignature = await earlierSignature(acKey, unsigned);
  const paper = writeWorkOrder(workOrder, existingSignature);
  if (!(await confirm(byKey('confirm_conclude_work_order')))) return;
  const signed = await paper.show({ allowSign: true, allowBack: true, canStayUnsigned: true });
  const signature = signed?.signature;
  if (signature && signature !== existingSignature) await keepForNextTry(acKey, signature, unsigned);
  return signed?.pdf;
}

async function sendEnd(workOrder: OpenWorkOrder, pdf: File): Promise<void> {
  const location = (await inThisSession(lastKnownPosition({ mayAsk: true }))) ?? nowhere;
  const data = endInput(workOrder.now(), location, new Uint8Array(await inThisSession(pdf.arrayBuffer())));
  let silence: unknown;
  try {
    await handledMutation(EndWorkOrderMutation, { data }, changeToldByCaller);
  } catch (failure) {
    if (!(failure instanceof NoAnswer)) return tellFailure(failure);
    silence = failure;
  }
  // Without an answer it may have ended all the same.
  const header = await loadChanged(workOrder);
  if (header?.adFieldDA) await forgetSignature(localData().db, data.acKey ?? '').catch(reportError);
  else if (header) await (silence ? tellFailedChange(silence) : showError(byKey('not_done')));
}
