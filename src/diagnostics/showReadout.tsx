import { showSheet } from '../ui/dialogs/sheets.tsx';
import { ListItemBodyText } from '../ui/rows/textBlocks.tsx';
import type { Readout } from './readouts.ts';

export const showReadout = (readout: Readout) =>
  showSheet(() =>
    Object.entries(readout).map(([name, value]) => (
      <div key={name} style={{ padding: '8px 0' }}>
        <ListItemBodyText label={name} text={value} />
      </div>
    )),
  );
