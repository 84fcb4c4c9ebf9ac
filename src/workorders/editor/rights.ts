import { loaded } from '../../server/loaded.ts';
import type { DocumentType, User } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { reload } from './exchange.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import type { LineTab, WorkOrderHeader } from './workOrder.ts';

/** Nobody changes a work order that has ended, until somebody unlocks it. */
const canChangeWorkOrder = (header: WorkOrderHeader | null | undefined): boolean => !!header && !header.adFieldDA;

/** Asks the server before something is changed: somebody may have ended it meanwhile. False: the user has read why it can't be changed. */
export const checkStillOpen = async (workOrder: OpenWorkOrder): Promise<boolean> =>
  !!(await loaded(() => reload(workOrder))) && checkOpen(workOrder);

/** The same for who has just loaded it. */
export async function checkOpen({ now }: OpenWorkOrder): Promise<boolean> {
  const isOpen = canChangeWorkOrder(now().loadedWorkOrder?.workMove);
  if (!isOpen) await showError(byKey('work_order_has_ended'));
  return isOpen;
}

/** The user who opens a work order, and the document type with which they do. */
export interface Viewer {
  type: Pick<DocumentType, 'showOnlyWOWhereCurrentUserSpecExists'>;
  user: Pick<User, 'pantheonUser'> | undefined;
}

/** On a colleague's work order a helper may only enter their own work. */
export function canOnlyEditSpec(header: WorkOrderHeader | null | undefined, { type, user }: Viewer): boolean {
  if (!type.showOnlyWOWhereCurrentUserSpecExists || !header?.adTimeIns) return false;
  return (header.anClerk ?? undefined) !== (user?.pantheonUser?.pantheonAnUserId ?? undefined);
}

type WorkSettings = Pick<DocumentType, 'showOnlyWOWhereCurrentUserSpecExists' | 'showWOWorkersEntry'>;

/** On work orders of such a type, also on their own, people enter and change only the work that they did themselves. */
export const isRestricted = (type: WorkSettings) => !!type.showOnlyWOWhereCurrentUserSpecExists && !type.showWOWorkersEntry;

/** The rights to the lines of one kind. A line that the user can't change can be looked at. */
interface LineRights {
  add: boolean;
  change: boolean;
  delete: boolean;
}

/** The ERP has taken such a work order over: it gets no more lines. */
const takenOver = '5';

export function lineRights(tab: LineTab, header: WorkOrderHeader | null | undefined, viewer: Viewer): LineRights {
  const isOpen = canChangeWorkOrder(header);
  const isForSpecOnly = canOnlyEditSpec(header, viewer);
  const isTheirs = tab === 'specification' || !isForSpecOnly;
  const changes = isOpen && (isTheirs || tab === 'reclamations');
  return { add: isOpen && isTheirs && header?.acVerifyStatus !== takenOver, change: changes, delete: changes };
}

interface Unlocking {
  /** The status from which the document type lets a work order be opened again. */
  unlockable: string | null | undefined;
  status: string | null | undefined;
  isEnded: boolean;
}

/** "P" stands for what is posted: that is never opened again. */
export function canUnlockWorkOrder({ unlockable, status, isEnded }: Unlocking): boolean {
  const wanted = unlockable?.trim() ?? '';
  return isEnded && wanted.length === 1 && wanted.toUpperCase() !== 'P' && status === wanted;
}
