import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { memory } from '../../storage/small/memory.ts';
import { lastKnownPosition } from './position.ts';

const zagreb = { longitude: 15.97, latitude: 45.81 };

/** A device whose user has decided so, and how often it was asked where it is. */
function deviceWith(state: PermissionState, position?: typeof zagreb) {
  const getCurrentPosition = vi.fn((found: (position: object) => void, failed: (error: unknown) => void) =>
    position ? found({ coords: position }) : failed(new Error('unknown')),
  );
  vi.stubGlobal('navigator', { permissions: { query: async () => ({ state }) }, geolocation: { getCurrentPosition } });
  return getCurrentPosition;
}

beforeEach(() => memory.clear());
afterEach(() => void vi.unstubAllGlobals());

test.each<[PermissionState, boolean, typeof zagreb | undefined]>([
  ['granted', false, zagreb],
  ['prompt', true, zagreb],
  ['prompt', false, undefined],
  ['denied', true, undefined],
])('with permission %o (may ask: %o) the device tells %o', async (state, mayAsk, expected) => {
  const asked = deviceWith(state, zagreb);
  expect(await lastKnownPosition({ mayAsk })).toEqual(expected);
  expect(asked).toHaveBeenCalledTimes(expected ? 1 : 0);
});

test('a place that was known once is told at once, and an unknown one holds nothing up', async () => {
  deviceWith('granted');
  expect(await lastKnownPosition()).toBeUndefined();
  deviceWith('granted', zagreb);
  await lastKnownPosition();
  const asked = deviceWith('granted');
  expect([await lastKnownPosition(), asked.mock.calls.length]).toEqual([zagreb, 0]);
});
