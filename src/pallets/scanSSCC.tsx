/*
 * Shows a dialog that stays open until a pallet label with an SSCC is scanned or the user leaves.
 * Codes from the camera button and from `useScans` both run through `take`, which either closes
 * the dialog with the number or shows why the code didn't fit.
 */
import LinearProgress from '@mui/material/LinearProgress';
import { useState } from 'react';
import { beep } from '../device/sounds.ts';
import { CameraButton } from '../scanning/camera/CameraButton.tsx';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import type { ScannedCode } from '../scanning/codes/symbologies.ts';
import { useScans } from '../scanning/scans.ts';
import { byKey } from '../text/texts.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';
import css from './PalletBar.module.css';

/** Waits for the logistic label of a pallet and answers its number; nothing when the user gave up. */
export const scanSSCC = (): Promise<string | undefined> => openDialog<string>((close) => <ScanSSCCDialog close={close} />);

function ScanSSCCDialog({ close }: { close: (sscc?: string) => void }) {
  const [problem, setProblem] = useState<string>();
  const take = (scanned: ScannedCode) => {
    const code = parseBarcode(scanned);
    // A barcode that can't be parsed and one without an SSCC are treated alike: the dialog stays
    // open for the next scan.
    if (code?.sscc) {
      beep.success();
      return close(code.sscc);
    }
    beep.error();
    // A code that holds a GTIN instead is named in the message, so the user sees what he scanned.
    setProblem(byKey('invalid_sscc_barcode_x', code?.gtin));
  };
  useScans((text, symbology) => take({ text, symbology }));
  return (
    <DialogFrame
      title={byKey('scan_sscc_barcode')}
      hasWayOut
      tools={<CameraButton onScan={take} />}
      onClose={() => close()}
      actions={<BigMaterialButton text={byKey('cancel')} color="inherit" onClick={() => close()} />}
    >
      <LinearProgress />
      {problem && <p className={css.problem}>{problem}</p>}
    </DialogFrame>
  );
}
