/** The moment so many days after a day (before it when negative), at an hour of the working day. */
export function dayAt(day: Date, days: number, hour = 0, minute = 0): string {
  const moment = new Date(day);
  moment.setDate(moment.getDate() + days);
  moment.setHours(hour, minute, 0, 0);
  return moment.toISOString();
}

/** When somebody entered a document on such a day: today, that was before now. */
export const enteredAt = (day: Date, days: number, hour: number, minute: number): string =>
  new Date(Math.min(Date.parse(dayAt(day, days, hour, minute)), Date.now())).toISOString();

/** The same moment so many days later. */
export const daysAfter = (moment: string, days: number): string => new Date(Date.parse(moment) + days * 86_400_000).toISOString();
