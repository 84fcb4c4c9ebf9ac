import { FailedAnswer } from '../../server/failure.ts';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import type { SelvardWorkOrderItemWorkWithoutFilesReturnDtoInput } from '../../server/types.generated.ts';
import { startOfDay } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { tellFailedChange } from '../editor/exchange.ts';
import { SelvardAddWorkMutation, SelvardDeleteWorkMutation, SelvardUpdateWorkMutation } from '../shipyard.generated.ts';
import { type Job, type JobWork, presentWork, refreshJobs } from './jobs.ts';
import type { Usage } from './materials.ts';

const newWork = ({ id }: Job): JobWork => ({
  id: 0,
  workOrderItemId: id,
  time: 'PT0S',
  date: startOfDay(new Date()).toISOString(),
  cause: null,
  remedy: null,
  note: null,
  materials: null,
  materialUsages: null,
  materialUsageDetails: null,
});

/** The technician records their work, several in a row if they like. */
export async function addWorks(job: Job, first = newWork(job)): Promise<void> {
  for (let work = first; (await open('jobWork', { work, itemGroupId: job.itemGroupId })) === 'more'; ) work = newWork(job);
}

export const changeWork = (job: Job, work: JobWork) => addWorks(job, work);

/** The part of a work that the form shows. */
export interface EnteredWork {
  date: string;
  /** As the server writes it. */
  time: string;
  note: string;
  materialUsages: readonly Usage[];
}

/** Adds or changes a work. False: it isn't saved, and the technician knows why. `uniqueClientId` ties its pictures to a new one. */
export async function saveWork(work: JobWork, entered: EnteredWork, uniqueClientId: string): Promise<boolean> {
  const materialUsages = entered.materialUsages.map(({ materialId, quantity }) => ({ materialId, quantity }));
  if (!work.id) {
    const added = { workOrderItemId: work.workOrderItemId, ...entered, materialUsages, uniqueClientId };
    return sendAndTell(() => handledMutation(SelvardAddWorkMutation, { work: added }, changeToldByCaller));
  }
  const present = await loadInput(work);
  if (!present) return false;
  const changed = { ...present, ...entered, materialUsages };
  return sendAndTell(() => handledMutation(SelvardUpdateWorkMutation, { work: changed }, changeToldByCaller));
}

/** Deletes a work. False: it is still there, and the technician knows why. */
export async function deleteWork(shown: JobWork): Promise<boolean> {
  const work = await loadInput(shown);
  if (!work) return false;
  return sendAndTell(() =>
    handledMutation(SelvardDeleteWorkMutation, { work }, changeToldByCaller).catch(async (failure) => {
      // Without an answer it may be gone all the same.
      const present = await presentWork(work).catch(() => work);
      if (present) throw failure;
    }),
  );
}

/**
 * Fields that the form doesn't show are sent as the server has them by now: the office may have filled them in meanwhile. Nothing when the work
 * can't be had, and the technician knows why.
 */
const loadInput = (shown: JobWork): Promise<SelvardWorkOrderItemWorkWithoutFilesReturnDtoInput | undefined> =>
  loaded(async () => {
    const work = await presentWork(shown);
    if (!work) throw new FailedAnswer([{ message: byKey('work_was_deleted') }]);
    const { id, workOrderItemId, time, date, cause, remedy, note, materials } = work;
    return { id, workOrderItemId, time, date, cause, remedy, note, materials };
  });

async function sendAndTell(send: () => Promise<unknown>): Promise<boolean> {
  try {
    await send();
    return true;
  } catch (failure) {
    await tellFailedChange(failure);
    return false;
  } finally {
    // Until then another tap would be in vain.
    await withOverlay(refreshJobs);
  }
}
