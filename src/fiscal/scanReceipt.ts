import { beep } from '../device/sounds.ts';
import { scanBarcodeRaw } from '../scanning/camera/camera.ts';
import { refuseScan } from '../scanning/scans.ts';
import { failureText } from '../server/failure.ts';
import { handledMutation } from '../server/handled.ts';
import { firstOIB } from '../text/oib.ts';
import { byKey } from '../text/texts.ts';
import { showSnackBar } from '../ui/dialogs/messages.tsx';
import { AddFISBarcodeMutation } from './fiscal.generated.ts';

/** Hands the code on a fiscal receipt to the server, which finds the delivery that it belongs to. */
export async function scanReceipt(): Promise<void> {
  const barcode = (await scanBarcodeRaw()) ?? '';
  const refuse = (reason: string) => refuseScan(byKey('error_x_scanned_y', reason, barcode));
  if (!barcode) return refuse(byKey('empty_barcode'));
  const taxNumber = firstOIB(barcode);
  if (!taxNumber) return refuse(byKey('oib_not_found'));
  try {
    const { fISBarcodeScanned: isTaken } = await handledMutation(AddFISBarcodeMutation, { barcode }, { allowRetry: true });
    if (!isTaken) return refuse(byKey('receipt_not_taken'));
    beep.success();
    showSnackBar(`OIB: ${taxNumber}`);
  } catch (failure) {
    refuse(failureText(failure));
  }
}
