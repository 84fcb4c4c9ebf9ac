import RefreshIcon from '@mui/icons-material/Refresh';
import Badge from '@mui/material/Badge';
import IconButton from '@mui/material/IconButton';
import { useLiveCount } from '../storage/useLive.ts';
import { countSignedDocuments, countWaitingDocuments } from '../storage/waitingDocuments.ts';
import { truthy } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { refreshVeiled } from './refresh.ts';

/** With the number of documents that wait to be sent. */
export function RefreshButton() {
  const documents = useLiveCount(countWaitingDocuments) ?? 0;
  const signed = useLiveCount(countSignedDocuments) ?? 0;

  const refresh = () => {
    const unsent = [documents && `${byKey('documents')}: ${documents}`, signed && `${byKey('signed_documents')}: ${signed}`].filter(truthy);
    if (unsent.length) showToast([byKey('there_exist_unsynced_objects'), ...unsent].join('\n'));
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
