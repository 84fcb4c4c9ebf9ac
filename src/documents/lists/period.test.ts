import { expect, test, vi } from 'vitest';
import { showFormDialog } from '../../ui/dialogs/formDialog.tsx';
import { choosableDays, period, periodFilters } from './period.tsx';
import { listOf } from './testing.ts';

vi.mock('../../ui/dialogs/formDialog.tsx', () => ({ showFormDialog: vi.fn() }));

test('in January one can choose December, and always what is chosen already', () => {
  const now = new Date(2026, 0, 5, 10);
  expect(choosableDays({ fromDate: undefined, toDate: undefined }, now)).toEqual({ earliest: '2025-01-01', latest: '2026-01-15' });
  const chosen = { fromDate: new Date(2023, 4, 1), toDate: new Date(2026, 2, 31, 23, 59) };
  expect(choosableDays(chosen, now)).toEqual({ earliest: '2023-05-01', latest: '2026-03-31' });
});

test('a period covers its last day whole, also one of 25 hours, and can be open', () => {
  expect(period({ from: '2026-10-24', until: '2026-10-25' })).toEqual({
    fromDate: new Date(2026, 9, 24),
    toDate: new Date(2026, 9, 25, 23, 59, 59, 999),
  });
  expect(period({ from: '', until: '' })).toEqual({ fromDate: undefined, toDate: undefined });
});

test.each([
  ['2026-03-05', true],
  ['2026-03-04', false],
])('who has looked at other days and goes back to those until %s sees those to come: %s', async (until, goesOn) => {
  vi.mocked(showFormDialog).mockResolvedValue({ from: until, until });
  const { toDate } = periodFilters(listOf({ dateFilterType: 'TODAY' }));
  const chosen = await toDate.choose?.({ fromDate: new Date(2026, 2, 3), toDate: new Date(2026, 2, 3) });
  expect(chosen?.toDate === toDate.default).toBe(goesOn);
});
