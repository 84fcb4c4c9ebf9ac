import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { updateInput, withAnswer } from '../header/header.ts';
import { UpdateWorkOrderMutation } from '../workOrder.generated.ts';
import { reload, sendChange } from './exchange.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import { checkStillOpen } from './rights.ts';

/**
 * Saves what was entered into the header. Fields that the user left alone are sent with the server's present values, so that no colleague's
 * change is undone.
 */
export async function saveHeader(workOrder: OpenWorkOrder): Promise<boolean> {
  if (!(await checkStillOpen(workOrder))) return false;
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
