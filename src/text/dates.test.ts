import { afterEach, describe, expect, test, vi } from 'vitest';
import { isMidnight, lastDayOfMonth, readDateTime, readTimeSpan, writeDateTime, writeTimeSpan } from './dates.ts';

const minutes = (count: number) => count * 60_000;
const days = (count: number) => count * minutes(24 * 60);

describe('date-times of the server', () => {
  test.each([
    ['2026-03-05T07:04:09.123Z', '2026-03-05T07:04:09.123Z'],
    ['2026-03-05T07:04:09+0200', '2026-03-05T05:04:09.000Z'],
    ['2026-03-05T07:04:09.1234567+02:00', '2026-03-05T05:04:09.123Z'],
    // Without a zone: Croatian time, in winter and in summer.
    ['2026-03-05T07:04:09', '2026-03-05T06:04:09.000Z'],
    ['2026-07-05 07:04', '2026-07-05T05:04:00.000Z'],
    ['2026-03-05', '2026-03-04T23:00:00.000Z'],
    ['20260305', '2026-03-04T23:00:00.000Z'],
  ])('%s is read as %s', (text, moment) => expect(readDateTime(text).toISOString()).toBe(moment));

  test('what is no date is an error, and nothing stays nothing', () => {
    expect(() => readDateTime('05. 03. 2026.')).toThrow('Not a date: 05. 03. 2026.');
    expect(() => readDateTime('2026-13-05')).toThrow();
    expect(readDateTime(null)).toBeUndefined();
  });

  afterEach(() => vi.restoreAllMocks());

  test.each([
    ['Zagreb', -120, '2026-07-05T09:30:00.000+02:00'],
    ['Reykjavik', 0, '2026-07-05T07:30:00.000+00:00'],
    ['Kolkata', -330, '2026-07-05T13:00:00.000+05:30'],
    ["St. John's", 150, '2026-07-05T05:00:00.000-02:30'],
  ])('in %s (%d minutes to UTC) the same moment is written as %s', (_, offset, text) => {
    vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(offset);
    expect(writeDateTime(new Date('2026-07-05T07:30:00Z'))).toBe(text);
  });
});

describe('time spans of the server', () => {
  test.each([
    [days(10) + minutes(180) + 5900, 'P1W3DT3H0M5S'],
    [minutes(90), 'P0W0DT1H30M0S'],
    [0, 'P0W0DT0H0M0S'],
    [minutes(-90), 'P0W0DT-1H-30M0S'],
  ])('%d milliseconds are written as %s', (length, text) => {
    expect(writeTimeSpan(length)).toBe(text);
    expect(readTimeSpan(text)).toBe(Math.trunc(length / 1000) * 1000);
  });

  test.each([
    ['P1W2D', days(9)],
    ['PT1H30M', minutes(90)],
    ['-PT1,5H', minutes(-90)],
    // A month is no number of minutes.
    ['P1MT5M', minutes(5)],
    ['1:30', 0],
    [null, 0],
  ])('%s is read as %d milliseconds', (text, length) => expect(readTimeSpan(text)).toBe(length));
});

test('midnight and the end of a month', () => {
  expect(isMidnight(new Date(2026, 2, 5))).toBe(true);
  expect(isMidnight(new Date(2026, 2, 5, 0, 0, 0, 1))).toBe(false);
  expect(lastDayOfMonth(new Date(2028, 1, 3, 15))).toEqual(new Date(2028, 1, 29));
  expect(lastDayOfMonth(new Date(2026, 11, 31))).toEqual(new Date(2026, 11, 31));
});
