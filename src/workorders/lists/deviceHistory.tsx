import QrCodeIcon from '@mui/icons-material/QrCode2';
import IconButton from '@mui/material/IconButton';
import { scanBarcode } from '../../scanning/camera/camera.ts';
import { parseBarcode, serialNumberOn, serialNumbersOn } from '../../scanning/codes/barcode.ts';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { refuseScan, useScans } from '../../scanning/scans.ts';
import type { DocumentType } from '../../session/user.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import { open } from '../../ui/navigation.tsx';

/** Asks for a device by its serial number, or a part of it, and shows all that was ever done to it. */
export async function openDeviceHistory(types: readonly DocumentType[]) {
  const serial = await askForSerialNumber(types);
  if (serial) await open('deviceHistory', { types, serial });
}

/** Typed or scanned; nothing when the user left, or entered nothing. */
export async function askForSerialNumber(types: readonly Pick<DocumentType, 'skipGS1BarcodeCheck'>[]): Promise<string | undefined> {
  const skipGS1 = types.every(({ skipGS1BarcodeCheck: skips }) => skips);
  const read = (scanned: ScannedCode | undefined) => {
    const label = scanned && parseBarcode(scanned, { skipGS1 });
    return label && serialNumberOn(label);
  };
  let wantsCamera = false;
  const entered = await showManualInputDialog(byKey('enter_serial_number'), {
    lines: 1,
    bottomText: byKey('serial_number_search_does_not_need_to_be_exact'),
    topAction: (close) => (
      <ScanButton
        onScan={(scanned) => {
          const serial = read(scanned);
          if (serial) close(serial);
          else refuseScan(byKey('barcode_not_read'));
        }}
        onClick={() => {
          wantsCamera = true;
          close();
        }}
      />
    ),
  });
  if (wantsCamera) return read(await scanBarcode());
  return truthy(entered) ? entered : undefined;
}

/** The number under which a device may have come in too: a scanner can take the beginning of a maker's own one for a label's identifier. */
export function otherNumber(serial: string): string {
  const code = parseBarcode({ text: serial, symbology: 'DATAMATRIX' });
  return (code && serialNumbersOn(code).at(-1)) ?? serial;
}

interface ScanButtonProps {
  onScan: (scanned: ScannedCode) => void;
  onClick: () => void;
}

/** Opens the camera. While it is there, the terminal's own scanner needs no button. */
function ScanButton({ onScan, onClick }: ScanButtonProps) {
  useScans((text, symbology) => onScan({ text, symbology }));
  return (
    <IconButton aria-label={byKey('scanning')} title={byKey('scanning')} onClick={onClick}>
      <QrCodeIcon />
    </IconButton>
  );
}
