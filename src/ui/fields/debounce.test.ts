/*
 * Drives `debounceSearch` with fake timers and collects its reports in a list, so that pauses are
 * exact and need no waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { debounceSearch } from './debounce.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function search() {
  const heard: string[] = [];
  return { heard, ...debounceSearch((text) => heard.push(text)) };
}

test('a text is reported once, when typing pauses', () => {
  const { heard, searchFor } = search();
  for (const text of ['k', 'ka', 'kav']) {
    searchFor(text);
    vi.advanceTimersByTime(100);
  }
  // The last key came at 200 ms and the loop ended at 300. This leads to 499, one short of the
  // full pause of 300 after that key.
  vi.advanceTimersByTime(199);
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(heard).toEqual(['kav']);
});

test('clearing is reported at once, and nothing comes after it', () => {
  const { heard, searchFor, clearSearch } = search();
  searchFor('kava');
  vi.advanceTimersByTime(100);
  clearSearch();
  // Would deliver "kava" after the empty text if its timer were still pending.
  vi.runAllTimers();
  expect(heard).toEqual(['']);
});

test('a page that closed hears nothing more', () => {
  const { heard, searchFor, cancel } = search();
  searchFor('kava');
  cancel();
  vi.runAllTimers();
  expect(heard).toEqual([]);
});
