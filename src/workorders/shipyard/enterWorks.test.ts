import { expect, test, vi } from 'vitest';
import { http } from '../../server/transport.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { saveWork } from './enterWorks.ts';
import type { JobWork } from './jobs.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn() }));
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn() }));

const entered = { date: '2026-03-05T00:00:00Z', time: 'PT1H', note: '', materialUsages: [] };

test.each([
  ['a new work without a connection', 0, false, 'check_your_internet_connection'],
  ['a new work whose answer got lost', 0, true, 'may_be_done_already'],
  ['a changed work that was not sent yet', 7, true, 'vamo_server_not_reachable'],
] as const)('the technician reads once what became of %s', async (_, id, onLine, message) => {
  vi.clearAllMocks();
  vi.stubGlobal('navigator', { onLine });
  http.send = () => Promise.reject(new TypeError('Failed to fetch'));
  expect(await saveWork({ id, workOrderItemId: 1 } as JobWork, entered, 'a-form')).toBe(false);
  expect(vi.mocked(showError).mock.calls).toEqual([[byKey(message)]]);
});
