import { dprint } from '../reports/log.ts';

/** In milliseconds. A page may stay open for days; it looks for a new version, and for what could not be fetched the last time. */
const betweenLooks = 600_000;

const isKeptHere = import.meta.env.PROD && !!globalThis.navigator?.serviceWorker;

/**
 * Has the browser keep the whole app, so that it starts without a connection; src/app/serviceWorker.ts does it. Also for those who are not signed
 * in yet, and with all that it fetches only when the first page can be used.
 */
export function keepApp() {
  if (!isKeptHere) return;
  const program = document.querySelector<HTMLScriptElement>('script[type=module]')?.src ?? '';
  // For as long as this page is open, its version stays.
  void navigator.locks.request(new URL(program).pathname, { mode: 'shared' }, () => new Promise(() => {}));
  const look = async () => {
    try {
      await (await navigator.serviceWorker.register('/service-worker.js')).update();
    } catch (error) {
      dprint('The app could not be kept for a start without a connection', error);
    }
  };
  void look();
  setInterval(look, betweenLooks);
}

/** Until all files of the app are on this device, it doesn't start without a connection. */
export const isAppComing = async () => isKeptHere && !(await navigator.serviceWorker.getRegistration())?.active;
