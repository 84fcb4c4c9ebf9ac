import { expect, test } from 'vitest';
import { printedIn } from '../text/testing.ts';

test.each(['UTC', 'Asia/Shanghai', 'Europe/Zagreb'])('a till that keeps the time of %s prints the time and day of Croatia', (zone) => {
  const newYear = "new Date('2026-12-31T23:14:05Z')";
  const code = `its.onFiscalClock(${newYear}).toString().slice(0, 24), its.fiscalDay(${newYear}).getFullYear()`;
  const printed = printedIn(zone, new URL('./fiscalTime.ts', import.meta.url), code);
  expect(printed).toBe('Fri Jan 01 2027 00:14:05 2027');
});
