import type { ReactNode } from 'react';
import { byKey } from '../../text/texts.ts';
import { confirm } from '../dialogs/messages.tsx';
import { stayingHere } from '../navigation.tsx';
import { type SideAction, Swipeable } from './Swipeable.tsx';

export interface DeletableProps {
  /** Without it the row stays. */
  onDelete?: () => unknown;
  /** The row's name. */
  name?: string | null;
  /** The kind of thing, said before its name. */
  deleteKind?: string | null;
  skipDeleteQuestion?: boolean;
  /** What the user should know first. It stands above the question, which is red then. */
  beforeDeleting?: () => Promise<string[]>;
  deleteIsCritical?: boolean;
}

/** Drawn once for all rows: in a long list, an icon component in each takes longer than the row. */
const trash = (
  <svg viewBox="0 0 24 24" width="24" height="24" fill="currentColor" aria-hidden>
    <path d="M16 9v10H8V9zm-1.5-6h-5l-1 1H5v2h14V4h-3.5zM18 7H6v12c0 1.1.9 2 2 2h8c1.1 0 2-.9 2-2z" />
  </svg>
);

/** A row that is swiped aside to delete it. */
export const Deletable = ({ children, ...deletable }: DeletableProps & { children: ReactNode }) => (
  <Swipeable name={deletable.name} action={deletion(deletable)}>
    {children}
  </Swipeable>
);

/** The button that deletes a row, after a question. */
export function deletion({
  onDelete,
  skipDeleteQuestion,
  deleteIsCritical,
  beforeDeleting,
  ...row
}: DeletableProps): SideAction | undefined {
  if (!onDelete) return;
  const run = async () => {
    const isHere = stayingHere();
    const news = (await beforeDeleting?.()) ?? [];
    if (!isHere()) return;
    const asked = [...news, question(row)].join('\n\n');
    if (skipDeleteQuestion || (await confirm(asked, { destructive: true, critical: deleteIsCritical || news.length > 0 })))
      await onDelete();
  };
  return { label: byKey('delete'), icon: trash, run };
}

function question({ name, deleteKind }: DeletableProps) {
  if (deleteKind?.trim()) return byKey('are_you_sure_you_want_to_delete_suffix', deleteKind, name);
  return byKey('are_you_sure_you_want_to_delete', name);
}
