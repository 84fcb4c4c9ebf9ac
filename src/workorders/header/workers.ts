import { type WorkOrder, workersOf } from '../editor/workOrder.ts';

const isSame = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

/** Chooses a worker, or takes the choice back. */
export const withWorkerToggled = (workers: readonly string[], worker: string): readonly string[] =>
  workers.some((known) => known.trim() === worker.trim()) ? workers.filter((known) => !isSame(known, worker)) : [...workers, worker];

const isAmong = (workers: readonly string[], worker: string) => workers.some((known) => isSame(known, worker));

/** The workers as they are by now, with those whom the user has ticked and without those whom they have unticked. */
export const withTicks = (
  present: readonly string[],
  { from, chosen }: { from: readonly string[]; chosen: readonly string[] },
): string[] => [
  ...present.filter((worker) => isAmong(chosen, worker) || !isAmong(from, worker)),
  ...chosen.filter((worker) => !isAmong(from, worker) && !isAmong(present, worker)),
];

/** Workers who have entered their work stay on the work order. */
export const hasEnteredWork = (workOrder: Pick<WorkOrder, 'workSpec'> | undefined, worker: string): boolean =>
  workOrder?.workSpec?.some((work) => work?.acWorker?.trim() === worker.trim() && !!work.acIdent?.trim()) ?? false;

export const workersWithWork = (workOrder: Pick<WorkOrder, 'workSpec'> | undefined): string[] =>
  workersOf(workOrder).filter((worker) => hasEnteredWork(workOrder, worker));

/** In whatever order. */
export const areSameWorkers = (some: readonly string[], others: readonly string[]) =>
  some.length === others.length && some.every((worker) => others.includes(worker)) && others.every((worker) => some.includes(worker));
