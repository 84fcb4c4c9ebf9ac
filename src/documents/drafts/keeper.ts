import { type DocumentContext, putText, rewriteText } from '../../storage/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import type { Writer } from '../../storage/writers.ts';
import { byKey } from '../../text/texts.ts';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { mayBeDeleted } from './storedDraft.ts';

export interface DraftPlace {
  context: DocumentContext;
  key: string;
  userDocId?: number;
}

/** Writes the draft of one document, picking or work order while it is being entered. Whoever discards or concludes it stops the keeper first. */
export interface DraftKeeper extends Pick<Writer, 'finish' | 'stop'> {
  /** Soon; a newer state takes the place of one that still waits. The text is made when it is written. */
  keep(text: () => string): void;
}

/**
 * After its first write the row is only changed, never made again, and a finished document not even changed: a late write can't bring back what
 * was discarded or concluded meanwhile. `isStored`: it has been written before.
 */
export function draftKeeper(place: DraftPlace, { isStored }: { isStored: boolean }): DraftKeeper {
  let newest = () => '';
  let exists = isStored;
  const { changed, finish, stop } = localData().writer(async (db) => {
    try {
      const text = newest();
      const entry = { ...place, isDeletable: mayBeDeleted({ text, isDeletable: 1 }) };
      await (exists ? rewriteText : putText)(db, entry, text);
      exists = true;
    } catch (error) {
      // Of what is wrong with the whole database the user is told above the pages.
      if (!(error instanceof LocalDataError)) showToast(byKey('draft_not_kept'));
      throw error;
    }
  });
  return {
    keep(text) {
      newest = text;
      changed();
    },
    finish,
    stop,
  };
}
