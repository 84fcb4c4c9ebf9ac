import { reportError } from '../../reports/reports.ts';
import { type DocumentContext, putText, rewriteText } from '../../storage/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import { byKey } from '../../text/texts.ts';
import { showToast } from '../../ui/dialogs/messages.tsx';

export interface DraftPlace {
  context: DocumentContext;
  key: string;
  userDocId?: number;
}

/** Writes the draft of one document, picking or work order while it is being entered. */
export interface DraftKeeper {
  /** Soon; a newer state takes the place of one that still waits. The text is made when it is written. */
  keep(text: () => string): void;
  /** At once; answers when the newest state is on the disk. */
  finish(): Promise<void>;
  /** Nothing is written any more; answers when a write that was under way is over. Whoever discards or concludes the draft calls it first. */
  stop(): Promise<void>;
}

/** The screen is drawn first, and fast typing is one write. */
const pause = 150;
const pauseAfterFailure = 2000;

/**
 * After its first write the row is only changed, never made again, and a finished document not even changed: a late write can't bring back what
 * was discarded or concluded meanwhile. `isStored`: it has been written before.
 */
export function draftKeeper(place: DraftPlace, { isStored }: { isStored: boolean }): DraftKeeper {
  // Taken once, so that nothing lands with another user.
  const { db } = localData();
  let newest: (() => string) | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let writing = Promise.resolve();
  let exists = isStored;
  let isStopped = false;

  async function write() {
    clearTimeout(timer);
    timer = undefined;
    const text = newest;
    if (!text || isStopped) return;
    newest = undefined;
    try {
      if (exists) await rewriteText(db, place, text());
      else await putText(db, place, text());
      exists = true;
    } catch (error) {
      newest ??= text;
      if (!isStopped) timer ??= setTimeout(writeNext, pauseAfterFailure);
      throw error;
    }
  }

  /** One write at a time. */
  function writeNext(): Promise<void> {
    const written = writing.then(write);
    writing = written.catch(tellFailure);
    return written;
  }

  return {
    keep(text) {
      if (isStopped) return;
      newest = text;
      timer ??= setTimeout(() => void writeNext().catch(() => {}), pause);
    },
    finish: writeNext,
    async stop() {
      isStopped = true;
      clearTimeout(timer);
      await writing;
    },
  };
}

/** Of what is wrong with the whole database the user is told above the pages. */
function tellFailure(error: unknown) {
  if (error instanceof LocalDataError) return;
  reportError(error);
  showToast(byKey('draft_not_kept'));
}
