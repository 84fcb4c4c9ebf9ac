import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { updateInput } from '../header/header.ts';
import { UpdateWorkOrderMutation } from '../workOrder.generated.ts';
import { reload, sendChange } from './exchange.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import type { WorkOrder, WorkOrderHeader } from './workOrder.ts';

/** Loads the work order before something is done with it. False: it can't be done any more, or can't be known, and the user has read why. */
export async function stillOpen(workOrder: OpenWorkOrder): Promise<boolean> {
  const header = await loaded(() => reload(workOrder));
  if (header?.adFieldDA) await showError(byKey('work_order_has_ended'));
  return !!header && !header.adFieldDA;
}

/** What the answer to a saved header tells anew. */
const answered = [
  'acContactPrsn',
  'acContactPrsn3',
  'acContactPrsnEmail',
  'acContactPrsn3Email',
  'acNote',
  'acDoc1',
  'acDoc2',
  'acFieldSF',
  'anFieldNA',
  'anFieldNB',
  'adDateDoc1',
  'adDateDoc2',
  'workOrderTotal',
] as const;

/** Saves what was entered into the header. What the user didn't touch goes out as a colleague may have changed it meanwhile. */
export async function saveHeader(workOrder: OpenWorkOrder): Promise<boolean> {
  if (!(await stillOpen(workOrder))) return false;
  const update = updateInput(workOrder.state, workOrder.type);
  const changesWorkers = !!workOrder.state.edited.otherAcWorkers;
  const send = () => handledMutation(UpdateWorkOrderMutation, { update }, changeToldByCaller);
  const saved = (await sendChange(workOrder, send))?.updateWorkOrder;
  if (!saved) return false;
  const news = Object.fromEntries(answered.map((name) => [name, saved[name]]));
  workOrder.change(({ loadedWorkOrder }) => ({ edited: {}, loadedWorkOrder: loadedWorkOrder && withHeader(loadedWorkOrder, news) }));
  // Workers stand on the work order by their lines, and leave it with them.
  if (changesWorkers || update.otherAcWorkers?.length) await loaded(() => reload(workOrder));
  return true;
}

const withHeader = (workOrder: WorkOrder, news: Partial<WorkOrderHeader>): WorkOrder => ({
  ...workOrder,
  workMove: workOrder.workMove && { ...workOrder.workMove, ...news },
});
