import type {
  GetWorkOrderQuery_workOrder_workSpec,
  WorkOrderSpecPagedQuery_tHeSetItemPaged_nodes,
} from '../../../server/types.generated.ts';
import { withoutNulls } from '../../../server/withoutNulls.ts';
import type { DocumentType } from '../../../session/user.ts';
import { readDateTime, twoDigits, writeDay } from '../../../text/dates.ts';
import { fromNumber } from '../../../text/format.ts';
import { roundToCents } from '../../../text/round.ts';
import { concat, isSameText, truthy } from '../../../text/strings.ts';
import type { TextKey } from '../../../text/texts.ts';
import { toNumber } from '../../../text/typed.ts';
import type { WorkOrder } from '../../editor/workOrder.ts';

export type WorkLine = GetWorkOrderQuery_workOrder_workSpec;

/** A kind of work, from the codebook. */
export type WorkKind = Pick<WorkOrderSpecPagedQuery_tHeSetItemPaged_nodes, 'acIdent' | 'acName'>;

/** A time of day as typed, on a day such as "2026-03-05". Nothing stands for zero. */
export interface TypedTime {
  day: string;
  hours: string;
  minutes: string;
}

/** The work of one person, as it stands in the form. */
export interface WorkEntry {
  work: WorkKind;
  acWorker: string | null;
  /** For whom the form was opened first. Others who did the same only rode along. */
  driver: string | null;
  start: TypedTime;
  end: TypedTime;
  kilometres: string;
  note: string;
}

/** The time of day at which something happened; midnight where that isn't known. */
export function typedTime(moment: Date | undefined, day: string): TypedTime {
  const [hours, minutes] = [moment?.getHours(), moment?.getMinutes()];
  return {
    day,
    hours: hours ? String(hours) : '',
    minutes: minutes ? twoDigits(minutes) : '',
  };
}

const whole = (text: string) => (/^\d+$/.test(text.trim()) ? Number(text) : 0);

export function momentOf({ day, hours, minutes }: TypedTime): Date {
  const date = readDateTime(day);
  date.setHours(whole(hours), whole(minutes));
  return date;
}

/** In minutes; less than none when the end lies before the start. */
export const durationOf = ({ start, end }: Pick<WorkEntry, 'start' | 'end'>) =>
  Math.round((momentOf(end).getTime() - momentOf(start).getTime()) / 60_000);

/** "1 h 05 min" */
export function durationText(duration: number): string {
  const minutes = Math.abs(duration);
  return `${duration < 0 ? '-' : ''}${Math.floor(minutes / 60)} h ${twoDigits(minutes % 60)} min`;
}

type TimeSettings = Pick<DocumentType, 'workOrderSpecificationTimeNotRequired' | 'workOrderSpecificationPrefillTime'>;

export const hasValidDuration = (entry: WorkEntry, type: Pick<TimeSettings, 'workOrderSpecificationTimeNotRequired'>) =>
  !!type.workOrderSpecificationTimeNotRequired || durationOf(entry) >= 1;

export function workProblem(entry: WorkEntry, type: TimeSettings): TextKey | undefined {
  if (!truthy(entry.work.acIdent)) return 'specification_required';
  return hasValidDuration(entry, type) ? undefined : 'enter_a_valid_time';
}

interface NewWork {
  work: WorkKind;
  acWorker: string | null;
  type: TimeSettings;
  workOrder: Pick<WorkOrder, 'workSpec'> | undefined;
  now: Date;
}

/** New work. If the document type says so, it goes on from the latest on the work order until now. */
export function newWork({ work, acWorker, type, workOrder, now }: NewWork): WorkEntry {
  const ends = withoutNulls(workOrder?.workSpec).flatMap(({ adWorkEnd }) => (adWorkEnd ? readDateTime(adWorkEnd).getTime() : []));
  const latest = ends.length ? new Date(Math.max(...ends)) : undefined;
  const day = writeDay(now);
  const isFilledIn = !!type.workOrderSpecificationPrefillTime;
  return {
    work,
    acWorker,
    driver: acWorker,
    start: typedTime(isFilledIn ? latest : undefined, day),
    end: typedTime(isFilledIn ? now : undefined, day),
    kilometres: '',
    note: '',
  };
}

/** A line keeps its day. One that only names a worker gets today's. */
export function workEntry({ acIdent, acName, acWorker, anMileage, _AcNote2, ...line }: WorkLine): WorkEntry {
  const [start, end] = [readDateTime(line.adWorkStart), readDateTime(line.adWorkEnd)];
  const [firstDay, lastDay] = [start ?? end ?? new Date(), end ?? start ?? new Date()];
  return {
    work: { acIdent: acIdent?.trim() ?? null, acName },
    acWorker,
    driver: acWorker,
    start: typedTime(start, writeDay(firstDay)),
    end: typedTime(end, writeDay(lastDay)),
    kilometres: fromNumber(anMileage),
    note: _AcNote2 ?? '',
  };
}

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
