import { handledMutation, handledQuery, toldByCaller } from '../../server/handled.ts';
import type { GetSelvardWorkOrderItemItemsQuery_selvardWorkOrderItemItems } from '../../server/types.generated.ts';
import {
  GetSelvardWorkOrderItemItemsQuery,
  GetSelvardWorkOrderItemStatusQuery,
  SelvardToggleItemItemFinishedMutation,
  ToggleSelvardItemStatusMutation,
} from '../shipyard.generated.ts';
import { type Job, refreshJobs } from './jobs.ts';

type Task = GetSelvardWorkOrderItemItemsQuery_selvardWorkOrderItemItems;

/** Ticks off a task of a job, or takes the tick back. */
export const toggleTask = (job: Pick<Job, 'id'>, { id, finished }: Pick<Task, 'id' | 'finished'>) =>
  toggle(
    finished,
    async () => {
      const variables = { workOrderItemId: job.id };
      const { selvardWorkOrderItemItems: tasks } = await handledQuery(GetSelvardWorkOrderItemItemsQuery, variables, toldByCaller);
      return tasks?.find((task) => task?.id === id)?.finished;
    },
    () => handledMutation(SelvardToggleItemItemFinishedMutation, { id }, toldByCaller),
  );

/** Says that a job is done, or opens it again. */
export const toggleStatus = ({ id, status }: Pick<Job, 'id' | 'status'>) =>
  toggle(
    status,
    async () => (await handledQuery(GetSelvardWorkOrderItemStatusQuery, { id }, toldByCaller)).selvardWorkOrderItemStatus,
    () => handledMutation(ToggleSelvardItemStatusMutation, { id }, toldByCaller),
  );

/**
 * Each call switches back what the last one did, a colleague's too. So it is only sent while everything still stands as the user sees it, and
 * whatever comes of it, they then see how it stands.
 */
async function toggle<State>(shown: State, present: () => Promise<State | undefined>, send: () => Promise<unknown>): Promise<void> {
  try {
    if ((await present()) === shown) await send();
  } finally {
    await refreshJobs();
  }
}
