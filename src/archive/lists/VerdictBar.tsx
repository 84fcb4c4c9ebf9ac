import CloseIcon from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import { confirm, showToast } from '../../ui/dialogs/messages.tsx';
import { decideOnListed, type Verdict } from '../approval/verdict.ts';
import type { ArchiveRow } from './archiveRows.ts';

const words = {
  confirm: { note: 'enter_confirmation_note', question: 'are_you_sure_confirm_documents', done: 'documents_confirmed', button: 'confirm' },
  reject: { note: 'enter_rejection_message', question: 'are_you_sure_reject_documents', done: 'documents_rejected', button: 'reject' },
} as const;

interface VerdictBarProps {
  checked: readonly ArchiveRow[];
  onDone: () => void;
}

/** Confirms or rejects all that were chosen: one with a note, several after a question that counts them. */
export function VerdictBar({ checked, onDone }: VerdictBarProps) {
  const judge = async (verdict: Verdict) => {
    const { note, question, done, button } = words[verdict];
    const isOne = checked.length === 1;
    const askForNote = () =>
      showManualInputDialog(byKey(note), {
        lines: 5,
        bottomTextLabel: button,
        topAction: (close) => (
          <IconButton color="inherit" aria-label={byKey('close')} onClick={close}>
            <CloseIcon />
          </IconButton>
        ),
      });
    const askWhether = async () =>
      (await confirm(byKey(question, checked.length), { destructive: verdict === 'reject' })) ? '' : undefined;
    const message = await (isOne ? askForNote() : askWhether());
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
