import { expect, test } from 'vitest';
import { writeDay } from '../../../text/dates.ts';
import { printedIn } from '../../../text/testing.ts';
import {
  durationOf,
  durationText,
  kilometresOf,
  newWork,
  onDay,
  sentTimes,
  type TypedTime,
  unexpectedTimes,
  type WorkEntry,
  type WorkLine,
  withTimes,
  workEntry,
  workProblem,
} from './workEntry.ts';

const day = '2026-03-05';
const time = (text: string): TypedTime => ({ hours: text.split(':')[0] ?? '', minutes: text.split(':')[1] ?? '' });
const local = (text: string) => new Date(text).toISOString();

const travel = { acIdent: 'PUT-0001', acName: 'Dolazak' };
const repair = { acIdent: 'RAD-0101', acName: 'Popravak' };

const entry = (values: Partial<WorkEntry> = {}): WorkEntry => ({
  work: repair,
  acWorker: 'Luka Jurić',
  driver: 'Luka Jurić',
  day,
  start: time('8:00'),
  end: time('9:05'),
  kilometres: '12,5',
  note: '',
  ...values,
});

const line = (values: Partial<WorkLine> = {}) =>
  ({
    ...repair,
    anNo: 1,
    acWorker: 'Luka Jurić ',
    adWorkStart: null,
    adWorkEnd: null,
    anMileage: null,
    _AcNote2: null,
    ...values,
  }) as WorkLine;

test.each([
  ['8:00', '9:05', '1 h 05 min', undefined],
  [':1', '1:01', '1 h 00 min', undefined],
  ['0:00', '8:30', '8 h 30 min', undefined],
  ['22:00', '6:30', '8 h 30 min', undefined],
  ['8:00', '8:00', '0 h 00 min', 'enter_a_valid_time'],
  ['', '12:22', undefined, 'enter_start'],
  ['8:00', '', undefined, 'enter_end'],
])('from %o to %o is %s', (start, end, expected, problem) => {
  const work = entry({ start: time(start), end: time(end) });
  const duration = durationOf(work);
  expect(duration === undefined ? undefined : durationText(duration)).toBe(expected);
  expect(workProblem(work, {} as never)).toBe(problem);
  expect(workProblem(work, { workOrderSpecificationTimeNotRequired: true } as never)).toBeUndefined();
});

test.each([
  ['22:00', '6:30', '2026-03-05T22:00', '2026-03-06T06:30'],
  ['8:00', '', '2026-03-05T08:00', '2026-03-05T08:00'],
  ['', '', '2026-03-05T00:00', '2026-03-05T00:00'],
])('work from %o to %o is sent as %s until %s', (start, end, ...sent) =>
  expect(sentTimes(entry({ start: time(start), end: time(end) }))).toEqual(sent.map(local)),
);

test.each([
  ['2026-12-15T01:40', '22:00', '1:30', '14. 12. 22:00 – 15. 12. 1:30'],
  ['2026-12-15T00:30', '20:00', '23:30', '14. 12. 20:00 – 14. 12. 23:30'],
  ['2026-12-15T00:30', '', '23:30', '14. 12. 23:30'],
  ['2026-12-15T23:30', '22:00', '1:30', '15. 12. 22:00 – 16. 12. 1:30'],
  ['2026-12-15T01:40', '4:40', '5:30', undefined],
  ['2026-12-15T17:10', '17:30', '18:15', undefined],
  ['2026-12-15T01:40', '0:15', '1:30', undefined],
  ['2027-03-28T03:40', '23:00', '3:30', '27. 3. 23:00 – 28. 3. 3:30'],
  ['2027-10-31T00:30', '22:00', '0:15', '30. 10. 22:00 – 31. 10. 0:15'],
  ['2027-01-01T00:30', '20:00', '23:30', '31. 12. 20:00 – 31. 12. 23:30'],
])('at %s, work from %o to %o is asked about as %s', (moment, start, end, question) => {
  const now = new Date(moment);
  const begun = newWork({ work: repair, acWorker: 'AN', type: {} as never, workOrder: undefined, now });
  const named = { ...workEntry(line()), day: writeDay(now) };
  const enter = (work: WorkEntry) => {
    const started = { ...work, ...withTimes(work, { start: time(start) }, now) };
    return { ...started, ...withTimes(started, { end: time(end) }, now) };
  };
  for (const work of [begun, named]) expect(unexpectedTimes(enter(work), now)).toBe(question);
  const chosen = enter({ ...begun, ...onDay(begun, writeDay(now)) });
  expect(chosen.day).toBe(writeDay(now));
});

