import { fiscalDay } from '../../fiscal/fiscalTime.ts';
import { FailedAnswer, mayBeDone } from '../../server/failure.ts';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import type { SelvardWorkOrderItemWorkWithoutFilesReturnDtoInput } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { inUtc } from '../../text/companyDays.ts';
import { readDateTime, readTimeSpan, writeDay } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { tellFailedChange } from '../editor/exchange.ts';
import { SelvardAddWorkMutation, SelvardDeleteWorkMutation, SelvardUpdateWorkMutation } from '../shipyard.generated.ts';
import { type Job, type JobWork, knownWorks, presentWork, presentWorks, refreshJobs } from './jobs.ts';
import type { Usage } from './materials.ts';

const newWork = ({ id }: Job): JobWork => ({
  id: 0,
  workOrderItemId: id,
  time: 'PT0S',
  date: inUtc(writeDay(fiscalDay(new Date()))),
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

/** A form in which a work is entered, for as long as it is open. */
export interface WorkForm {
  /** Ties the pictures of a new work to it. */
  readonly uniqueClientId: string;
  /** What was sent so far. The server may have it, also when no answer came. */
  readonly sent: EnteredWork[];
  /** The numbers of the works that were there before a new one was sent. */
  before?: number[];
}

export const beginForm = (): WorkForm => ({ uniqueClientId: crypto.randomUUID(), sent: [] });

/** Adds or changes a work. False: it isn't saved, and the technician knows why. */
export const saveWork = (work: JobWork, entered: EnteredWork, form: WorkForm): Promise<boolean> =>
  work.id ? saveChanges(work, entered, form) : addWork(work, entered, form);

async function addWork({ workOrderItemId }: JobWork, entered: EnteredWork, form: WorkForm): Promise<boolean> {
  const { uniqueClientId, sent } = form;
  form.before ??= knownWorks(workOrderItemId).map(({ id }) => id);
  const { before } = form;
  const findAdded = async () =>
    (await presentWorks(workOrderItemId)).find(
      (work) => !before.includes(work.id) && sent.some((each) => !changedFields(work, each).length),
    );
  if (sent.length) {
    const earlier = await loaded(async () => ({ work: await findAdded() }));
    if (!earlier) return false;
    if (earlier.work) return saveChanges(earlier.work, entered, form);
  }
  sent.push(entered);
  const work = { workOrderItemId, ...entered, materialUsages: inputOfUsages(entered.materialUsages), uniqueClientId };
  return sendAndTell(() =>
    handledMutation(SelvardAddWorkMutation, { work }, changeToldByCaller).catch(async (failure) => {
      if (!mayBeDone(failure) || !(await findAdded().catch(() => undefined))) throw failure;
    }),
  );
}

/** What the technician left alone is sent as the server has it by now: a colleague or the office may have changed it meanwhile. */
async function saveChanges(shown: JobWork, entered: EnteredWork, { sent }: WorkForm): Promise<boolean> {
  const present = await loadPresent(shown);
  if (!present) return false;
  sent.push(entered);
  const changed = sent.flatMap((each) => changedFields(shown, each));
  const changes = Object.fromEntries(changed.map((name) => [name, entered[name]]));
  const materialUsages = inputOfUsages(changes.materialUsages ? entered.materialUsages : withoutNulls(present.materialUsages));
  const work = { ...inputOf(present), ...changes, materialUsages };
  return sendAndTell(() => handledMutation(SelvardUpdateWorkMutation, { work }, changeToldByCaller));
}

const inputOfUsages = (usages: readonly Usage[]) => usages.map(({ materialId, quantity }) => ({ materialId, quantity }));

/** What tells whether a field was changed: the server may write the same a little differently. */
const comparable = ({ date, time, note, materialUsages }: Pick<JobWork, keyof EnteredWork> | EnteredWork) => ({
  date: readDateTime(date).getTime(),
  time: readTimeSpan(time),
  note: note?.trim() ?? '',
  materialUsages: withoutNulls<Usage>(materialUsages)
    .map(({ materialId, quantity }) => `${materialId}: ${quantity}`)
    .toSorted()
    .join(),
});

function changedFields(work: JobWork, entered: EnteredWork) {
  const [before, now] = [comparable(work), comparable(entered)];
  return (['date', 'time', 'note', 'materialUsages'] as const).filter((name) => before[name] !== now[name]);
}

/** Deletes a work. False: it is still there, and the technician knows why. */
export async function deleteWork(shown: JobWork): Promise<boolean> {
  const present = await loadPresent(shown);
  if (!present) return false;
  const work = inputOf(present);
  return sendAndTell(() =>
    handledMutation(SelvardDeleteWorkMutation, { work }, changeToldByCaller).catch(async (failure) => {
      // Without an answer it may be gone all the same.
      const stillThere = await presentWork(work).catch(() => work);
      if (stillThere) throw failure;
    }),
  );
}

/** The work as the server has it by now. Nothing when it can't be had, and the technician knows why. */
const loadPresent = (shown: JobWork): Promise<JobWork | undefined> =>
  loaded(async () => {
    const work = await presentWork(shown);
    if (!work) throw new FailedAnswer([{ message: byKey('work_was_deleted') }]);
    return work;
  });

/** With the fields that the form doesn't show: the office may have filled them in. */
const inputOf = ({
  id,
  workOrderItemId,
  time,
  date,
  cause,
  remedy,
  note,
  materials,
}: JobWork): SelvardWorkOrderItemWorkWithoutFilesReturnDtoInput => ({ id, workOrderItemId, time, date, cause, remedy, note, materials });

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
