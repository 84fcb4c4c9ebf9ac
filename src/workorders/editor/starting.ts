import { lastKnownPosition } from '../../device/place/position.ts';
import { findEarlierTry } from '../../documents/concluding/earlierTry.ts';
import { findServer, triedAtAfter } from '../../offline/tries.ts';
import { reportError } from '../../reports/reports.ts';
import { NoAnswer } from '../../server/failure.ts';
import { handledMutation, handledQuery, toldByCaller, unnoticed } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { readDateTime, startOfDay } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { canOpen, open } from '../../ui/navigation.tsx';
import { startInput } from '../header/header.ts';
import { missingParty } from '../header/parties.ts';
import { THeMoveWorkOrdersPagedQuery } from '../lists.generated.ts';
import { StartWorkOrderMutation } from '../workOrder.generated.ts';
import { settle } from './exchange.ts';
import { type OpenWorkOrder, openWorkOrder, type StoredWorkOrder } from './openWorkOrder.ts';
import { checkFields } from './saving.ts';
import type { WorkOrderState } from './workOrder.ts';

/** Begins the work. From then on the work order lives on the server, and the page loads it from there. */
export async function startWorkOrder(workOrder: OpenWorkOrder): Promise<void> {
  if (!checkFields(workOrder)) return;
  const missing = missingParty(workOrder.now(), workOrder.type);
  if (missing) return void showToast(byKey(missing));
  if (!(await checkNotStarted(workOrder))) return;
  const acKey = await settle(workOrder, () => sendStart(workOrder));
  if (acKey) await goOnWith(workOrder, acKey);
}

/** After a start without an answer the user says what came of it, before they choose another customer or start it again. */
export async function checkNotStarted(workOrder: OpenWorkOrder): Promise<boolean> {
  const earlier = await findEarlierStart(workOrder.now(), workOrder.type);
  if (earlier?.acKey) await goOnWith(workOrder, earlier.acKey);
  else if (earlier) workOrder.change({ triedAt: undefined });
  return !!earlier && !earlier.acKey;
}

/** Keeps the key of the work order that a start has made: whatever happens now, it isn't started a second time. */
async function goOnWith(workOrder: OpenWorkOrder, acKey: string) {
  workOrder.change({ acKey, triedAt: undefined });
  await workOrder.keep().catch(reportError);
}

async function sendStart(workOrder: OpenWorkOrder): Promise<string | undefined> {
  const { type, place } = workOrder;
  const location = (await lastKnownPosition({ mayAsk: true })) ?? nowhere;
  workOrder.change({ triedAt: new Date().toISOString() });
  const isNoted = await loaded(() => workOrder.keep().then(() => true));
  if (!isNoted) return;
  try {
    const data = startInput(workOrder.now(), { type, location, uID: place.key });
    await findServer();
    const { startWorkOrder } = await handledMutation(StartWorkOrderMutation, { data, docType: type.id }, toldByCaller);
    if (startWorkOrder?.acKey) return startWorkOrder.acKey;
    await showError(byKey('work_order_may_be_started'));
  } catch (failure) {
    const triedAt = triedAtAfter(failure);
    workOrder.change({ triedAt });
    await (triedAt && failure instanceof NoAnswer ? showError(byKey('work_order_may_be_started')) : tellFailure(failure));
  }
}

/** The place that is sent by a device that doesn't know where it is. */
export const nowhere = { longitude: 0, latitude: 0 };

/** Asks the user what came of a start that got no answer: answers the key of the work order, or that there is none. */
const findEarlierStart = ({ triedAt, selectedCustomer }: Pick<WorkOrderState, 'triedAt' | 'selectedCustomer'>, type: DocumentType) =>
  findEarlierTry({ triedAt, docType: type.type ?? '', customer: selectedCustomer }, findWorkOrders, currentUser());

type Find = Parameters<typeof findEarlierTry>[1];

const findWorkOrders: Find = async ({ docType, from, userNumber }) => {
  const variables = {
    docTypes: [docType],
    anUserId: userNumber,
    fromDate: startOfDay(readDateTime(from)).toISOString(),
    toDate: startOfDay(new Date(), 2).toISOString(),
    first: 20,
  };
  const answer = await handledQuery(THeMoveWorkOrdersPagedQuery, variables, unnoticed);
  return (answer.tHeMovePagedParametrizedDto?.nodes ?? []).flatMap((found) => {
    if (!found?.acKey) return [];
    return { acKey: found.acKey, time: found.adTimeIns, partners: [found.acIssuer, found.acPrsn3] };
  });
};

/** Goes on with one that was kept. When the server may have it already, the user settles that first. */
export async function resumeWorkOrder(stored: StoredWorkOrder, type: DocumentType, leave: () => void): Promise<void> {
  const { triedAt, customer: selectedCustomer, workOrderState } = stored.draft;
  const isUnsettled = triedAt && !workOrderState?.workMove?.acKey;
  const earlier = isUnsettled ? await findEarlierStart({ triedAt, selectedCustomer }, type) : {};
  if (!earlier || !(await canOpen('workOrder'))) return;
  const workOrder = openWorkOrder({ type, stored });
  if (isUnsettled) workOrder.change({ triedAt: undefined, acKey: earlier.acKey });
  leave();
  await open('workOrder', { type, workOrder });
}
