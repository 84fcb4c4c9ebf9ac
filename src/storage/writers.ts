import { reportError } from '../reports/reports.ts';
import { isDeviceFull, LocalDataError } from './trouble.ts';

/** Keeps something on the device while the user changes it. */
export interface Writer {
  /** Writes what has changed, within a moment and together with all that changes until then. */
  writeSoon(): void;
  /** Answers when the newest state is on the disk, and fails when it can't be kept now. */
  finish(): Promise<void>;
  /** Nothing is written any more: what is deleted next must not come back. */
  stop(): Promise<void>;
}

/** In milliseconds. Writing a draft with a thousand lines takes a cheap terminal a good part of this. */
const pause = 500;

/** In milliseconds, until a full device is asked again: the user may have made room. */
const betweenTries = 5000;

/** All who write for one user. `toldRefusals` hears whether a full device has refused something that isn't written yet. */
export function writersFor(toldRefusals: (areThere: boolean) => void) {
  const due = new Set<Writer>();
  const refused = new Set<Writer>();

  /** `write` stores the newest state. One write follows the other, so that an older state never wins. */
  function add(write: () => Promise<unknown>): Writer {
    let last: Promise<unknown> = Promise.resolve();
    let timer: ReturnType<typeof setTimeout> | undefined;
    let nextTry: ReturnType<typeof setTimeout> | undefined;
    let isStopped = false;

    const writer: Writer = {
      writeSoon() {
        if (isStopped) return;
        due.add(writer);
        // A refusal of the device is told above the pages.
        timer ??= setTimeout(() => writer.finish().catch((error) => error instanceof LocalDataError || reportError(error)), pause);
      },
      finish() {
        clearTimeout(timer);
        timer = undefined;
        const written = last.then(writeIfDue);
        last = written.catch(() => undefined);
        return written;
      },
      async stop() {
        isStopped = true;
        clearTimeout(timer);
        due.delete(writer);
        await last;
        setRefused(false);
      },
    };

    async function writeIfDue() {
      if (!due.delete(writer)) return;
      try {
        await write();
        setRefused(false);
      } catch (error) {
        if (!isStopped) due.add(writer);
        setRefused(isDeviceFull(error));
        throw error;
      }
    }

    function setRefused(isRefused: boolean) {
      clearTimeout(nextTry);
      if (isRefused) {
        refused.add(writer);
        nextTry = setTimeout(writer.writeSoon, betweenTries);
      } else refused.delete(writer);
      toldRefusals(refused.size > 0);
    }

    return writer;
  }

  return {
    add,
    areDue: () => due.size > 0,
    finish: () => Promise.allSettled([...due].map((writer) => writer.finish())),
  };
}
