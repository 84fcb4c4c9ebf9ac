import { useState } from 'react';
import { standOf } from '../../files/document/document.ts';
import { readFields } from '../../files/document/load.ts';
import { loaded } from '../../server/loaded.ts';
import type { ArchiveRow } from './archiveRows.ts';

/** A row that the user has chosen, with how its document stood then; nothing when that couldn't be read. */
export interface CheckedRow {
  row: ArchiveRow;
  stand: Promise<string | undefined>;
}

/** The documents that the user chooses in a list, in this order. They stay chosen when a search hides them. */
export function useCheckedRows() {
  /** Nothing while the user chooses none. */
  const [checked, setChecked] = useState<readonly CheckedRow[]>();
  const uncheck = (anQIds: readonly number[]) => setChecked((before) => before?.filter(({ row }) => !anQIds.includes(row.document.anQid)));
  const toggle = (row: ArchiveRow) => {
    const { document } = row;
    if (checked?.some((each) => each.row.document.anQid === document.anQid)) return uncheck([document.anQid]);
    const stand = loaded(async () => standOf({ document, fields: await readFields(document.anQid) }));
    void stand.then((found) => found ?? uncheck([document.anQid]));
    setChecked((before = []) => [...before, { row, stand }]);
  };
  return { checked, toggle, uncheck, start: () => setChecked([]), stop: () => setChecked(undefined) };
}
