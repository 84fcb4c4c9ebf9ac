import { bluetoothPrinters } from '../device/printers/bluetoothPrinters.ts';
import { serialPrinters } from '../device/printers/serialPrinters.ts';
import { starPrinters } from '../device/printers/starPrinters.ts';
import { hasTrialDevices } from '../device/trial.ts';
import { loadedHere } from '../server/loaded.ts';
import { changeSettings, currentUser } from '../session/session.ts';
import { hasRole, type User } from '../session/user.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { offered } from '../ui/actions.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { type PrinterMode, type ReceiptPrinter, receiptPrinter, storedMode } from './printers/receiptPrinter.ts';
import { chooseWireless, wirelessPrinters } from './printers/wirelessPrinters.ts';

interface Connection {
  label: TextKey;
  mode: PrinterMode;
  /** Printers that have to be found: nothing when the user chose none. */
  find?: () => Promise<FoundPrinter | undefined>;
  /** By it the printing knows a printer that needn't be searched for. */
  address?: string;
  when?: boolean;
}

interface FoundPrinter {
  address: string;
  name?: string | null;
}

const connectionsFor = (user: User | undefined): Connection[] => [
  { label: 'classic_bluetooth', mode: 'ClassicBluetooth', find: () => chooseWireless(serialPrinters) },
  { label: 'bluetooth_low_energy', mode: 'BluetoothLowEnergy', find: () => chooseWireless(bluetoothPrinters) },
  { label: 'star_micronics_printer', mode: 'StarPrint', find: findStarPrinter },
  { label: 'print_to_screen', mode: 'Screen', address: 'ISPIS_NA_EKRAN' },
  { label: 'sunmi_printer', mode: 'Sunmi', address: 'SUNMI_ISPIS' },
  { label: 'binary_print', mode: 'BinaryPrint', address: 'BINARNI_ISPIS', when: hasRole(user, 'Tester') },
  { label: 'debug_print', mode: 'DebugPrint', address: 'DEBUG_ISPIS', when: hasRole(user, 'Tester') },
  { label: 'recording_printer', mode: 'Recording', address: 'PROBNI_PISAC', when: hasTrialDevices },
];

/** Lets users choose their receipt printer, and answers whether they did. The present one is marked, and can be forgotten. */
export async function pickReceiptPrinter(): Promise<boolean> {
  const user = currentUser();
  const present = receiptPrinter(user?.mobileSettings);
  const connections = offered(connectionsFor(user));
  const picked = await showOptionPicker(byKey('connection_type'), connections, ({ label }) => byKey(label), {
    chosen: connections.find(({ mode }) => mode === present?.mode),
    mapToSubtitle: ({ mode, find }) => (find && mode === present?.mode ? present.name : undefined),
    showClearButton: true,
  });
  if (picked === null) await forgetPrinter(present);
  const found = picked?.find ? await picked.find() : picked;
  if (!picked || !found?.address) return false;
  changeSettings({
    bluetoothPrinterName: ('name' in found && found.name) || byKey(picked.label),
    bluetoothPrinterAddress: found.address,
    bluetoothPrinterType: storedMode(picked.mode),
  });
  return true;
}

async function forgetPrinter(printer: ReceiptPrinter | undefined) {
  changeSettings({ bluetoothPrinterName: null, bluetoothPrinterAddress: null, bluetoothPrinterType: null });
  if (printer) await wirelessPrinters[printer.mode]?.forget(printer.address);
}

async function findStarPrinter(): Promise<FoundPrinter | undefined> {
  const found = await loadedHere(() => withOverlay(starPrinters.find));
  const picked =
    found &&
    (await showOptionPicker(byKey('star_micronics_printer'), found, ({ modelName }) => modelName, {
      mapToSubtitle: ({ macAddress }) => macAddress,
      emptyText: byKey('star_printer_not_found'),
    }));
  return picked && { address: picked.portName, name: picked.modelName };
}
