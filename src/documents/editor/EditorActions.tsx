import GroupIcon from '@mui/icons-material/Category';
import ListIcon from '@mui/icons-material/FormatListNumbered';
import HistoryIcon from '@mui/icons-material/History';
import BarcodeIcon from '@mui/icons-material/QrCodeScanner';
import Badge from '@mui/material/Badge';
import IconButton from '@mui/material/IconButton';
import { useEffect, useState } from 'react';
import { showNotAvailable } from '../../app/notAvailable.ts';
import { hasHardware, scanBarcode } from '../../scanning/camera/camera.ts';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { byKey } from '../../text/texts.ts';
import { barcodeCounter } from '../drafts/items.ts';
import { toggleGrouping } from '../drafts/itemView.ts';
import { type OpenDocument, useDraft, useView } from './openDocument.ts';

interface EditorActionsProps {
  document: OpenDocument;
  takeScan: (scanned: ScannedCode) => void;
}

/** The buttons in the editor's bar. */
export function EditorActions({ document, takeScan }: EditorActionsProps) {
  const { showArticlesGroupedByCodeButSeparate, showLastNOrdersForCustomer } = document.type;
  return (
    <>
      {showArticlesGroupedByCodeButSeparate && <GroupingButton document={document} />}
      {!!showLastNOrdersForCustomer && (
        <IconButton
          color="inherit"
          aria-label={byKey('last_orders_for_buyer')}
          title={byKey('last_orders_for_buyer')}
          onClick={showNotAvailable}
        >
          <HistoryIcon />
        </IconButton>
      )}
      <CameraButton document={document} takeScan={takeScan} />
    </>
  );
}

function GroupingButton({ document }: { document: OpenDocument }) {
  const isGrouped = useView(document, (view) => view.items.isGrouped);
  const label = byKey(isGrouped ? 'show_individual_articles' : 'group_articles_by_code');
  return (
    <IconButton
      color="inherit"
      aria-label={label}
      title={label}
      onClick={() => document.view.setState(({ items }) => ({ items: toggleGrouping(items) }))}
    >
      {isGrouped ? <ListIcon /> : <GroupIcon />}
    </IconButton>
  );
}

function CameraButton({ document, takeScan }: EditorActionsProps) {
  const [hasCamera, setHasCamera] = useState(false);
  const count = useDraft(document, barcodeCounter);
  useEffect(() => void hasHardware().then(setHasCamera), []);
  if (!hasCamera) return null;
  const scan = async () => {
    const scanned = await scanBarcode();
    if (scanned) takeScan(scanned);
  };
  return (
    <IconButton color="inherit" aria-label={byKey('camera_scanning')} title={byKey('camera_scanning')} onClick={scan}>
      <Badge badgeContent={count} color="primary">
        <BarcodeIcon />
      </Badge>
    </IconButton>
  );
}
