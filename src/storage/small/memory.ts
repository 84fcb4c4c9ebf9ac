import { dprint } from '../../reports/log.ts';

/** Values that many parts of the app share while it runs. None is written to the device; signing out empties them. */
interface Remembered {
  auth_token: string;
  UserDomain: string;
  basePath: string;
  AppDetails: AppDetails;
  has_camera: boolean;
  /** The token by which the card terminal knows the user's company. */
  cardToken: { idToken: string; expiresAtUtc: string };
  /** The last position that the device knew, in degrees. */
  'last-known-position': { longitude: number; latitude: number };
  /** Selections of master/detail frames, search texts of pickers: keys that their pages make. */
  [key: string]: unknown;
}

export interface AppDetails {
  mobileOsType: string;
  mobileAppVersion: string;
  deviceIdentifier: string;
}

const values = new Map<string, unknown>();
const listeners = new Map<string, Set<(value: unknown) => void>>();

export const memory = {
  get<K extends keyof Remembered>(key: K): Remembered[K] | undefined {
    return values.get(String(key)) as Remembered[K] | undefined;
  },

  set<K extends keyof Remembered>(key: K, value: Remembered[K] | undefined) {
    const name = String(key);
    const previous = values.get(name);
    values.set(name, value);
    if (Object.is(previous, value)) return;
    if (name !== 'auth_token') dprint(`MemoryCache: ${name} changed from`, previous, 'to', value);
    for (const listener of listeners.get(name) ?? []) listener(value);
  },

  /** Calls back on every later change; answers the way to stop it. */
  subscribe<K extends keyof Remembered>(key: K, listener: (value: Remembered[K] | undefined) => void): () => void {
    const name = String(key);
    const set = listeners.get(name) ?? new Set();
    listeners.set(name, set.add(listener as (value: unknown) => void));
    return () => void set.delete(listener as (value: unknown) => void);
  },

  /** Forgets one value, or all but the kept ones. */
  clear(options: { key?: string; keep?: string[] } = {}) {
    for (const key of options.key === undefined ? [...values.keys()] : [options.key]) {
      if (options.keep?.includes(key)) continue;
      values.delete(key);
      listeners.delete(key);
    }
  },

  allStrings(): Record<string, string> {
    return Object.fromEntries([...values].filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
  },
};

/** The headers by which the server knows which app and device asks. */
export function appDetailsHeaders(): Record<string, string> {
  const details = memory.get('AppDetails');
  return {
    MobileAppVersion: details?.mobileAppVersion ?? ' - ',
    MobileOsType: details?.mobileOsType ?? ' - ',
    DeviceIdentifier: details?.deviceIdentifier ?? ' - ',
  };
}
