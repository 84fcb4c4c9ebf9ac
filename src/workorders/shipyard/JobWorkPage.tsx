/*
 * Shows the form for one work on a job, new or already recorded, and hands the entries to
 * `saveWork` or `deleteWork`. The entries live in one state object that begins as `start`; the
 * page counts as changed once it holds another object. A save button stores the wanted outcome in
 * `next` and submits the form, which leads through `save` to `closeAfter`. That runs the change
 * under the `isSaving` lock and closes the page with the outcome when the change reports true.
 */
import LinearProgress from '@mui/material/LinearProgress';
import { useRef, useState } from 'react';
import { beginForm } from '../../offline/lostAnswers/sentForms.ts';
import { failureText } from '../../server/failure.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { inUtc, readDay } from '../../text/companyDays.ts';
import { startOfDay, writeDay, writeTimeSpan } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { BigMaterialButton, BigMaterialTextButton } from '../../ui/buttons.tsx';
import { confirm, confirmForPop } from '../../ui/dialogs/messages.tsx';
import { DateField } from '../../ui/fields/DateField.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { open, type PageTable, useBackGuard } from '../../ui/navigation.tsx';
import { useUnsaved } from '../../ui/unsaved.ts';
import { GetSelvardGroupMaterialsQuery } from '../shipyard.generated.ts';
import { minutesOf } from './duration.ts';
import { deleteWork, type EnteredWork, saveWork } from './enterWorks.ts';
import css from './JobWorkPage.module.css';
import type { JobWork } from './jobs.ts';
import { MaterialUsages } from './MaterialUsages.tsx';
import { usageProblem, usedMaterials, withNewerMaterials } from './materials.ts';

/**
 * Merges the page's props and its two outcomes into `PageTable`; the component takes the type of
 * its props from there, so both stay in step.
 */
declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** "more": the technician wants to record another work. */
    jobWork: PageProps<{ work: JobWork; itemGroupId: number | null }, 'done' | 'more'>;
  }
}

