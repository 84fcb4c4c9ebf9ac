import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import IconButton from '@mui/material/IconButton';
import { useStore } from 'zustand';
import type { PickedSerial } from '../documents/drafts/draftLine.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { askQuantity } from '../ui/dialogs/quantity.tsx';
import { showDraggableSheet } from '../ui/dialogs/sheets.tsx';
import { HeaderText } from '../ui/rows/textBlocks.tsx';
import css from './entryParts.module.css';
import { WhileEntering } from './entryParts.tsx';
import { SerialRow } from './SerialRow.tsx';
import { remove, removeAll, type SerialEntry, setQuantity } from './serialEntry.ts';
import { freeQuantity } from './serialNumbers.ts';

/** Shows what is entered, to take it away or change it. Answers the one that is to be entered anew. */
export const showEnteredSerials = (entry: SerialEntry): Promise<PickedSerial | undefined> =>
  showDraggableSheet<PickedSerial>((close) => <EnteredSerials entry={entry} close={close} />);

function EnteredSerials({ entry, close }: { entry: SerialEntry; close: (serial?: PickedSerial) => void }) {
  const { rules, type } = entry;
  const serials = useStore(entry.state, (state) => state.serials.serials);
  const clear = async () => {
    if (!(await confirm(byKey('are_you_sure_you_want_to_delete_all_entered_serial_numbers'), { destructive: true }))) return;
    removeAll(entry);
    close();
  };
  /** How much of a batch in stock is taken. */
  const change = async ({ stock, quantity }: PickedSerial) => {
    if (!stock) return;
    const changed = await askQuantity({
      quantity,
      available: freeQuantity(stock, rules),
      isLimited: true,
      decimals: type.quantityDecimalPlaces,
    });
    if (changed !== undefined) setQuantity(entry, stock, changed);
  };
  const tap = rules.direction === 'input' ? close : entry.hasQuantity ? change : undefined;
  return (
    <>
      <WhileEntering entry={entry} close={() => close()} />
      <div className={css.title}>
        <HeaderText text={byKey('entered_serial_numbers')} />
        <IconButton color="error" aria-label={byKey('delete_all')} title={byKey('delete_all')} onClick={clear}>
          <DeleteIcon />
        </IconButton>
      </div>
      {serials.map((serial) => (
        <SerialRow key={serial.serialNumber} entry={entry} serial={serial} onClick={tap} onDelete={() => remove(entry, serial)} />
      ))}
    </>
  );
}
