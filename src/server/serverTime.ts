/** In milliseconds: how far the server's clock was ahead of the device's at the last answer. */
let ahead: number | undefined;

/** Browsers hide the time of an answer that comes from another address, unless that server shows it. */
export function noteServerTime({ headers }: Response) {
  const time = Date.parse(headers.get('Date') ?? '');
  if (!Number.isNaN(time)) ahead = time - Date.now();
}

/** The time by the server's clock; nothing while it isn't known. */
export const serverTime = () => (ahead === undefined ? undefined : new Date(Date.now() + ahead));
