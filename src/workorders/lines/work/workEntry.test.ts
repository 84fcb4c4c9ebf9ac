import { expect, test } from 'vitest';
import {
  durationOf,
  durationText,
  kilometresOf,
  momentOf,
  newWork,
  type TypedTime,
  type WorkEntry,
  type WorkLine,
  workEntry,
  workProblem,
} from './workEntry.ts';

const day = '2026-03-05';
const time = (text: string, on = day): TypedTime => ({ day: on, hours: text.split(':')[0] ?? '', minutes: text.split(':')[1] ?? '' });
const local = (text: string) => new Date(text).toISOString();

const travel = { acIdent: 'PUT-0001', acName: 'Dolazak' };
const repair = { acIdent: 'RAD-0101', acName: 'Popravak' };

const entry = (values: Partial<WorkEntry> = {}): WorkEntry => ({
  work: repair,
  acWorker: 'Luka Jurić',
  driver: 'Luka Jurić',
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
  ['10:00', '9:30', '-0 h 30 min', 'enter_a_valid_time'],
  ['', '', '0 h 00 min', 'enter_a_valid_time'],
])('from %o to %o is %s', (start, end, duration, problem) => {
  const work = entry({ start: time(start), end: time(end) });
  expect(durationText(durationOf(work))).toBe(duration);
  expect(workProblem(work, {} as never)).toBe(problem);
  expect(workProblem(work, { workOrderSpecificationTimeNotRequired: true } as never)).toBeUndefined();
});

test('new work goes on from the latest until now, where the document type says so', () => {
  const ends = ['2026-03-05T10:30', '2026-03-05T12:05', '2026-03-04T17:00'].map((end) => line({ adWorkEnd: local(end) }));
  const now = new Date('2026-03-05T14:40');
  const times = (workSpec: WorkLine[], isFilledIn: boolean) => {
    const type = { workOrderSpecificationPrefillTime: isFilledIn } as never;
    const { start, end } = newWork({ work: repair, acWorker: 'AN', type, workOrder: { workSpec }, now });
    return [start, end];
  };
  expect(times(ends, true)).toEqual([time('12:05'), time('14:40')]);
  expect(times([], true)).toEqual([time(':'), time('14:40')]);
  expect(times(ends, false)).toEqual([time(':'), time(':')]);
});

test('a changed line keeps its day, also when the work went on past midnight', () => {
  const [adWorkStart, adWorkEnd] = [local('2026-03-01T22:00'), local('2026-03-02T01:30')];
  const work = workEntry(line({ adWorkStart, adWorkEnd }));
  expect([work.start, work.end].map((typed) => momentOf(typed).toISOString())).toEqual([adWorkStart, adWorkEnd]);
});

test.each<[string, Partial<WorkEntry>, Partial<WorkLine> | undefined, number]>([
  ['of travel', { work: travel }, undefined, 12.5],
  ['of a helper who rode along', { work: travel, acWorker: 'Ana' }, undefined, 0],
  ['of other work', {}, undefined, 0],
  ['that the ERP has for other work', {}, { anMileage: 35 }, 35],
  ['of a line that is another’s now', { acWorker: 'Ana' }, { anMileage: 35 }, 0],
])('kilometres %s', (_, values, before, expected) => expect(kilometresOf(entry(values), before && line(before))).toBe(expected));
