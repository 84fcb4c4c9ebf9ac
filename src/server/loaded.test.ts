import { expect, test } from 'vitest';
import { startWith } from '../ui/navigation.tsx';
import { loadedHere } from './loaded.ts';

test('what was loaded to be shown is there only for who still is where they asked for it', async () => {
  const load = async () => 'ways of delivery';
  expect(await loadedHere(load)).toBe('ways of delivery');
  const answer = loadedHere(load);
  void startWith('login');
  expect(await answer).toBeUndefined();
});
