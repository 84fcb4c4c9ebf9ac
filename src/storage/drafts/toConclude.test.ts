/*
 * Checks the clearing up that goes with each new note: one that is older than a day goes when no
 * draft has its key.
 */
import { expect, test, vi } from 'vitest';
import { openTestData } from '../testing.ts';
import { putText, selectEntries } from './keyValues.ts';
import { noteToConclude } from './toConclude.ts';

test('only documents that are still there are remembered, and one that was just begun', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { db } = await openTestData();
  await putText(db, { context: 'generic_documents', key: 'kept' }, '{}');
  for (const key of ['kept', 'concluded']) await noteToConclude({ key });
  // Two days later, 'concluded' is too old and has no draft; 'kept' has one.
  vi.setSystemTime(Date.now() + 48 * 60 * 60_000);
  await noteToConclude({ key: 'just begun' });
  vi.useRealTimers();
  expect((await selectEntries(db, { context: 'to_conclude' }).execute()).map(({ key }) => key)).toEqual(['kept', 'just begun']);
});
