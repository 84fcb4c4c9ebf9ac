import { isDate, readDateTime, writeLocalDateTime } from '../../text/dates.ts';
import type { NewLine } from './draftLine.ts';

const firstActivity = '_documentItemActivityTimestamp';

/** When a line was last scanned; when it was entered, if nobody scanned it. */
export const activityTime = (line: NewLine): Date | undefined => lastScan(line) ?? timeOfEntry(line);

/** Keeps with a line when it came into the document. */
export function withActivityTime<T extends NewLine>(line: T, now: Date): T {
  if (timeOfEntry(line)) return line;
  return { ...line, extra: { ...line.extra, [firstActivity]: writeLocalDateTime(lastScan(line) ?? now) } };
}

function lastScan({ entered }: NewLine) {
  const times = entered.scans?.map(({ scanDate }) => readDateTime(scanDate).getTime());
  return times?.length ? new Date(Math.max(...times)) : undefined;
}

function timeOfEntry({ extra }: NewLine) {
  const time = extra?.[firstActivity];
  return isDate(time) ? readDateTime(time) : undefined;
}
