import { useState } from 'react';
import { type ArchiveDocument, type DocumentState, isUnsaved } from '../../files/document/document.ts';
import { refreshDocuments, withColleagues } from '../../files/document/save.ts';
import { loaded } from '../../server/loaded.ts';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { type Decision, findMoved, type Seen } from '../approval/verdict.ts';
import { type ArchiveRow, seenIn, stepInList, titleOf } from './archiveRows.ts';

/** A row that the user has chosen, as it stood in the list then. */
export interface CheckedRow {
  row: ArchiveRow;
  /** Has the document if it wasn't like that on the server; nothing after a failure. In both cases it is no longer chosen, and the user knows why. */
  found: Promise<Decision['moved'] | undefined>;
}

/** The documents that the user chooses in a list, in this order. They stay chosen when a search hides them. */
export function useCheckedRows() {
  /** Nothing while the user chooses none. */
  const [checked, setChecked] = useState<readonly CheckedRow[]>();
  const uncheck = (anQIds: readonly number[]) => setChecked((before) => before?.filter(({ row }) => !anQIds.includes(row.document.anQid)));
  const toggle = (row: ArchiveRow, beside?: ArchiveDocument) => {
    const { anQid } = row.document;
    if (checked?.some((each) => each.row.document.anQid === anQid)) return uncheck([anQid]);
    const found = loaded(() => findMoved(seenIn([row])));
    setChecked((before = []) => [...before, { row, found }]);
    void found.then(async (moved) => {
      if (moved?.size === 0) return;
      uncheck([anQid]);
      if (!moved) return;
      if (beside?.anQid === anQid) reopenCorrected(beside, row, moved);
      refreshDocuments();
      await tellMoved([row]);
    });
  };
  return { checked, toggle, uncheck, start: () => setChecked([]), stop: () => setChecked(undefined) };
}

export async function stillAsSeen(checked: readonly CheckedRow[]): Promise<Seen> {
  const rows = await Promise.all(checked.map(async ({ row, found }) => ((await found)?.size === 0 ? row : [])));
  return seenIn(rows.flat());
}

/**
 * A colleague has only corrected the document that is open beside the list: it is loaded anew, with its files. Where the user has entered something
 * that they haven't agreed to discard, this stays, over what is new.
 */
export function reopenCorrected(
  { store }: ArchiveDocument,
  { document: seen }: ArchiveRow,
  moved: Decision['moved'],
  discarded?: DocumentState,
): boolean {
  const corrected = moved.get(seen.anQid);
  if (!corrected?.document || stepInList(corrected.document) !== stepInList(seen)) return false;
  const now = store.getState();
  if (now === discarded || !isUnsaved(now)) store.setState(store.getInitialState(), true);
  else store.setState(withColleagues(now, corrected));
  return true;
}

export const tellMoved = (rows: readonly ArchiveRow[]) =>
  showInfo(byKey('documents_got_further', rows.map((row) => titleOf(row, currentUser()?.companySettings)).join(', ')));
