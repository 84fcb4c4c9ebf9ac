import WarningIcon from '@mui/icons-material/WarningAmber';
import IconButton from '@mui/material/IconButton';
import { sendWaiting } from '../../offline/queue.ts';
import { countSignedDocuments } from '../../storage/drafts/waitingDocuments.ts';
import { useLiveCount } from '../../storage/useLive.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';

/** Warns while the signed copy of a document is only on this device. */
export function UnsentSignature({ acKey }: { acKey: string | null }) {
  const waiting = useLiveCount((db) => countSignedDocuments(db).where('acKey', '=', acKey).where('documentUid', 'is', null));
  if (!waiting) return null;
  const label = byKey('unsent_signed_document_exists');
  const tell = () => {
    void sendWaiting();
    void showInfo(label);
  };
  return (
    <IconButton color="error" aria-label={label} title={label} onClick={tell}>
      <WarningIcon />
    </IconButton>
  );
}
