import { expect, test } from 'vitest';
import { printedIn } from './testing.ts';

const here = new URL('./companyDays.ts', import.meta.url);

test.each([
  ['Europe/Zagreb', '2026-12-31T23:00:00.000Z', '2027-07-14T22:00:00.000Z'],
  ['Asia/Shanghai', '2026-12-31T23:00:00.000Z', '2027-07-14T22:00:00.000Z'],
  ['UTC', '2027-01-01T00:00:00.000Z', '2027-07-15T00:00:00.000Z'],
])('a day that is sent from a device with the time of %s is the same day in Croatia', (zone, winter, summer) => {
  const sent = printedIn(zone, here, "its.inUtc('2027-01-01'), its.inUtc('2027-07-15T00:00:00.000'), its.inUtc('2027-07-15T10:30:00Z')");
  expect(sent.split(' ')).toEqual([winter, summer, '2027-07-15T10:30:00.000Z']);
});

test.each([
  ['2026-12-31T22:59:59Z', '2026-12-30T23:00:00.000Z'],
  ['2026-12-31T23:00:00Z', '2026-12-31T23:00:00.000Z'],
  ['2027-03-28T12:00:00Z', '2027-03-27T23:00:00.000Z'],
  ['2027-10-31T12:00:00Z', '2027-10-30T22:00:00.000Z'],
])('at %s the company’s day has lasted since %s, also on the days on which clocks are set', (moment, start) => {
  const begun = ['Europe/Zagreb', 'Asia/Shanghai'].map((zone) => printedIn(zone, here, `its.startOfCompanyDay(new Date('${moment}'))`));
  expect(begun).toEqual([start, start]);
});
