/** For pieces of work that touch the same thing: each begins when the one before it has ended, be it by a failure. So none ends after a newer one. */
export function turns() {
  let last: Promise<unknown> = Promise.resolve();
  return function inTurn<T>(work: () => Promise<T>): Promise<T> {
    const result = last.then(work);
    last = result.catch(() => undefined);
    return result;
  };
}
