/**
 * Holds a lock until the work is done. Safari keeps a page that was left, as it stood, for those who come back, but takes its locks away: the page
 * takes them again then.
 */
export const holdLock = (name: string, options: LockOptions, work: (lock: Lock | null) => unknown): Promise<unknown> =>
  navigator.locks.request(name, options, work).catch((error) => {
    if (error.name !== 'AbortError') throw error;
    return holdLock(name, options, work);
  });
