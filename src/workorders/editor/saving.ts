import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { byKey } from '../../text/texts.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import {
  colleaguesEntries,
  enteredSince,
  readableEntries,
  updateInput,
  withAnswer,
  withColleagues,
  withKnownTexts,
} from '../header/header.ts';
import { UpdateWorkOrderMutation } from '../workOrder.generated.ts';
import { loadChanged, sendChange, settle } from './exchange.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import { checkStillOpen } from './rights.ts';

/** Whether all fields of the header are valid. If not, each says what is wrong, and the first of them gets the focus. */
export function checkFields({ fields: { current: form } }: OpenWorkOrder): boolean {
  if (!form || form.checkValidity()) return true;
  form.querySelector<HTMLElement>(':is(input, textarea):invalid')?.focus();
  return false;
}

/**
 * Saves what was entered into the header. Fields that the user left alone are sent with the server's present values, so that no colleague's
 * change is undone. False: it isn't saved, and the user knows why.
 */
export const saveHeader = async (workOrder: OpenWorkOrder): Promise<boolean> =>
  checkFields(workOrder) && settle(workOrder, () => sendHeader(workOrder));

async function sendHeader(workOrder: OpenWorkOrder): Promise<boolean> {
  if (!(await checkStillOpen(workOrder)) || !(await mayReplaceColleagues(workOrder))) return false;
  const { edited: sent } = workOrder.now();
  workOrder.change(({ known }) => ({ known: withKnownTexts(known, sent) }));
  const update = updateInput(workOrder.now(), workOrder.type);
  const send = () => handledMutation(UpdateWorkOrderMutation, { update }, changeToldByCaller);
  const saved = (await sendChange(workOrder, send))?.updateWorkOrder;
  if (!saved) return false;
  workOrder.change(({ edited, loadedWorkOrder }) => ({
    edited: enteredSince(sent, edited),
    loadedWorkOrder: loadedWorkOrder && withAnswer(loadedWorkOrder, saved),
  }));
  // Workers stand on the work order by their lines, and leave it with them.
  if (sent.otherAcWorkers || update.otherAcWorkers?.length) await loadChanged(workOrder);
  return true;
}

/** Before the user's entries take the place of what colleagues have written there since, the user reads that, and can go back to put both together. */
async function mayReplaceColleagues({ type, now, change }: OpenWorkOrder): Promise<boolean> {
  const theirs = colleaguesEntries(now());
  const texts = readableEntries(theirs, type).map(([label, text]) => `${label}: ${text}`);
  if (!texts.length) return true;
  const replaces = !!(await confirm(byKey('replace_colleagues_entries', texts.join('\n'))));
  change(({ known, edited }) => ({ known: withKnownTexts(known, theirs), edited: replaces ? edited : withColleagues(edited, theirs) }));
  return replaces;
}