/** The form in which a technician records a work on a job. */
export default function JobWorkPage({ work, itemGroupId, close }: PageTable['jobWork']) {
  // For 90 minutes the fields start as "1" and "30", for 45 as "0" and "45". A time of zero leaves
  // both empty, and the work can't be saved until one is filled in.
  const minutes = minutesOf(work.time);
  // State without a setter, so this object stays the same for the life of the page. The unsaved
  // checks compare `entries` with it by identity, and `save` looks here whether the day or the
  // time was changed.
  const [start] = useState({
    day: writeDay(readDay(work.date)),
    hours: minutes ? String(Math.trunc(minutes / 60)) : '',
    minutes: minutes ? String(minutes % 60) : '',
    note: work.note ?? '',
    usages: work.materialUsages?.flatMap((usage) => (usage ? { materialId: usage.materialId, quantity: usage.quantity } : [])) ?? [],
  });
  const [entries, setEntries] = useState(start);
  // `beginForm` is passed as the initializer, so later renders don't begin another form. A second
  // try to save goes out with the same `sending`, and the pictures page gets its id.
  const [sending] = useState(beginForm<EnteredWork, JobWork>);
  // Without a group the query is disabled; the 0 just fills the variable.
  const group = useAnswer(GetSelvardGroupMaterialsQuery, { itemGroupId: itemGroupId ?? 0 }, { enabled: itemGroupId !== null });
  const form = useRef<HTMLFormElement>(null);
  // `requestSubmit` can't carry the wanted outcome, so it waits here until `save` reads it.
  const next = useRef<'done' | 'more'>('done');
  // A ref, because it must count at once: with state, a second call before the next render would
  // still read false.
  const isSaving = useRef(false);
  // Going back is refused outright while a save or delete runs. Otherwise the user is asked,
  // unless nothing was changed.
  useBackGuard(async () => {
    if (isSaving.current) return false;
    return confirmForPop(byKey('unsaved_line_changes_confirm_exit'), { skip: entries === start, destructive: true, mustBeYesToPop: true });
  });
  const title = byKey(work.id ? 'editing_work_singular' : 'adding_work_singular');
  useUnsaved(() => (entries === start ? undefined : { name: title }));

  // This makes a new object, so a field typed back to its old text still counts as changed.
  // Building on the state before keeps two changes within one render from undoing each other.
  const change = (changes: Partial<typeof start>) => setEntries((before) => ({ ...before, ...changes }));
  const offered = (group.data?.selvardMaterialsForItemGroup ?? []).flatMap((material) =>
    material ? { id: material.id, name: material.name ?? '', unit: material.unitOfMeasure ?? '' } : [],
  );
  // A field without a number counts as 0: "1" and "30" give 90, "2" and an empty field give 120.
  const total = (toNumber(entries.hours) ?? 0) * 60 + (toNumber(entries.minutes) ?? 0);
  const problem = usageProblem(entries.usages);
  // A failed query ends the loading too, so the work can still be saved when the offered materials
  // can't be fetched.
  const isLoading = itemGroupId !== null && !group.data && !group.error;
  const maySave = total > 0 && !problem && !isLoading;

  /** Closes the form when the change is done. Enter in a field gets through the veil, but it saves nothing twice. */
  const closeAfter = async (change: () => Promise<boolean>, outcome: 'done' | 'more') => {
    // Save and delete share this lock, so neither starts while the other runs.
    if (isSaving.current) return;
    isSaving.current = true;
    try {
      // On false the page stays open with its entries, and `finally` frees the lock for another
      // try, also after an exception.
      if (await change()) close(outcome);
    } finally {
      isSaving.current = false;
    }
  };
  const save = async () => {
    if (!maySave) return;
    const isSameTime = entries.hours === start.hours && entries.minutes === start.minutes;
    // An untouched day goes back as the original `work.date`, not as one rebuilt from the field. A
    // changed time goes out in milliseconds: 90 minutes become 5,400,000.
    const entered = {
      date: entries.day === start.day ? work.date : inUtc(entries.day),
      // A time that wasn't changed keeps its seconds, which the fields don't show.
      time: isSameTime ? work.time : writeTimeSpan(total * 60_000),
      note: entries.note,
      materialUsages: entries.usages,
    };
    await closeAfter(() => saveWork(work, entered, sending), next.current);
  };
  const submit = (wanted: 'done' | 'more') => () => {
    next.current = wanted;
    // Fires the form's submit event, as Enter in a field does, so both ways end in `save`.
    form.current?.requestSubmit();
  };
  const remove = async () => {
    if (await confirm(byKey('delete_item_confirm'), { destructive: true })) await closeAfter(() => deleteWork(work), 'done');
  };
  // Upper bound of the date field. The lower one is the earlier of 30 days ago and the day the
  // form began with, so that an older work keeps a valid date.
  const today = new Date();
  return (
    <PageFrame
      data-testid="job-work-page"
      title={title}
      bottom={
        <>
          {work.id > 0 && <BigMaterialButton text={byKey('delete')} color="error" onClick={remove} />}
          <BigMaterialButton text={byKey('save_and_new')} color="inherit" onClick={maySave ? submit('more') : undefined} />
          <BigMaterialButton text={byKey('save')} data-testid="save-button" onClick={maySave ? submit('done') : undefined} />
        </>
      }
    >
      <Form dense ref={form} onInput={(fields) => fields.checkValidity()} onSend={save}>
        <DateField
          label={byKey('date')}
          value={entries.day}
          required
          min={[writeDay(startOfDay(today, -30)), start.day].sort()[0]}
          max={writeDay(today)}
          onChange={(day) => change({ day })}
        />
        <div className={css.time}>
          <TextField
            label={byKey('time_spent')}
            value={entries.hours}
            rules={{ number: 'whole', min: 0 }}
            inputMode="numeric"
            end="h"
            onChange={(hours) => change({ hours })}
            data-testid="hours-field"
          />
          <TextField
            label={byKey('minutes')}
            value={entries.minutes}
            rules={{ number: 'whole', min: 0, max: 59 }}
            inputMode="numeric"
            end="min"
            onChange={(minutes) => change({ minutes })}
            data-testid="minutes-field"
          />
        </div>
        {total <= 0 && <small className={css.hint}>{byKey('pick_a_time')}</small>}
        <BigMaterialTextButton
          text={byKey('images')}
          data-testid="work-images"
          onClick={() => open('workImages', { workId: work.id, uniqueClientId: sending.id })}
        />
        {group.error && <ErrorBox text={failureText(group.error)} onRetry={group.refetch} />}
        {isLoading && <LinearProgress aria-label={byKey('loading')} />}
        {!isLoading && (
          <MaterialUsages
            offered={offered}
            materials={withNewerMaterials(usedMaterials(work), offered)}
            usages={entries.usages}
            problem={problem && byKey(problem)}
            onChange={(usages) => change({ usages })}
          />
        )}
        <TextField
          label={byKey('note')}
          value={entries.note}
          minLines={3}
          maxLines={6}
          onChange={(note) => change({ note })}
          data-testid="note-field"
        />
      </Form>
    </PageFrame>
  );
}
