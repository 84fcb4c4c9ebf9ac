import DescendingIcon from '@mui/icons-material/ArrowDownward';
import AscendingIcon from '@mui/icons-material/ArrowUpward';
import ClearIcon from '@mui/icons-material/Clear';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../text/texts.ts';
import { OptionRow } from '../dialogs/optionPicker.tsx';
import { PageFrame } from '../frames/PageFrame.tsx';
import type { ChosenOrder } from './sorting.ts';

const icons = {
  none: <span />,
  ascending: <AscendingIcon color="primary" titleAccess="↑" />,
  descending: <DescendingIcon color="primary" titleAccess="↓" />,
};

/** The fields by which a list can be sorted. A second tap on one turns the order around. */
export const SortPanel = ({ order }: { order: ChosenOrder }) => (
  <PageFrame
    wide
    title={byKey('sort')}
    actions={
      <IconButton color="error" aria-label={byKey('clear_sort')} title={byKey('clear_sort')} disabled={!order.clear} onClick={order.clear}>
        <ClearIcon />
      </IconButton>
    }
  >
    {order.rows.map(({ label, direction, choose }) => (
      <OptionRow key={label} title={label} icon={icons[direction ?? 'none']} onPick={choose} />
    ))}
  </PageFrame>
);
