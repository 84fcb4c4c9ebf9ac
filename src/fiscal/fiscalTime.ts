import { isMidnight, readDateTime, startOfDay } from '../text/dates.ts';

const clock = new Intl.DateTimeFormat('en-GB', {
  timeZone: 'Europe/Zagreb',
  hourCycle: 'h23',
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
});

/** The parts of a time as the tax authority's clock shows it, wherever the device is. */
export const zagrebTime = (moment: Date) =>
  Object.fromEntries(clock.formatToParts(moment).map(({ type, value }) => [type, value])) as Record<
    'year' | 'month' | 'day' | 'hour' | 'minute' | 'second',
    string
  >;

/** That moment as a local time that reads as the tax authority's clock does. A till may keep the time of another country. */
export function onFiscalClock(moment: Date): Date {
  const { year, month, day, hour, minute, second } = zagrebTime(moment);
  return new Date(Number(year), Number(month) - 1, Number(day), Number(hour), Number(minute), Number(second));
}

/** The day of that moment in Croatia. The numbers of documents begin anew with its year, also where the device keeps another time. */
export const fiscalDay = (moment: Date): Date => startOfDay(onFiscalClock(moment));

/**
 * The server's text of a day, or of a moment. The day's first moment may still be the day before in Croatia, where the company keeps its books: then it
 * is the first one that lies on this day in both countries.
 */
export function inUtc(text: string): string {
  const date = readDateTime(text);
  if (!isMidnight(date)) return date.toISOString();
  const midnight = new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()));
  const inCroatia = midnight.getTime() - Number(zagrebTime(midnight).hour) * 60 * 60_000;
  return new Date(Math.max(date.getTime(), inCroatia)).toISOString();
}

/** The time for a bill. It has no fractions of a second: what is printed is what the protective code was made of. */
export const fiscalNow = () => new Date(Math.floor(Date.now() / 1000) * 1000);
