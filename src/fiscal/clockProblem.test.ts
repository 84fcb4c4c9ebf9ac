import { expect, test, vi } from 'vitest';
import { noteServerTime } from '../server/serverTime.ts';
import { preferences } from '../storage/small/preferences.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { clockProblem } from './clockProblem.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn() }));

test.each([
  ['2026-12-31T12:04:00Z', undefined, 0],
  ['2026-12-31T12:06:00Z', undefined, 1],
  ['2026-06-12T12:00:00Z', undefined, 1],
  // One clock is ahead at New Year.
  ['2027-01-01T08:00:00Z', undefined, 1],
  ['2025-06-12T12:00:00Z', 'clock_has_another_year', 0],
  ['2027-01-02T12:00:00Z', 'clock_has_another_year', 0],
])('at noon on New Year’s Eve, a device that says %s: %s', async (here, problem, times) => {
  vi.useFakeTimers({ now: new Date(here), toFake: ['Date'] });
  preferences.set('clockToldOn', undefined);
  vi.mocked(showInfo).mockClear();
  noteServerTime(new Response(null, { headers: { Date: 'Thu, 31 Dec 2026 12:00:00 GMT' } }));
  for (const _ of ['first bill', 'second bill']) expect(await clockProblem()).toBe(problem);
  expect(showInfo).toHaveBeenCalledTimes(times);
  vi.useRealTimers();
});

test('who has set the clock right can issue bills at once, also without a connection', async () => {
  vi.useFakeTimers({ now: new Date('2025-06-12T12:00:00Z'), toFake: ['Date'] });
  noteServerTime(new Response(null, { headers: { Date: 'Thu, 31 Dec 2026 12:00:00 GMT' } }));
  expect(await clockProblem()).toBe('clock_has_another_year');
  vi.setSystemTime(new Date('2026-12-31T12:01:00Z'));
  expect(await clockProblem()).toBeUndefined();
  vi.useRealTimers();
});
