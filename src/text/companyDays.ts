import { isMidnight, readDateTime } from './dates.ts';

// The company keeps its books in Croatia, and its days begin at midnight there. A device may keep the time of another country.

/** Made when a day is first read: on a weak phone that takes a tenth of a second, which the sign-in page can do without. */
let clock: Intl.DateTimeFormat | undefined;

const makeClock = () =>
  new Intl.DateTimeFormat('en-GB', {
    timeZone: 'Europe/Zagreb',
    hourCycle: 'h23',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    second: '2-digit',
  });

/** The parts of a time as clocks in Croatia show it, wherever the device is. */
export function zagrebTime(moment: Date): Record<'year' | 'month' | 'day' | 'hour' | 'minute' | 'second', string> {
  clock ??= makeClock();
  return Object.fromEntries(clock.formatToParts(moment).map(({ type, value }) => [type, value])) as ReturnType<typeof zagrebTime>;
}

/** In milliseconds. */
const hour = 60 * 60_000;

/** Reads a date of which only the day counts. Where the device is, the company's day may have begun the evening before. */
export function readDay(text: string): Date {
  const date = readDateTime(text);
  if (isMidnight(date) || date.getTime() % hour || zagrebTime(date).hour !== '00') return date;
  const later = new Date(date.getTime() + 2 * hour);
  return new Date(later.getUTCFullYear(), later.getUTCMonth(), later.getUTCDate());
}

/** The moment at which this day began in Croatia. Whoever asks what was agreed for a day asks for that one: agreements hold on whole days. */
export function startOfCompanyDay(moment = new Date()): string {
  const { year, month, day } = zagrebTime(moment);
  return midnightInCroatia(Number(year), Number(month) - 1, Number(day)).toISOString();
}

function midnightInCroatia(year: number, month: number, day: number): Date {
  const midnight = new Date(Date.UTC(year, month, day));
  return new Date(midnight.getTime() - Number(zagrebTime(midnight).hour) * hour);
}

/**
 * The server's text of a day, or of a moment. The day's first moment may still be the day before in Croatia: then it is the first one that lies on this
 * day in both countries.
 */
export function inUtc(text: string): string {
  const date = readDateTime(text);
  if (!isMidnight(date)) return date.toISOString();
  const inCroatia = midnightInCroatia(date.getFullYear(), date.getMonth(), date.getDate());
  return new Date(Math.max(date.getTime(), inCroatia.getTime())).toISOString();
}
