import { bluetoothPrinters } from '../device/bluetoothPrinters.ts';
import { printPage } from '../device/print.ts';
import { serialPrinters } from '../device/serialPrinters.ts';
import { starPrinters } from '../device/starPrinters.ts';
import { hasTrialDevices } from '../device/trial.ts';
import { type PrinterMode, type ReceiptPrinter, receiptPrinter, storedMode } from '../printing/printers/receiptPrinter.ts';
import { chooseWireless, wirelessPrinters } from '../printing/printers/wirelessPrinters.tsx';
import { printTicket } from '../printing/printTicket.tsx';
import { testTicket } from '../printing/testTicket.ts';
import { failureText } from '../server/failure.ts';
import { changeSettings, currentUser } from '../session/session.ts';
import { hasRole, type User } from '../session/user.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { offered } from '../ui/actions.tsx';
import { showError } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../ui/overlay.ts';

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

/** Lets the user choose his receipt printer. The present one is marked, and can be forgotten. */
export async function pickReceiptPrinter() {
  const user = currentUser();
  const present = receiptPrinter(user?.mobileSettings);
  const connections = offered(connectionsFor(user));
  const picked = await showOptionPicker(byKey('connection_type'), connections, ({ label }) => byKey(label), {
    chosen: connections.find(({ mode }) => mode === present?.mode),
    mapToSubtitle: ({ mode, find }) => (find && mode === present?.mode ? present.name : undefined),
    showClearButton: true,
  });
  if (picked === null) return forgetPrinter(present);
  const found = picked?.find ? await picked.find() : picked;
  if (!picked || !found?.address) return;
  changeSettings({
    bluetoothPrinterName: ('name' in found && found.name) || byKey(picked.label),
    bluetoothPrinterAddress: found.address,
    bluetoothPrinterType: storedMode(picked.mode),
  });
}

async function forgetPrinter(printer: ReceiptPrinter | undefined) {
  changeSettings({ bluetoothPrinterName: null, bluetoothPrinterAddress: null, bluetoothPrinterType: null });
  if (printer) await wirelessPrinters[printer.mode]?.forget(printer.address);
}

async function findStarPrinter(): Promise<FoundPrinter | undefined> {
  try {
    const found = await withOverlay(starPrinters.find);
    const picked = await showOptionPicker(byKey('star_micronics_printer'), found, ({ modelName }) => modelName, {
      mapToSubtitle: ({ macAddress }) => macAddress,
      emptyText: byKey('star_printer_not_found'),
    });
    return picked && { address: picked.portName, name: picked.modelName };
  } catch (error) {
    await showError(failureText(error));
  }
}

export const printTestTicket = () => printTicket(testTicket(currentUser()?.companySettings?.pantheonCompanyImage));

export async function printA4TestPage() {
  try {
    await withOverlay(() => printPage('<h1>Test print</h1>'));
  } catch (error) {
    await showError(failureText(error));
  }
}
