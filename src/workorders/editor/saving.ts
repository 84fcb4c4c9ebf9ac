import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { updateInput, withAnswer } from '../header/header.ts';
import { UpdateWorkOrderMutation } from '../workOrder.generated.ts';
import { reload, sendChange } from './exchange.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';

/** Loads the work order before something is done with it. False: it can't be done any more, or can't be known, and the user has read why. */
export async function stillOpen(workOrder: OpenWorkOrder): Promise<boolean> {
  const header = await loaded(() => reload(workOrder));
  if (header?.adFieldDA) await showError(byKey('work_order_has_ended'));
  return !!header && !header.adFieldDA;
}

/** Saves what was entered into the header. Fields that the user left alone are sent with the server's present values, so that no colleague's change is undone. */
export async function saveHeader(workOrder: OpenWorkOrder): Promise<boolean> {
  if (!(await stillOpen(workOrder))) return false;
  const update = updateInput(workOrder.now(), workOrder.type);
  const changesWorkers = !!workOrder.now().edited.otherAcWorkers;
  const send = () => handledMutation(UpdateWorkOrderMutation, { update }, changeToldByCaller);
  const saved = (await sendChange(workOrder, send))?.updateWorkOrder;
  if (!saved) return false;
  workOrder.change(({ loadedWorkOrder }) => ({ edited: {}, loadedWorkOrder: loadedWorkOrder && withAnswer(loadedWorkOrder, saved) }));
  // Workers stand on the work order by their lines, and leave it with them.
  if (changesWorkers || update.otherAcWorkers?.length) await loaded(() => reload(workOrder));
  return true;
}
