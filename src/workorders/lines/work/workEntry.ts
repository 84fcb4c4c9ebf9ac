import type {
  GetWorkOrderQuery_workOrder_workSpec,
  WorkOrderSpecPagedQuery_tHeSetItemPaged_nodes,
} from '../../../server/types.generated.ts';
import { withoutNulls } from '../../../server/withoutNulls.ts';
import type { DocumentType } from '../../../session/user.ts';
import { inUtc } from '../../../text/companyDays.ts';
import { formatDateAs } from '../../../text/datePattern.ts';
import { readDateTime, startOfDay, twoDigits, writeDay } from '../../../text/dates.ts';
import { fromNumber } from '../../../text/format.ts';
import { roundToCents } from '../../../text/round.ts';
import { concat, isSameText, truthy } from '../../../text/strings.ts';
import type { TextKey } from '../../../text/texts.ts';
import { toNumber } from '../../../text/typed.ts';
import type { WorkOrder } from '../../editor/workOrder.ts';

export type WorkLine = GetWorkOrderQuery_workOrder_workSpec;

/** A kind of work, from the codebook. */
type WorkKind = Pick<WorkOrderSpecPagedQuery_tHeSetItemPaged_nodes, 'acIdent' | 'acName'>;

/** A time of day as typed. */
export interface TypedTime {
  hours: string;
  minutes: string;
  /** The whole time as the server has it, until somebody touches it. */
  stored?: string;
}

/** The work of one person, as it stands in the form. */
export interface WorkEntry {
  work: WorkKind;
  acWorker: string | null;
  /** For whom the form was opened first. Others who did the same only rode along. */
  driver: string | null;
  /** On which the work began, such as "2026-03-05". */
  day: string;
  /** Nobody has chosen the day yet: it follows from the times. */
  isDayOpen?: boolean;
  start: TypedTime;
  end: TypedTime;
  kilometres: string;
  note: string;
}

/** The time of day at which something happened; nothing where that isn't known. */
const typedTime = (moment: Date | undefined): TypedTime =>
  moment ? { hours: String(moment.getHours()), minutes: twoDigits(moment.getMinutes()) } : { hours: '', minutes: '' };

const whole = (text: string) => (/^\d+$/.test(text.trim()) ? Number(text) : 0);

/** Nothing while nothing is typed. */
function momentOf(day: string, { hours, minutes, stored }: TypedTime): Date | undefined {
  if (stored) return readDateTime(stored);
  if (!hours.trim() && !minutes.trim()) return;
  const date = readDateTime(day);
  date.setHours(whole(hours), whole(minutes));
  return date;
}

type Times = Pick<WorkEntry, 'day' | 'start' | 'end'>;

/** When the work began and ended, as far as that is entered. An end before the start is the next day's, unless both are stored so. */
export function timesOf({ day, start, end }: Times): { from?: Date; to?: Date } {
  const [from, to] = [momentOf(day, start), momentOf(day, end)];
  if (!from || !to || to >= from || (start.stored && end.stored)) return { from, to };
  const next = startOfDay(readDateTime(day), 1);
  next.setHours(whole(end.hours), whole(end.minutes));
  return { from, to: next };
}

/** In milliseconds: so long ahead people enter what they are about to do, such as the way home. */
const soon = 3 * 60 * 60_000;

/** What entering a time changes. Until somebody has chosen a day, work that would begin later than soon began the day before: who enters it has done it. */
export function withTimes(entry: WorkEntry, times: Partial<Pick<WorkEntry, 'start' | 'end'>>, now = new Date()): Partial<WorkEntry> {
  if (!entry.isDayOpen) return times;
  const { from, to } = timesOf({ ...entry, ...times, day: writeDay(now) });
  const isAhead = ((from ?? to)?.getTime() ?? 0) - now.getTime() > soon;
  return { ...times, day: writeDay(startOfDay(now, isAhead ? -1 : 0)) };
}

/** "14. 12. 22:00 – 15. 12. 1:30", where the user may not expect these days: work past midnight, and new work that wasn't done today. */
export function unexpectedTimes(entry: WorkEntry, now = new Date()): string | undefined {
  const { from, to } = timesOf(entry);
  const isPastMidnight = !!from && !!to && writeDay(to) > writeDay(from);
  if (!isPastMidnight && !(entry.isDayOpen && entry.day !== writeDay(now))) return;
  const moments = new Set(sentTimes(entry));
  return [...moments].map((moment) => formatDateAs(readDateTime(moment), 'd. M. H:mm')).join(' – ');
}

