import CloseIcon from '@mui/icons-material/Close';
import SaveIcon from '@mui/icons-material/DoneAll';
import MoreIcon from '@mui/icons-material/MoreVert';
import IconButton from '@mui/material/IconButton';
import { use } from 'react';
import { type ArchiveDocument, canSave, useDocument } from '../../files/document/document.ts';
import { useUser } from '../../session/session.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons, offered, showActions } from '../../ui/actions.tsx';
import { HasWayBack } from '../../ui/frames/wayBack.tsx';
import { nameOfDocument } from '../documentNames.ts';
import { documentActions } from './documentActions.tsx';
import { mayLeave } from './mayLeave.ts';

// The parts of the bar of a document's page.

/** The document's key with the number of the invoice, and how it stands. */
export function useSubtitle(document: ArchiveDocument): string | undefined {
  const company = useUser()?.companySettings;
  const known = useDocument(document, (state) => state.known);
  if (!known?.document) return;
  const { acStatus } = known.document;
  return concat([nameOfDocument({ known }, company), concat([known.statusName, acStatus && `(${acStatus})`])], ' - ');
}

/** Beside its list a document has no way back, but it can be closed. */
export function CloseCross({ document, close }: { document: ArchiveDocument; close: () => void }) {
  const isPage = use(HasWayBack);
  if (isPage) return null;
  return (
    <IconButton color="inherit" aria-label={byKey('close')} onClick={async () => (await mayLeave(document)) && close()}>
      <CloseIcon />
    </IconButton>
  );
}

export function SaveButton({ document, save }: { document: ArchiveDocument; save: () => Promise<unknown> }) {
  const isReady = useDocument(document, (state) => canSave(state, document.type));
  return (
    <IconButton color="inherit" aria-label={byKey('save_changes')} title={byKey('save_changes')} disabled={!isReady} onClick={save}>
      <SaveIcon />
    </IconButton>
  );
}

/** The other actions of a document: a button for each where there is room, else one that lists them. */
export function More({ document, isWide }: { document: ArchiveDocument; isWide?: boolean }) {
  const known = useDocument(document, (state) => state.known);
  const about = useSubtitle(document);
  const actions = offered(documentActions(document, { known }, about));
  if (!actions.length) return null;
  if (isWide) return <ActionButtons actions={actions} />;
  return <ActionButtons actions={[{ id: 'more_actions', icon: <MoreIcon />, run: () => showActions(byKey('document'), actions) }]} />;
}
