import type { ArchiveDocument } from '../../files/document/document.ts';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { confirm, showToast } from '../../ui/dialogs/messages.tsx';
import { sendWithNote } from '../approval/sendWithNote.tsx';
import { decide, type Verdict } from '../approval/verdict.ts';
import { mayLeave } from '../document/mayLeave.ts';
import { titleOf } from './archiveRows.ts';
import { type CheckedRow, reopenCorrected, stillAsSeen, tellMoved } from './checkedRows.ts';

const words = {
  confirm: { question: 'are_you_sure_confirm_documents', done: 'documents_confirmed' },
  reject: { question: 'are_you_sure_reject_documents', done: 'documents_rejected' },
} as const;

interface VerdictBarProps {
  checked: readonly CheckedRow[];
  uncheck: (anQIds: readonly number[]) => void;
  /** The document that is open beside the list. */
  opened: () => ArchiveDocument | undefined;
  closeOpened: () => void;
}

/** Confirms or rejects all that were chosen: one with a note, several after a question that counts them. */
export function VerdictBar({ checked, uncheck, opened, closeOpened }: VerdictBarProps) {
  const judge = async (verdict: Verdict) => {
    const { question, done } = words[verdict];
    const beside = opened();
    const chosen = checked.find(({ row }) => row.document.anQid === beside?.anQid);
    if (beside && chosen && !(await mayLeave(beside))) return;
    const discarded = beside?.now();

    const isSure = async () => !!(await confirm(byKey(question, checked.length), { destructive: verdict === 'reject' }));
    const send = async (note?: string) => decide(verdict, await stillAsSeen(checked), note);
    const name = checked.map(({ row }) => titleOf(row, currentUser()?.companySettings)).join(', ');
    const decision = checked.length === 1 ? await sendWithNote(verdict, name, send) : (await isSure()) && (await send());
    if (!decision) return;

    const { decided, moved } = decision;
    uncheck([...decided, ...moved.keys()]);
    const whenChosen = await chosen?.found;
    // One that has got further is for others to decide: whoever is asked next finds it in the list.
    const movedOn = whenChosen?.size ? whenChosen : moved;
    if (beside && chosen && whenChosen && beside === opened() && !reopenCorrected(beside, chosen.row, movedOn, discarded)) closeOpened();
    if (decided.length) showToast(byKey(done));
    const others = checked.filter(({ row }) => moved.has(row.document.anQid));
    if (others.length) await tellMoved(others.map(({ row }) => row));
  };
  return (
    <>
      <BigMaterialButton text={byKey('reject')} color="error" onClick={() => judge('reject')} />
      <BigMaterialButton text={byKey('confirm_selected_documents')} onClick={() => judge('confirm')} />
    </>
  );
}
