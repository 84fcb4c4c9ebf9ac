import { beforeEach, expect, test, vi } from 'vitest';
import { showError } from '../ui/dialogs/messages.tsx';
import { lookUps } from './lookUps.ts';

vi.mock('../text/texts.ts', () => ({ byKey: (...words: string[]) => words.join(' ') }));
vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: vi.fn() }));
beforeEach(() => void vi.mocked(showError).mockClear());

const told = () => vi.mocked(showError).mock.calls.flat().join();

test('the user goes on when all scanned codes have taken effect', async () => {
  const scans = lookUps();
  const [first, second] = ['111', '222'].map(scans.begin) as [{ code: string }, { code: string }];
  const settled = scans.settle();
  expect(scans.end(first)).toBe(true);
  scans.refuse(first);
  expect(scans.end(second)).toBe(true);
  expect(await settled).toBe(true);
  expect(told()).toContain('111');
  expect(told()).not.toContain('222');
});

test('the user waits for three seconds, and then reads which codes are missing; later they lead to nothing', async () => {
  vi.useFakeTimers();
  const scans = lookUps();
  const slow = scans.begin('111');
  const settled = scans.settle();
  await vi.advanceTimersByTimeAsync(2900);
  expect(told()).toBe('');
  await vi.advanceTimersByTimeAsync(200);
  vi.useRealTimers();
  expect(await settled).toBe(true);
  expect(told()).toContain('111');
  expect(scans.end(slow)).toBe(false);
});

test('a code that wants a quantity from the user comes first', async () => {
  const scans = lookUps();
  const code = scans.begin('111');
  const settled = scans.settle();
  scans.end(code);
  scans.interrupt();
  expect(await settled).toBe(false);
});
