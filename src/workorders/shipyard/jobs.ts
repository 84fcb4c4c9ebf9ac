import { useAnswers } from '../../server/answers.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import type { Operation } from '../../server/operation.ts';
import type {
  GetSelvardUserWorkOrderItemsQuery_selvardUserWorkOrderItems_nodes,
  GetSelvardUserWorkOrderItemWorksQuery_selvardWorkOrderItemWorks,
  GetSelvardWorkOrderAllItemsQuery_selvardUserWorkOrderAllItems_nodes,
  GetSelvardWorkOrdersQuery_selvardUserWorkOrders_nodes,
} from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { TextKey } from '../../text/texts.ts';
import {
  GetSelvardUserWorkOrderItemWorksQuery,
  GetSelvardWorkOrderItemItemsQuery,
  GetSelvardWorkOrderItemStatusQuery,
} from '../shipyard.generated.ts';

// A firm that repairs ships has work orders of its own: each is for a vessel and has jobs, and a job has tasks to tick off and works done.

export type ShipOrder = GetSelvardWorkOrdersQuery_selvardUserWorkOrders_nodes;
export type Job = GetSelvardUserWorkOrderItemsQuery_selvardUserWorkOrderItems_nodes;
export type PastJob = GetSelvardWorkOrderAllItemsQuery_selvardUserWorkOrderAllItems_nodes;
export type JobWork = GetSelvardUserWorkOrderItemWorksQuery_selvardWorkOrderItemWorks;

export type Status = ShipOrder['status'] | Job['status'] | Job['workOrderStatus'];

const statuses: Record<string, { color: string; name: TextKey }> = {
  NOT_DONE: { color: 'var(--mui-palette-error-main)', name: 'notDone' },
  DONE: { color: 'var(--mui-palette-success-main)', name: 'done' },
  INVOICED: { color: 'var(--mui-palette-info-main)', name: 'invoiced' },
  IN_PROGRESS: { color: 'var(--mui-palette-warning-main)', name: 'inProgress' },
};

/** A newer server may know others. */
export const statusLook = (status: Status | undefined): { color: string; name?: TextKey } =>
  statuses[status ?? ''] ?? { color: 'transparent' };

const ofJob: Operation<never, never>[] = [
  GetSelvardUserWorkOrderItemWorksQuery,
  GetSelvardWorkOrderItemItemsQuery,
  GetSelvardWorkOrderItemStatusQuery,
] as unknown as Operation<never, never>[];

/** Has every page that shows works, tasks or the state of a job ask again. */
export const refreshJobs = () =>
  useAnswers.getState().client.invalidateQueries({ predicate: ({ queryKey }) => ofJob.some(({ name }) => name === queryKey[0]) });

/** The works of a job as the server has them by now. */
export const presentWorks = async (itemId: number, patience?: number): Promise<JobWork[]> =>
  withoutNulls(
    (await handledQuery(GetSelvardUserWorkOrderItemWorksQuery, { itemId }, { ...toldByCaller, patience })).selvardWorkOrderItemWorks,
  );

/** A work as the server has it by now; nothing when it is deleted. */
export const presentWork = async ({ id, workOrderItemId }: Pick<JobWork, 'id' | 'workOrderItemId'>): Promise<JobWork | undefined> =>
  (await presentWorks(workOrderItemId)).find((work) => work.id === id);
