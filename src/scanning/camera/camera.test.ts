import { beforeEach, expect, test, vi } from 'vitest';
import { memory } from '../../storage/small/memory.ts';
import { hasHardware } from './camera.ts';

const camera = { kind: 'videoinput' } as MediaDeviceInfo;
const microphone = { kind: 'audioinput' } as MediaDeviceInfo;

beforeEach(() => memory.clear());

test('a device that has only a microphone has no camera', async () => {
  expect(await hasHardware(async () => [microphone])).toBe(false);
});

test('a device that answers at the second question is not asked again', async () => {
  const listDevices = vi.fn(async () => [microphone, camera]).mockRejectedValueOnce(new Error('busy'));
  expect(await hasHardware(listDevices)).toBe(true);
  expect(await hasHardware(listDevices)).toBe(true);
  expect(listDevices).toHaveBeenCalledTimes(2);
});

test('a device that does not answer is asked again the next time', async () => {
  expect(await hasHardware(() => Promise.reject(new Error('busy')))).toBe(false);
  expect(await hasHardware(async () => [camera])).toBe(true);
});
