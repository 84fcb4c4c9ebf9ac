/*
 * Turns time spans from the server into whole minutes for the form and into text for the cards.
 */
import { readTimeSpan, twoDigits } from '../../text/dates.ts';

/** In minutes. */
export const minutesOf = (span: string | null | undefined) => Math.trunc(readTimeSpan(span) / 60_000);

/** Hours go on after a day: "26:00:00". */
export function timeSpanText(span: string | null | undefined): string {
  // 93,784 seconds give 26 hours, 3 minutes and 4 seconds: "26:03:04". Just the minutes and
  // seconds wrap at 60.
  const seconds = Math.trunc(readTimeSpan(span) / 1000);
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => twoDigits(Math.trunc(part))).join(':');
}