test.each<[Partial<WorkEntry>, string]>([
  [{ start: time('8:00') }, '1. 3. 8:00 – 2. 3. 6:00'],
  [{ end: time('5:00') }, '1. 3. 22:00 – 2. 3. 5:00'],
])('a night’s work that is corrected to %j is asked about', (times, question) => {
  const night = workEntry(line({ adWorkStart: local('2026-03-01T22:00'), adWorkEnd: local('2026-03-02T06:00') }));
  expect(unexpectedTimes({ ...night, ...withTimes(night, times) })).toBe(question);
});

test('work that needs no times is booked on its day in Croatia, wherever the device is', () => {
  const entry = "{ day: '2026-03-05', start: { hours: '', minutes: '' }, end: { hours: '', minutes: '' } }";
  const days = ['Europe/Zagreb', 'UTC', 'Asia/Shanghai'].map((zone) =>
    printedIn(zone, new URL('./workEntry.ts', import.meta.url), `its.sentTimes(${entry})[0]`),
  );
  expect(days).toEqual(['2026-03-04T23:00:00.000Z', '2026-03-05T00:00:00.000Z', '2026-03-04T23:00:00.000Z']);
});

test('new work goes on from the latest of the same day until now, where the document type says so', () => {
  const ends = ['2026-03-05T10:30', '2026-03-05T12:05', '2026-03-05T15:00', '2026-03-04T17:00'].map((end) =>
    line({ adWorkEnd: local(end) }),
  );
  const now = new Date('2026-03-05T14:40');
  const times = (workSpec: WorkLine[], isFilledIn: boolean) => {
    const type = { workOrderSpecificationPrefillTime: isFilledIn } as never;
    const { start, end } = newWork({ work: repair, acWorker: 'AN', type, workOrder: { workSpec }, now });
    return [start, end];
  };
  expect(times(ends, true)).toEqual([time('12:05'), time('14:40')]);
  expect(times(ends.slice(3), true)).toEqual([time(':'), time('14:40')]);
  const withoutTimes = line({ adWorkEnd: sentTimes(entry({ start: time(''), end: time('') }))[1] });
  expect(times([withoutTimes], true)).toEqual([time(':'), time('14:40')]);
  expect(times(ends, false)).toEqual([time(':'), time(':')]);
});

test('stored times stay to the second, until somebody touches them or chooses another day', () => {
  const stored: [string, string] = [local('2026-03-01T22:00:37'), local('2026-03-02T00:00:12')];
  const work = workEntry(line({ adWorkStart: stored[0], adWorkEnd: stored[1] }));
  expect([work.day, work.end.hours, work.end.minutes, sentTimes(work)]).toEqual(['2026-03-01', '0', '00', stored]);
  expect(sentTimes({ ...work, end: time('1:15') })).toEqual([stored[0], local('2026-03-02T01:15')]);
  expect(sentTimes({ ...work, ...onDay(work, day) })).toEqual([local('2026-03-05T22:00'), local('2026-03-06T00:00')]);
  const [adWorkEnd, adWorkStart] = stored;
  expect(sentTimes(workEntry(line({ adWorkStart, adWorkEnd })))).toEqual([adWorkStart, adWorkEnd]);
});

test.each<[string, Partial<WorkEntry>, Partial<WorkLine> | undefined, number]>([
  ['of travel', { work: travel }, undefined, 12.5],
  ['of a helper who rode along', { work: travel, acWorker: 'Ana' }, undefined, 0],
  ['of other work', {}, undefined, 0],
  ['that the ERP has for other work', {}, { anMileage: 35 }, 35],
  ['of a line that is another’s now', { acWorker: 'Ana' }, { anMileage: 35 }, 0],
])('kilometres %s', (_, values, before, expected) => expect(kilometresOf(entry(values), before && line(before))).toBe(expected));
