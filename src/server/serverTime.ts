/** In milliseconds: the server's clock at the last answer, the device's, and how long the app had been open. */
let last: { there: number; here: number; open: number } | undefined;

/** Browsers hide the time of an answer that comes from another address, unless that server shows it. */
export function noteServerTime({ headers }: Response) {
  const there = Date.parse(headers.get('Date') ?? '');
  if (!Number.isNaN(there)) last = { there, here: Date.now(), open: performance.now() };
}

/**
 * The time by the server's clock; nothing while it isn't known. Both clocks have gone on since the last answer, unless the user has set the device's
 * right: then the time counts for which the app has been open. That stands still while a device sleeps, so the one nearer to the device's clock holds.
 */
export function serverTime(): Date | undefined {
  if (!last) return;
  const here = Date.now();
  const byDevice = last.there + here - last.here;
  const byApp = last.there + performance.now() - last.open;
  return new Date(Math.abs(byDevice - here) < Math.abs(byApp - here) ? byDevice : byApp);
}