/** As it is sent. Of work that needs no times, one that isn't entered is the other one, or else the beginning of the day. */
export function sentTimes(entry: Times): [from: string, to: string] {
  const { from, to } = timesOf(entry);
  const known = from ?? to ?? readDateTime(inUtc(entry.day));
  return [(from ?? known).toISOString(), (to ?? known).toISOString()];
}

/** In minutes; nothing while a time is missing. */
export function durationOf(entry: Times): number | undefined {
  const { from, to } = timesOf(entry);
  return from && to && Math.max(0, Math.round((to.getTime() - from.getTime()) / 60_000));
}

/** "1 h 05 min" */
export const durationText = (minutes: number) => `${Math.floor(minutes / 60)} h ${twoDigits(minutes % 60)} min`;

type TimeSettings = Pick<DocumentType, 'workOrderSpecificationTimeNotRequired' | 'workOrderSpecificationPrefillTime'>;

export function workProblem(entry: WorkEntry, type: TimeSettings): TextKey | undefined {
  if (!truthy(entry.work.acIdent)) return 'specification_required';
  if (type.workOrderSpecificationTimeNotRequired) return;
  const { from, to } = timesOf(entry);
  if (!from) return 'enter_start';
  if (!to) return 'enter_end';
  return durationOf(entry) ? undefined : 'enter_a_valid_time';
}

interface NewWork {
  work: WorkKind;
  acWorker: string | null;
  type: TimeSettings;
  workOrder: Pick<WorkOrder, 'workSpec'> | undefined;
  now: Date;
}

/** New work, of today. If the document type says so, it goes on from the latest that has ended today until now. */
export function newWork({ work, acWorker, type, workOrder, now }: NewWork): WorkEntry {
  const day = writeDay(now);
  const ends = withoutNulls(workOrder?.workSpec).flatMap(({ adWorkEnd }) => (adWorkEnd ? readDateTime(adWorkEnd) : []));
  // What needed no times stands at midnight.
  const latest = ends
    .filter((end) => end > readDateTime(inUtc(day)) && end <= now)
    .sort((one, other) => other.getTime() - one.getTime())[0];
  const isFilledIn = !!type.workOrderSpecificationPrefillTime;
  return {
    work,
    acWorker,
    driver: acWorker,
    day,
    isDayOpen: true,
    start: typedTime(isFilledIn ? latest : undefined),
    end: typedTime(isFilledIn ? now : undefined),
    kilometres: '',
    note: '',
  };
}

const storedTime = (time: string | null): TypedTime => ({ ...typedTime(readDateTime(time)), stored: time ?? undefined });

/** A line keeps its day. One that only names a worker has none yet. */
export const workEntry = ({ acIdent, acName, acWorker, adWorkStart, adWorkEnd, anMileage, _AcNote2 }: WorkLine): WorkEntry => ({
  work: { acIdent: acIdent?.trim() ?? null, acName },
  acWorker,
  driver: acWorker,
  day: writeDay(readDateTime(adWorkStart ?? adWorkEnd) ?? new Date()),
  isDayOpen: !adWorkStart && !adWorkEnd,
  start: storedTime(adWorkStart),
  end: storedTime(adWorkEnd),
  kilometres: fromNumber(anMileage),
  note: _AcNote2 ?? '',
});

/** Another day, with the same times of the day. */
export const onDay = ({ start, end }: WorkEntry, day: string): Pick<WorkEntry, 'day' | 'isDayOpen' | 'start' | 'end'> => ({
  day,
  isDayOpen: false,
  start: { ...start, stored: undefined },
  end: { ...end, stored: undefined },
});

/** "RAD-0001 (Popravak)"; nothing while no work was chosen. */
export const workName = ({ acIdent, acName }: WorkKind) =>
  truthy(acIdent) ? concat([acIdent.trim(), truthy(acName) ? `(${acName.trim()})` : undefined]) : undefined;

export const isTravel = ({ acIdent }: WorkKind) => !!acIdent?.startsWith('PUT');

/** Only travel has kilometres, and only for the one who drove. */
export const hasKilometres = ({ work, acWorker, driver }: WorkEntry) => isTravel(work) && isSameText(acWorker, driver);

/** Kilometres that the form doesn't show stay as they are, unless the work or its worker is another one now. */
export function kilometresOf(entry: WorkEntry, line: WorkLine | undefined): number {
  if (hasKilometres(entry)) return roundToCents(toNumber(entry.kilometres) ?? 0);
  const isAsBefore = line && isSameText(line.acIdent, entry.work.acIdent) && isSameText(line.acWorker, entry.acWorker);
  return (isAsBefore && line.anMileage) || 0;
}
