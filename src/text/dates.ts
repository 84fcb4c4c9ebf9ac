const second = 1000;
const minute = 60 * second;
const hour = 60 * minute;
const day = 24 * hour;
const week = 7 * day;

const dateTime = /^(\d{4})-?(\d\d)-?(\d\d)(?:[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(Z|[+-]\d\d(?::?\d\d)?)?)?$/;

/**
 * Records keep their date-times as the server's text; this reads one to compute with it. Without a zone it is local time. A text that is no
 * date throws.
 */
export function readDateTime(text: string): Date;
export function readDateTime(text: string | null | undefined): Date | undefined;
export function readDateTime(text: string | null | undefined) {
  if (text == null) return;
  const [, year, month, dayOfMonth, time = '00:00', zone = ''] = dateTime.exec(text) ?? [];
  const offset = zone.replace(/^([+-]\d\d):?(\d\d)?$/, (_, hours, minutes = '00') => `${hours}:${minutes}`);
  const date = new Date(`${year}-${month}-${dayOfMonth}T${time}${offset}`);
  if (Number.isNaN(date.getTime())) throw new RangeError(`Not a date: ${text}`);
  return date;
}

export function isDate(value: unknown): value is string {
  try {
    return typeof value === 'string' && !!readDateTime(value);
  } catch {
    return false;
  }
}

/** The server's text of a date-time: local time and how far it is from UTC. */
export function writeDateTime(date: Date): string {
  const offset = -Math.trunc(date.getTimezoneOffset());
  const local = new Date(date.getTime() + offset * minute).toISOString().slice(0, -1);
  const hours = Math.trunc(Math.abs(offset) / 60);
  return `${local}${offset < 0 ? '-' : '+'}${twoDigits(hours)}:${twoDigits(Math.abs(offset) % 60)}`;
}

/** Local time without a zone, for days that stay the same day wherever the device is. */
export const writeLocalDateTime = (date: Date) => writeDateTime(date).slice(0, -'+00:00'.length);

/** Its day alone, as a date field has it: "2026-03-05". */
export const writeDay = (date: Date) => writeLocalDateTime(date).slice(0, 10);

const timeSpan =
  /^([-+]?)P(?:[-+\d.,]*Y)?(?:[-+\d.,]*M)?(?:([-+\d.,]*)W)?(?:([-+\d.,]*)D)?(?:T(?:([-+\d.,]*)H)?(?:([-+\d.,]*)M)?(?:([-+\d.,]*)S)?)?$/;
const timeSpanUnits = [week, day, hour, minute, second];

/** Milliseconds of a time span such as P1DT2H30M; none when it can't be read. Years and months have no fixed length and don't count. */
export function readTimeSpan(text: string | null | undefined): number {
  const [, sign, ...parts] = timeSpan.exec(text ?? '') ?? [];
  const length = timeSpanUnits.reduce((sum, unit, index) => sum + unit * (Number(parts[index]?.replace(',', '.')) || 0), 0);
  return Math.round(sign === '-' ? -length : length);
}

/** The server's text of a time span given in milliseconds; fractions of a second are dropped. */
export function writeTimeSpan(milliseconds: number): string {
  let rest = milliseconds;
  const [weeks, days, hours, minutes, seconds] = timeSpanUnits.map((unit) => {
    const whole = Math.trunc(rest / unit);
    rest -= whole * unit;
    return whole;
  });
  return `P${weeks}W${days}DT${hours}H${minutes}M${seconds}S`;
}

export const isMidnight = (date: Date) => !date.getHours() && !date.getMinutes() && !date.getSeconds() && !date.getMilliseconds();

/** The beginning of a day, or of the day that is so much later. Some days have 23 or 25 hours. */
export const startOfDay = (date: Date, daysLater = 0) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater);

export const lastDayOfMonth = (date: Date) => new Date(date.getFullYear(), date.getMonth() + 1, 0);

export const twoDigits = (value: number) => String(value).padStart(2, '0');
