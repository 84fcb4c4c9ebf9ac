/*
 * Follows one announcement through its delay, during which listeners can still leave or join.
 */
import { expect, test, vi } from 'vitest';
import { announceCodebookChange, onCodebookChange } from './codebookEvents.ts';

test('a change reaches the lists of that codebook that are open, and no others', async () => {
  const [customers, documents, closed, late] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  onCodebookChange('THeSetSubj', customers);
  onCodebookChange('TMnDocuments', documents);
  const close = onCodebookChange('THeSetSubj', closed);
  announceCodebookChange('THeSetSubj');
  close();
  // Joins before the microtasks run, yet stays uncalled: the announcement queued only the
  // listeners present at that moment.
  onCodebookChange('THeSetSubj', late);
  expect(customers).not.toHaveBeenCalled();
  await Promise.resolve();
  expect([customers, documents, closed, late].map((listener) => listener.mock.calls.length)).toEqual([1, 0, 0, 0]);
});
