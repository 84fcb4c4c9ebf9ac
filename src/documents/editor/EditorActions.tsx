import AddIcon from '@mui/icons-material/Add';
import GroupIcon from '@mui/icons-material/Category';
import ListIcon from '@mui/icons-material/FormatListNumbered';
import HistoryIcon from '@mui/icons-material/History';
import IconButton from '@mui/material/IconButton';
import { payingSubject } from '../../customers/customer.ts';
import { CameraButton } from '../../scanning/camera/CameraButton.tsx';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { byKey } from '../../text/texts.ts';
import { barcodeCounter } from '../drafts/lines.ts';
import { toggleGrouping } from '../drafts/lineView.ts';
import { openList } from '../lists/openList.ts';
import { pickArticleForLine } from './actions.ts';
import { type OpenDocument, useDraft, useView } from './openDocument.ts';
import { isFilledByPallets } from './scanning/pallets.ts';

interface EditorActionsProps {
  document: OpenDocument;
  takeScan: (scanned: ScannedCode) => void;
}

/** The buttons in the editor's bar. */
export function EditorActions({ document, takeScan }: EditorActionsProps) {
  const { showArticlesGroupedByCodeButSeparate, showLastNOrdersForCustomer } = document.type;
  const scanned = useDraft(document, barcodeCounter);
  // Then the pallet takes the place of this button at the bottom.
  const hasPalletsBelow = useDraft(document, () => isFilledByPallets(document)) && document.type.useVerySmallMobileInterface;
  return (
    <>
      {showArticlesGroupedByCodeButSeparate && <GroupingButton document={document} />}
      {!!showLastNOrdersForCustomer && (
        <IconButton
          color="inherit"
          aria-label={byKey('last_orders_for_buyer')}
          title={byKey('last_orders_for_buyer')}
          onClick={() => openLastOrders(document)}
        >
          <HistoryIcon />
        </IconButton>
      )}
      <CameraButton count={scanned} onScan={takeScan} />
      {hasPalletsBelow && (
        <IconButton
          color="inherit"
          aria-label={byKey('add_item')}
          title={byKey('add_item')}
          data-testid="add-item-app-bar-button"
          onClick={() => pickArticleForLine(document)}
        >
          <AddIcon />
        </IconButton>
      )}
    </>
  );
}

/** What the customer ordered before, or whoever pays for him. */
const openLastOrders = ({ type, draft }: OpenDocument) =>
  openList({ types: [type], isHistory: true, consignee: { acSubject: payingSubject(draft.customer) } });

function GroupingButton({ document }: { document: OpenDocument }) {
  const isGrouped = useView(document, (view) => view.lines.isGrouped);
  const label = byKey(isGrouped ? 'show_individual_articles' : 'group_articles_by_code');
  return (
    <IconButton
      color="inherit"
      aria-label={label}
      title={label}
      onClick={() => document.view.setState(({ lines }) => ({ lines: toggleGrouping(lines) }))}
    >
      {isGrouped ? <ListIcon /> : <GroupIcon />}
    </IconButton>
  );
}
