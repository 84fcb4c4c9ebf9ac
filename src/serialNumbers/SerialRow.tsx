import { memo } from 'react';
import type { PickedSerial } from '../documents/drafts/draftLine.ts';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { SerialTable } from './SerialTable.tsx';
import type { SerialEntry } from './serialEntry.ts';

interface SerialRowProps {
  entry: SerialEntry;
  serial: PickedSerial;
  onClick?: (serial: PickedSerial) => unknown;
  onDelete?: (serial: PickedSerial) => unknown;
}

/** One serial number. Drawn again only when it changes: a line can have hundreds. */
export const SerialRow = memo(({ entry: { article, type }, serial, onClick, onDelete }: SerialRowProps) => (
  <ListItem
    onClick={onClick && (() => onClick(serial))}
    onDelete={onDelete && (() => onDelete(serial))}
    name={serial.serialNumber.trim()}
    body={<SerialTable article={article} type={type} serials={[serial]} />}
  />
));
