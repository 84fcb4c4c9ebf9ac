import type { MobileSettings } from '../../session/user.ts';
import { type Paper, paperOf } from '../columns.ts';

const modes = ['BluetoothLowEnergy', 'ClassicBluetooth', 'Screen', 'StarPrint', 'BinaryPrint', 'DebugPrint', 'Sunmi', 'Recording'] as const;
export type PrinterMode = (typeof modes)[number];

/** How fast a printer takes a ticket. Weak ones lose what comes too fast. */
export interface Pace {
  /** In bytes. */
  chunkSize: number;
  /** After each chunk, in milliseconds. */
  pause: number;
}

export interface ReceiptPrinter {
  mode: PrinterMode;
  address: string;
  name?: string | null;
  paper: Paper;
  /** The whole ticket is bold. */
  bold: boolean;
  pace: Pace;
}

/** The printer that the user has chosen in the settings; nothing when there is none. */
export function receiptPrinter(settings: Partial<MobileSettings> | null | undefined): ReceiptPrinter | undefined {
  const address = settings?.bluetoothPrinterAddress?.trim();
  if (!settings || !address) return;
  const mode = modes.find((mode) => settings.bluetoothPrinterType === storedMode(mode)) ?? 'Screen';
  return {
    mode,
    address,
    name: settings.bluetoothPrinterName,
    paper: paperOf(settings.bluetoothPrinterPaperWidth, { isBuiltIn: mode === 'Sunmi' }),
    bold: settings.bluetoothPrinterBoldMode ?? false,
    pace: paceOf(settings.bluetoothPrinterPrintSpeed ?? 1),
  };
}

/** The way to a printer, as the settings keep it. */
export const storedMode = (mode: PrinterMode) => `BluetoothMode.${mode}`;

const slowPaces: Pace[] = [
  { pause: 1000, chunkSize: 1024 },
  { pause: 500, chunkSize: 512 },
  { pause: 200, chunkSize: 256 },
  { pause: 50, chunkSize: 128 },
  { pause: 10, chunkSize: 64 },
];

const paceOf = (speed: number): Pace => slowPaces[speed < 0 ? 1 : speed] ?? { pause: 1, chunkSize: 64 * 2 ** (speed - 3) };
