import { expect, test, vi } from 'vitest';
import { LocalDataError } from '../../storage/trouble.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { keepSignature } from './signing.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn() }));

test.each([
  ['makes room', [true], true, 2],
  ['closes the question and makes room', [undefined, true], true, 3],
  ['goes on without it', [false], false, 1],
])('a signature that the device has no room for waits until the user %s', async (_, answers, isKept, tries) => {
  for (const answer of answers) vi.mocked(confirm).mockResolvedValueOnce(answer);
  const keep = vi.fn(async () => {});
  for (const _ of answers) keep.mockRejectedValueOnce(new LocalDataError('full'));
  expect(await keepSignature(keep)).toBe(isKept);
  expect(keep).toHaveBeenCalledTimes(tries);
});
