import { bluetoothPrinters } from '../../device/printers/bluetoothPrinters.ts';
import type { WirelessPrinters } from '../../device/printers/printerLink.ts';
import { serialPrinters } from '../../device/printers/serialPrinters.ts';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import type { PrinterMode } from './receiptPrinter.ts';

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
