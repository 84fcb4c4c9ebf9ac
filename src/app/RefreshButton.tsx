import RefreshIcon from '@mui/icons-material/Refresh';
import Badge from '@mui/material/Badge';
import IconButton from '@mui/material/IconButton';
import { countSignedDocuments, countWaitingDocuments } from '../storage/drafts/waitingDocuments.ts';
import { useLiveCount } from '../storage/useLive.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { refreshVeiled, unsentText } from './refresh.ts';

/** With the number of documents that wait to be sent. */
export function RefreshButton() {
  const documents = useLiveCount(countWaitingDocuments) ?? 0;
  const signed = useLiveCount(countSignedDocuments) ?? 0;

  const refresh = () => {
    const unsent = unsentText(documents, signed);
    if (unsent) showToast(unsent);
    return refreshVeiled();
  };

  return (
    <IconButton color="inherit" aria-label={byKey('refresh')} data-testid="refresh_button" onClick={refresh}>
      <Badge badgeContent={documents + signed} color="error">
        <RefreshIcon />
      </Badge>
    </IconButton>
  );
}
