import { fiscalDay } from '../../fiscal/fiscalTime.ts';
import {
  type EnteredKind,
  isThereAlready,
  type SentForm,
  sendEntered,
  settleChange,
  settleForm,
} from '../../offline/lostAnswers/sentForms.ts';
import { FailedAnswer } from '../../server/failure.ts';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import type { SelvardWorkOrderItemWorkWithoutFilesReturnDtoInput } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { inUtc } from '../../text/companyDays.ts';
import { readDateTime, readTimeSpan, writeDay } from '../../text/dates.ts';
import { formatDate } from '../../text/format.ts';
import { concat, isAlike } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { tellFailedChange } from '../editor/exchange.ts';
import { SelvardAddWorkMutation, SelvardDeleteWorkMutation, SelvardUpdateWorkMutation } from '../shipyard.generated.ts';
import { timeSpanText } from './duration.ts';
import { type Job, type JobWork, presentWork, presentWorks, refreshJobs } from './jobs.ts';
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

type WorkForm = SentForm<EnteredWork, JobWork>;

/** Adds or changes a work. False: it isn't saved, and the technician knows why. `form` also ties the pictures of a new work to it. */
export function saveWork(work: JobWork, entered: EnteredWork, form: WorkForm): Promise<boolean> {
  const there = work.id ? work : form.there;
  return there ? saveChanges(there, entered, form) : addWork(work, entered, form);
}

async function addWork({ workOrderItemId }: JobWork, entered: EnteredWork, form: WorkForm): Promise<boolean> {
  const works = worksOf(workOrderItemId);
  const place = await settleForm(works, form);
  if (!place) return false;
  if (place.there) return saveChanges(place.there, entered, form);
  const work = { workOrderItemId, ...entered, materialUsages: inputOfUsages(entered.materialUsages), uniqueClientId: form.id };
  const send = () => handledMutation(SelvardAddWorkMutation, { work }, changeToldByCaller);
  return sendAndTell(() =>
    sendEntered(works, form, entered, send).catch(async (failure) => {
      if (!(await isThereAlready(works, form))) throw failure;
    }),
  );
}

/** The works of a job, among which one is looked for whose answer got lost. */
const worksOf = (itemId: number): EnteredKind<EnteredWork, JobWork> => ({
  list: (patience) => presentWorks(itemId, patience),
  nameOf: ({ id }) => `${itemId} work ${id}`,
  cameOf: (work, entered) => changedFields(work, entered).every((name) => name === 'note' && isAlike(work.note, entered.note)),
  describe: ({ date, time, note }) => ({ title: concat([formatDate(date), timeSpanText(time)], ' · ') ?? '', text: note?.trim() }),
});

/** What the technician left alone is sent as the server has it by now: a colleague or the office may have changed it meanwhile. */
async function saveChanges(shown: JobWork, entered: EnteredWork, form: WorkForm): Promise<boolean> {
  const present = await loadPresent(shown);
  const last = form.tries.at(-1);
  if (!present || !(await settleChange(form, !last || !changedFields(present, last).length))) return false;
  const changed = [...form.tries, entered].flatMap((each) => changedFields(shown, each));
  const changes = Object.fromEntries(changed.map((name) => [name, entered[name]]));
  const materialUsages = inputOfUsages(changes.materialUsages ? entered.materialUsages : withoutNulls(present.materialUsages));
  const work = { ...inputOf(present), ...changes, materialUsages };
  const send = () => handledMutation(SelvardUpdateWorkMutation, { work }, changeToldByCaller);
  return sendAndTell(() => sendEntered(worksOf(shown.workOrderItemId), form, entered, send));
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
