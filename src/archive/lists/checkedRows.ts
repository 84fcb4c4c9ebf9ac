import { useState } from 'react';
import { refreshDocuments } from '../../files/document/save.ts';
import { loaded } from '../../server/loaded.ts';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { findMoved, type Seen } from '../approval/verdict.ts';
import { type ArchiveRow, seenIn, titleOf } from './archiveRows.ts';

/** A row that the user has chosen, as it stood in the list then. */
export interface CheckedRow {
  row: ArchiveRow;
  /** Whether the server had the document like that. If not, it is no longer chosen, and the user knows why. */
  isAsSeen: Promise<boolean>;
}

/** The documents that the user chooses in a list, in this order. They stay chosen when a search hides them. */
export function useCheckedRows() {
  /** Nothing while the user chooses none. */
  const [checked, setChecked] = useState<readonly CheckedRow[]>();
  const uncheck = (anQIds: readonly number[]) => setChecked((before) => before?.filter(({ row }) => !anQIds.includes(row.document.anQid)));
  const toggle = (row: ArchiveRow) => {
    const { anQid } = row.document;
    if (checked?.some((each) => each.row.document.anQid === anQid)) return uncheck([anQid]);
    const found = loaded(() => findMoved(seenIn([row])));
    const isAsSeen = found.then((moved) => moved?.size === 0);
    setChecked((before = []) => [...before, { row, isAsSeen }]);
    void found.then(async (moved) => {
      if (moved?.size === 0) return;
      uncheck([anQid]);
      if (!moved) return;
      refreshDocuments();
      await tellMoved([row]);
    });
  };
  return { checked, toggle, uncheck, start: () => setChecked([]), stop: () => setChecked(undefined) };
}

export async function stillAsSeen(checked: readonly CheckedRow[]): Promise<Seen> {
  const rows = await Promise.all(checked.map(async ({ row, isAsSeen }) => ((await isAsSeen) ? row : [])));
  return seenIn(rows.flat());
}

export const tellMoved = (rows: readonly ArchiveRow[]) =>
  showInfo(byKey('documents_got_further', rows.map((row) => titleOf(row, currentUser()?.companySettings)).join(', ')));
