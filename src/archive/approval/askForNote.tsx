import CloseIcon from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../text/texts.ts';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import type { Verdict } from './verdict.ts';

/** Asks the user for a note to their verdict. Undefined when they close the question: there is no verdict then. */
export const askForNote = (verdict: Verdict, onConfirm?: (text: string) => Promise<boolean>) =>
  showManualInputDialog(byKey(verdict === 'confirm' ? 'enter_confirmation_note' : 'enter_rejection_message'), {
    lines: 5,
    bottomTextLabel: verdict,
    topAction: (close) => (
      <IconButton color="inherit" aria-label={byKey('close')} onClick={close}>
        <CloseIcon />
      </IconButton>
    ),
    onConfirm,
  });
