import type { PrinterLink } from './printerLink.ts';
import { connectRecordingPrinter } from './recordingPrinter.ts';

/** The calls that the print service of Sunmi terminals takes. */
export type SunmiCall =
  | { method: 'ENTER_PRINTER_BUFFER'; clearEnter: boolean }
  | { method: 'EXIT_PRINTER_BUFFER'; clearExit: boolean }
  | { method: 'INIT_PRINTER' }
  | { method: 'FONT_SIZE'; size: number }
  | { method: 'RAW_DATA'; data: Uint8Array }
  | { method: 'PRINT_TEXT'; text: string }
  | { method: 'SET_ALIGNMENT'; alignment: number }
  | { method: 'PRINT_IMAGE'; bitmap: Uint8Array }
  | { method: 'PRINT_QRCODE'; data: string; modulesize: number; errorlevel: number };

/** The printer that is built into a terminal. The shell puts its channel "vamo_sunmi_integration" here; in a browser there is only the trial. */
export const sunmiPrinter: { call: (call: SunmiCall) => Promise<void> } = {
  async call(call) {
    if (call.method === 'ENTER_PRINTER_BUFFER') recorder = await connectRecordingPrinter();
    if (call.method === 'PRINT_TEXT') await recorder?.send(new TextEncoder().encode(call.text));
  },
};

let recorder: PrinterLink | undefined;
