import { type DocumentContext, putBytes, rewriteBytes } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import type { Writer } from '../../storage/writers.ts';
import { byKey } from '../../text/texts.ts';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { type PackedDraft, packedText } from './packedDraft.ts';

export interface DraftPlace {
  context: DocumentContext;
  key: string;
  userDocId?: number;
}

/** Writes the draft of one document, picking or work order while it is being entered. Whoever discards or concludes it stops the keeper first. */
export interface DraftKeeper extends Pick<Writer, 'finish' | 'stop'> {
  /** Soon; a newer state takes the place of one that still waits. It is put into words when it is written. */
  keep(draft: () => string | PackedDraft): void;
}

/**
 * After its first write the row is only changed, never made again, and a finished document not even changed: a late write can't bring back what
 * was discarded or concluded meanwhile. `isStored`: it has been written before.
 */
export function draftKeeper(place: DraftPlace, { isStored }: { isStored: boolean }): DraftKeeper {
  let newest: () => string | PackedDraft = () => '';
  let exists = isStored;
  const { changed, finish, stop } = localData().writer(async (db) => {
    try {
      const draft = newest();
      const { bytes, isDeletable } = typeof draft === 'string' ? packedText(draft) : draft;
      await (exists ? rewriteBytes : putBytes)(db, { ...place, isDeletable }, bytes);
      exists = true;
    } catch (error) {
      // Of what is wrong with the whole database the user is told above the pages.
      if (!(error instanceof LocalDataError)) showToast(byKey('draft_not_kept'));
      throw error;
    }
  });
  return {
    keep(draft) {
      newest = draft;
      changed();
    },
    finish,
    stop,
  };
}
