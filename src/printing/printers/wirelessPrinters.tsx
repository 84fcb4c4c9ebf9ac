import { bluetoothPrinters } from '../../device/bluetoothPrinters.ts';
import type { WirelessPrinters } from '../../device/printerLink.ts';
import { serialPrinters } from '../../device/serialPrinters.ts';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { DialogFrame } from '../../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../../ui/dialogs/dialogs.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import type { PrinterMode, ReceiptPrinter } from './receiptPrinter.ts';

/** The printers that the browser's own chooser finds, by how they are reached. */
export const wirelessPrinters: Partial<Record<PrinterMode, WirelessPrinters>> = {
  BluetoothLowEnergy: bluetoothPrinters,
  ClassicBluetooth: serialPrinters,
};

/** Opens the browser's chooser; nothing when the user chose no printer, or there is none to choose. */
export async function chooseWireless(printers: WirelessPrinters, address?: string) {
  try {
    if (await printers.areAvailable()) return await printers.choose(address);
    await showError(byKey('bluetooth_not_available'));
  } catch (error) {
    await showError(failureText(error));
  }
}

/** After a restart the browser doesn't know the printer any more. Its chooser opens only after a tap: so there is a button to tap. */
export async function chooseIfForgotten({ mode, address, name }: ReceiptPrinter): Promise<boolean> {
  const printers = wirelessPrinters[mode];
  if (!printers || (await printers.knows(address))) return true;
  const chosen = await openDialog<boolean>((close) => (
    <DialogFrame
      title={byKey('bluetooth_printer')}
      onClose={() => close()}
      actions={
        <BigMaterialButton
          text={byKey('choose_printer')}
          data-testid="choose_printer"
          onClick={async () => (await chooseWireless(printers, address)) && close(true)}
        />
      }
    >
      {byKey('printer_forgotten_by_browser', name)}
    </DialogFrame>
  ));
  return chosen ?? false;
}
