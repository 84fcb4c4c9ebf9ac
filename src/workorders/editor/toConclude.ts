import { writeDraft } from '../../documents/drafts/storedDraft.ts';
import { reportError } from '../../reports/reports.ts';
import { deleteForGood, putText } from '../../storage/drafts/keyValues.ts';
import { noteToConclude } from '../../storage/drafts/toConclude.ts';
import { localData } from '../../storage/localData.ts';
import { workOrderDraftForm } from '../workOrderDraft.ts';
import { leadingDraft } from './draft.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';

// Who wanted to start or end a work order while the server couldn't be reached is reminded of it. A started one has no draft: it gets one, which only
// leads to it, until it is opened again or has ended.

const placeOf = ({ place, now }: OpenWorkOrder) => ({ ...place, key: now().acKey ?? place.key });

export async function remindIfUnreached(workOrder: OpenWorkOrder): Promise<void> {
  const { isUnreached, loadedWorkOrder } = workOrder.now();
  if (!isUnreached) return;
  const place = placeOf(workOrder);
  if (loadedWorkOrder) {
    const draft = writeDraft(workOrderDraftForm, leadingDraft(workOrder.now(), workOrder.type));
    await putText(localData().db, place, draft).catch(reportError);
  }
  await noteToConclude(place);
}

export const forgetToConclude = (workOrder: OpenWorkOrder): Promise<void> =>
  deleteForGood(localData().db, placeOf(workOrder)).catch(reportError);
