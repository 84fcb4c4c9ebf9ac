import { beforeEach, expect, test, vi } from 'vitest';
import { getText, putText } from '../drafts/keyValues.ts';
import { openTestData } from '../testing.ts';
import { importDatabase } from './importDatabase.ts';

const dialogs = vi.hoisted(() => ({ confirm: vi.fn(), showError: vi.fn() }));
vi.mock('../../ui/dialogs/messages.tsx', () => dialogs);
beforeEach(() => {
  dialogs.confirm.mockReset().mockResolvedValue(true);
  dialogs.showError.mockReset().mockResolvedValue(undefined);
});

const place = { context: 'orders', key: 'a' } as const;

async function fileWith(text: string) {
  const data = await openTestData();
  await putText(data.db, place, text);
  return new Blob([await data.read()]);
}

test('after a yes, the documents of the file are there', async () => {
  const file = await fileWith('{"from":"file"}');
  const { db } = await openTestData();
  await putText(db, place, '{"from":"here"}');
  expect(await importDatabase(file)).toBe(true);
  expect(await getText(db, place)).toBe('{"from":"file"}');
});

test.each([
  { case: 'the user says no', answer: false, here: '{}', asked: 1, told: 0 },
  { case: 'a finished document waits for the server', answer: true, here: '{"isUnsavedButFinalized":true}', asked: 0, told: 1 },
  { case: 'the file is something else', answer: true, here: '{}', file: 'PDF', asked: 0, told: 1 },
])('nothing changes when $case', async ({ answer, here, file, asked, told }) => {
  const picked = file ? new Blob([file]) : await fileWith('{"from":"file"}');
  const { db } = await openTestData();
  await putText(db, place, here);
  dialogs.confirm.mockResolvedValue(answer);
  expect(await importDatabase(picked)).toBe(false);
  expect(await getText(db, place)).toBe(here);
  expect([dialogs.confirm.mock.calls.length, dialogs.showError.mock.calls.length]).toEqual([asked, told]);
});
