import { expect, test } from 'vitest';
import {
  durationOf,
  durationText,
  kilometresOf,
  newWork,
  onDay,
  sentTimes,
  type TypedTime,
  type WorkEntry,
  type WorkLine,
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
