import type { GetWorkOrderQuery_workOrder_workReceptions } from '../../server/types.generated.ts';
import { sum } from '../../text/round.ts';
import { present, type WorkOrder } from '../editor/workOrder.ts';

export type Reception = GetWorkOrderQuery_workOrder_workReceptions;

/** Devices with serial numbers. */
export const isDevice = ({ acSetOfItem }: Pick<Reception, 'acSetOfItem'>) => acSetOfItem?.trim() === '200';

/** The received devices of which not all pieces are reclaimed yet. Reclamations name the article alone, so equal devices share them. */
export function reclaimable({ workReceptions, workReclamations }: Pick<WorkOrder, 'workReceptions' | 'workReclamations'>): Reception[] {
  const reclaimed = (acIdent: string | null) =>
    sum(present(workReclamations).flatMap((line) => (line.acIdent === acIdent ? line.anQty : [])));
  return present(workReceptions).filter((line) => isDevice(line) && line.anQty > reclaimed(line.acIdent));
}
