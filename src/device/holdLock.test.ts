import { expect, test, vi } from 'vitest';
import { holdLock } from './holdLock.ts';

test('a lock that the browser took from a page that was left is held again', async () => {
  const { locks } = navigator;
  const request = vi.spyOn(locks, 'request').mockRejectedValueOnce(new DOMException('The page was left', 'AbortError'));
  const names = async () => (await locks.query()).held?.map(({ name }) => name);
  let release = () => {};
  const held = holdLock(
    'entering',
    { mode: 'shared' },
    () =>
      new Promise<void>((done) => {
        release = done;
      }),
  );
  await vi.waitFor(async () => expect(await names()).toEqual(['entering']));
  release();
  await held;
  expect(await names()).toEqual([]);
  expect(request).toHaveBeenCalledTimes(2);
});
