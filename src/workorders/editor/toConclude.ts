import { customerWithCode } from '../../documents/copying/conversion.ts';
import { writeDraft } from '../../documents/drafts/storedDraft.ts';
import { reportError } from '../../reports/reports.ts';
import { deleteForGood, putText } from '../../storage/drafts/keyValues.ts';
import { noteToConclude } from '../../storage/drafts/toConclude.ts';
import { localData } from '../../storage/localData.ts';
import { workOrderDraftForm } from '../workOrderDraft.ts';
import { draftOf } from './draft.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import type { WorkOrderHeader } from './workOrder.ts';

// Who wanted to start or end a work order while the server couldn't be reached is reminded of it. A started one has no draft: it gets one, which only
// leads to it, until it is opened again or has ended.

const placeOf = ({ place, now }: OpenWorkOrder) => ({ ...place, key: now().acKey ?? place.key });

export async function remindIfUnreached(workOrder: OpenWorkOrder): Promise<void> {
  const { isUnreached, loadedWorkOrder } = workOrder.now();
  if (!isUnreached) return;
  const header = loadedWorkOrder?.workMove;
  const place = placeOf(workOrder);
  if (header) await putText(localData().db, place, leadingTo(header, workOrder)).catch(reportError);
  await noteToConclude(place);
}

function leadingTo({ acKey, acFieldSA, acPrsn3, receiverName }: WorkOrderHeader, { type }: OpenWorkOrder): string {
  const state = {
    acKey: acKey ?? undefined,
    selectedBearer: { acCostDrv: acFieldSA, acName: null, acConsignee: null, acStatus: null },
    selectedCustomer: { ...customerWithCode(acPrsn3 ?? ''), acName2: receiverName },
    customerRequired: false,
    edited: {},
  };
  return writeDraft(workOrderDraftForm, draftOf(state, type));
}

export const forgetToConclude = (workOrder: OpenWorkOrder): Promise<void> =>
  deleteForGood(localData().db, placeOf(workOrder)).catch(reportError);
