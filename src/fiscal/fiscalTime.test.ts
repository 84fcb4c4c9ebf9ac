import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';

/** What a device prints that keeps the time of another country. */
function printedIn(zone: string, code: string): string {
  const script = `import { fiscalDay, inUtc, onFiscalClock } from '${new URL('./fiscalTime.ts', import.meta.url)}'; console.log(${code});`;
  const env = { ...process.env, TZ: zone };
  return execFileSync(process.execPath, ['--input-type=module', '-e', script], { env, encoding: 'utf8' }).trim();
}

test.each(['UTC', 'Asia/Shanghai', 'Europe/Zagreb'])('a till that keeps the time of %s prints the time and day of Croatia', (zone) => {
  const newYear = "new Date('2026-12-31T23:14:05Z')";
  const printed = printedIn(zone, `onFiscalClock(${newYear}).toString().slice(0, 24), fiscalDay(${newYear}).getFullYear()`);
  expect(printed).toBe('Fri Jan 01 2027 00:14:05 2027');
});

test.each([
  ['Europe/Zagreb', '2026-12-31T23:00:00.000Z', '2027-07-14T22:00:00.000Z'],
  ['Asia/Shanghai', '2026-12-31T23:00:00.000Z', '2027-07-14T22:00:00.000Z'],
  ['UTC', '2027-01-01T00:00:00.000Z', '2027-07-15T00:00:00.000Z'],
])('a day that is sent from a device with the time of %s is the same day in Croatia', (zone, winter, summer) => {
  const sent = printedIn(zone, "inUtc('2027-01-01'), inUtc('2027-07-15T00:00:00.000'), inUtc('2027-07-15T10:30:00Z')");
  expect(sent.split(' ')).toEqual([winter, summer, '2027-07-15T10:30:00.000Z']);
});
