import { bluetoothPrinters } from '../../device/printers/bluetoothPrinters.ts';
import type { PrinterLink } from '../../device/printers/printerLink.ts';
import { connectRecordingPrinter } from '../../device/printers/recordingPrinter.ts';
import { serialPrinters } from '../../device/printers/serialPrinters.ts';
import { starPrinters } from '../../device/printers/starPrinters.ts';
import { sunmiPrinter } from '../../device/printers/sunmiPrinter.ts';
import { shareFile } from '../../device/sharing/share.ts';
import { dprint } from '../../reports/log.ts';
import { open } from '../../ui/navigation.tsx';
import { liftOverlay } from '../../ui/overlay.ts';
import { feed, isPicture, type TicketOperation } from '../ticket.ts';
import { ticketText } from '../writing.ts';
import { starLineMode, ticketBytes } from './escPos.ts';
import { withDots, withFiles } from './pictures.ts';
import type { PrinterMode, ReceiptPrinter } from './receiptPrinter.ts';
import { sendTicket } from './sendTicket.ts';
import { sunmiCalls } from './sunmi.ts';

/** Makes what the printer gets of the ticket. The answer sends all of it, as often as it is called, and fails when it may not have printed. */
type Driver = (ticket: readonly TicketOperation[], printer: ReceiptPrinter) => Promise<() => Promise<unknown>>;

export const drivers: Record<PrinterMode, Driver> = {
  BluetoothLowEnergy: overLink(({ address }) => bluetoothPrinters.connect(address)),
  ClassicBluetooth: overLink(({ address }) => serialPrinters.connect(address)),
  Recording: (ticket, printer) => overLink(connectRecordingPrinter)(ticket, { ...printer, pace: { chunkSize: 256, pause: 0 } }),
  async StarPrint(ticket, printer) {
    const bytes = ticketBytes(await withDots(ticket, { image: 375 }), { ...printer, commands: starLineMode });
    return () => starPrinters.print({ portName: printer.address, emulation: 'StarPRNT', codePage: 'CP852', fontStyle: 'B', bytes });
  },
  async Sunmi(ticket, printer) {
    const spaced = ticket.flatMap((operation): TicketOperation[] => (operation.kind === 'pdf417' ? [feed(1), operation] : [operation]));
    const calls = sunmiCalls(await withFiles(await withDots(spaced, { image: 384, uprightCode: 562 })), printer);
    return async () => {
      for (const call of calls) await sunmiPrinter.call(call);
    };
  },
  async Screen(ticket, { paper }) {
    return () => {
      liftOverlay();
      return open('ticketOnScreen', { ticket: withoutPictures(ticket), paper });
    };
  },
  async BinaryPrint(ticket, printer) {
    const file = new File([ticketBytes(await withDots(ticket, { image: 375 }), printer)], 'print.bin');
    return () => shareFile(file, file.name);
  },
  async DebugPrint(ticket, { paper }) {
    const text = ticketText(() => withoutPictures(ticket), paper);
    return async () => {
      for (const line of ['\n\nDEBUG PRINT START\n\n', ...text.split('\n'), '\n\nDEBUG PRINT END\n\n\n']) dprint(line);
    };
  },
};

const withoutPictures = (ticket: readonly TicketOperation[]) => ticket.filter((operation) => !isPicture(operation));

function overLink(connect: (printer: ReceiptPrinter) => Promise<PrinterLink>): Driver {
  return async (ticket, printer) => {
    const bytes = ticketBytes(await withDots(ticket, { image: 375 }), printer);
    return () => sendTicket(() => connect(printer), bytes, printer.pace);
  };
}
