import type { GetWorkOrderQuery_workOrder_workReceptions } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { sum } from '../../text/round.ts';
import type { WorkOrder } from '../editor/workOrder.ts';

export type Reception = GetWorkOrderQuery_workOrder_workReceptions;

/** The ERP keeps devices in a set of their own. */
export const isInDeviceSet = ({ acSetOfItem }: Pick<Reception, 'acSetOfItem'>) => acSetOfItem?.trim() === '200';

/** A customer reclaims devices, and nothing else that they have brought. */
const canBeReclaimed = isInDeviceSet;

/** The received devices of which not all pieces are reclaimed yet. Reclamations name the article alone, so equal devices share them. */
export function reclaimable({ workReceptions, workReclamations }: Pick<WorkOrder, 'workReceptions' | 'workReclamations'>): Reception[] {
  const reclaimed = (acIdent: string | null) =>
    sum(withoutNulls(workReclamations).flatMap((line) => (line.acIdent === acIdent ? line.anQty : [])));
  return withoutNulls(workReceptions).filter((line) => canBeReclaimed(line) && line.anQty > reclaimed(line.acIdent));
}
