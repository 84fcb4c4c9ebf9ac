import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { confirm, showToast } from '../../ui/dialogs/messages.tsx';
import { askForNote } from '../approval/askForNote.tsx';
import { decideOnListed, type Verdict } from '../approval/verdict.ts';
import type { ArchiveRow } from './archiveRows.ts';

const words = {
  confirm: { question: 'are_you_sure_confirm_documents', done: 'documents_confirmed' },
  reject: { question: 'are_you_sure_reject_documents', done: 'documents_rejected' },
} as const;

interface VerdictBarProps {
  checked: readonly ArchiveRow[];
  onDone: () => void;
}

/** Confirms or rejects all that were chosen: one with a note, several after a question that counts them. */
export function VerdictBar({ checked, onDone }: VerdictBarProps) {
  const judge = async (verdict: Verdict) => {
    const { question, done } = words[verdict];
    const isOne = checked.length === 1;
    const askWhether = async () =>
      (await confirm(byKey(question, checked.length), { destructive: verdict === 'reject' })) ? '' : undefined;
    const message = await (isOne ? askForNote(verdict) : askWhether());
    if (message === undefined) return;
    const anQIds = checked.map(({ document }) => document.anQid);
    if (!(await decideOnListed(verdict, anQIds, isOne ? message : undefined))) return;
    onDone();
    showToast(byKey(done));
  };
  return (
    <>
      <BigMaterialButton text={byKey('reject')} color="error" onClick={() => judge('reject')} />
      <BigMaterialButton text={byKey('confirm_selected_documents')} onClick={() => judge('confirm')} />
    </>
  );
}
