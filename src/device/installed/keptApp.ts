import { create } from 'zustand';
import { dprint } from '../../reports/log.ts';
import { holdLock } from '../holdLock.ts';
import { followNewVersion, restartAll } from './newVersion.ts';

/** In milliseconds. A page may stay open for days; it looks for a new version, and for what could not be fetched the last time. */
const betweenLooks = 600_000;

const isKeptHere = import.meta.env.PROD && !!globalThis.navigator?.serviceWorker;

/** A new version of the app is on this device, and waits for the user to take it, or for all windows to be closed. */
export const useNewVersion = create(() => ({ isReady: false }));

/**
 * Has the browser keep the whole app, so that it starts without a connection; src/app/serviceWorker.ts does it. Also for those who are not signed
 * in yet. It fetches much, so it begins after what the user needs next.
 */
export function keepApp(next: Promise<unknown>) {
  if (!isKeptHere) return;
  const program = document.querySelector<HTMLScriptElement>('script[type=module]')?.src ?? '';
  // For as long as this page is open, its version stays.
  void holdLock(new URL(program).pathname, { mode: 'shared' }, () => new Promise(() => {}));
  followNewVersion();
  const look = async () => {
    try {
      const registration = await navigator.serviceWorker.register('/service-worker.js');
      const tell = () => {
        useNewVersion.setState({ isReady: !!registration.active && !!registration.waiting });
        registration.installing?.addEventListener('statechange', tell);
      };
      registration.onupdatefound = tell;
      tell();
      await registration.update();
    } catch (error) {
      dprint('The app could not be kept for a start without a connection', error);
    }
  };
  void next.then(look);
  setInterval(look, betweenLooks);
}

/** Until all files of the app are on this device, it doesn't start without a connection. */
export const isAppComing = async () => isKeptHere && !(await navigator.serviceWorker.getRegistration())?.active;

/** Every window holds it together with the others while something is being entered there. */
const entering = 'entering';

/** Something is being entered that a restart would take away: until the answer is called, no window takes a new version. */
export function holdVersion(): () => void {
  if (!isKeptHere) return () => {};
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  void holdLock(entering, { mode: 'shared' }, () => released);
  return release;
}

/** All windows start anew, with the new version. False: in one of them something is being entered. */
export const takeNewVersion = (): Promise<boolean> =>
  navigator.locks.request(entering, { ifAvailable: true }, async (lock) => {
    if (!lock) return false;
    const waiting = (await navigator.serviceWorker.getRegistration())?.waiting;
    if (waiting) await letTakeOver(waiting);
    restartAll();
    return true;
  });

/** Waits until the new worker is ready: a page that is reloaded before may stay empty. */
const letTakeOver = (next: ServiceWorker) =>
  new Promise<void>((resolve) => {
    // The browser ends the old worker once that has nothing to do. When a window asks it for a file just then, it stays for minutes, unless the browser
    // looks again: it does so whenever a worker of any kind starts.
    const looking = setInterval(() => new Worker(new URL('./emptyWorker.ts', import.meta.url), { type: 'module' }), 1000);
    next.addEventListener('statechange', () => {
      if (next.state === 'activating') return;
      clearInterval(looking);
      resolve();
    });
    next.postMessage('take over');
  });
