import { dprint } from '../../reports/log.ts';
import { inTime } from '../../server/inTime.ts';
import { memory } from '../../storage/small/memory.ts';

/** A place on the map, in degrees. */
export interface Position {
  longitude: number;
  latitude: number;
}

/** In milliseconds: work isn't held up by a device that doesn't know where it is. */
const patience = 1000;

/** In milliseconds: some web views never ask the user, and never answer. */
const decision = 30_000;

/**
 * The position of the device, as far as it is known at once; nothing when the app may not know it. With `mayAsk`, users who haven't decided
 * about that yet are asked now.
 */
export async function lastKnownPosition({ mayAsk = false } = {}): Promise<Position | undefined> {
  const permission = await permissionState();
  if (permission !== 'granted' && !(mayAsk && permission === 'prompt')) return;
  const known = memory.get('last-known-position');
  if (known) return known;
  const limits = { maximumAge: Number.POSITIVE_INFINITY, timeout: patience };
  const found = new Promise<Position | undefined>((resolve) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(remember(coords)),
      (error) => resolve(unknown(error)),
      limits,
    );
  });
  return inTime(found, permission === 'granted' ? 2 * patience : decision);
}

/** Keeps the last known position fresh until the answer is called. It never asks for permission. */
export function followPosition(): () => void {
  let watch: number | undefined;
  let isWanted = true;
  void permissionState().then((permission) => {
    if (isWanted && permission === 'granted') watch = navigator.geolocation.watchPosition(({ coords }) => remember(coords), unknown);
  });
  return () => {
    isWanted = false;
    if (watch !== undefined) navigator.geolocation.clearWatch(watch);
  };
}

/** A browser asks by itself when somebody wants the position, so this comes first. */
async function permissionState(): Promise<PermissionState> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state;
  } catch (error) {
    dprint('No location on this device', error);
    return 'denied';
  }
}

function remember({ longitude, latitude }: Position): Position {
  const position = { longitude, latitude };
  memory.set('last-known-position', position);
  return position;
}

const unknown = (error: unknown) => void dprint('Position unknown', error);
