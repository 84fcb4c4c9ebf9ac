import AddIcon from '@mui/icons-material/Add';
import GroupIcon from '@mui/icons-material/Category';
import ListIcon from '@mui/icons-material/FormatListNumbered';
import HistoryIcon from '@mui/icons-material/History';
import { payingSubject } from '../../customers/customer.ts';
import { CameraButton } from '../../scanning/camera/CameraButton.tsx';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { type Action, ActionButtons } from '../../ui/actions.tsx';
import { functionalityGroup } from '../functionalities.ts';
import { openList } from '../lists/openList.ts';
import { pickArticleForLine } from './actions.ts';
import { toggleGrouping } from './lineView.ts';
import { type OpenDocument, useDraft, useView } from './openDocument.ts';
import { barcodeCounter } from './scanning/barcodeCounter.ts';
import { isFilledByPallets } from './scanning/pallets.ts';

interface EditorActionsProps {
  document: OpenDocument;
  takeScan: (scanned: ScannedCode) => void;
}

/** The buttons in the editor's bar. */
export function EditorActions({ document, takeScan }: EditorActionsProps) {
  const { type, view } = document;
  const scanned = useDraft(document, barcodeCounter);
  const isGrouped = useView(document, ({ lines }) => lines.isGrouped);
  // Then the pallet takes the place of this button at the bottom.
  const hasPalletsBelow = useDraft(document, () => isFilledByPallets(document)) && !!type.useVerySmallMobileInterface;
  const looking: Action[] = [
    {
      id: isGrouped ? 'show_individual_articles' : 'group_articles_by_code',
      icon: isGrouped ? <ListIcon /> : <GroupIcon />,
      when: !!type.showArticlesGroupedByCodeButSeparate,
      run: () => view.setState(({ lines }) => ({ lines: toggleGrouping(lines) })),
    },
    { id: 'last_orders_for_buyer', icon: <HistoryIcon />, when: !!type.showLastNOrdersForCustomer, run: () => openLastOrders(document) },
  ];
  const adding: Action = {
    id: 'add_item',
    icon: <AddIcon />,
    when: hasPalletsBelow,
    run: () => pickArticleForLine(document),
    'data-testid': 'add-item-app-bar-button',
  };
  return (
    <>
      <ActionButtons actions={looking} />
      <CameraButton count={scanned} onScan={takeScan} />
      <ActionButtons actions={[adding]} />
    </>
  );
}

/** Opens the earlier orders of the payer: the customer, or who pays for them. */
function openLastOrders({ type, now }: OpenDocument) {
  const payer = { acSubject: payingSubject(now().customer) };
  return openList({
    types: [type],
    isHistory: true,
    ...(functionalityGroup(type) === 'Move' ? { receiver: payer } : { consignee: payer }),
  });
}
