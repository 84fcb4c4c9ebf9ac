import type { PrinterLink } from '../../device/printers/printerLink.ts';
import { inTime } from '../../server/inTime.ts';
import type { Pace } from './receiptPrinter.ts';

/** Sends a whole ticket. It fails when the link is lost on the way, and when the printer takes nothing more. */
export async function sendTicket(connect: () => Promise<PrinterLink>, bytes: Uint8Array<ArrayBuffer>, { chunkSize, pause }: Pace) {
  const rest = () => new Promise((done) => setTimeout(done, pause));
  const connecting = connect();
  const link = await answered(connecting, 35_000).catch((error) => {
    // A link that opens too late would keep the next ticket out.
    connecting.then((late) => late.end(false)).catch(() => {});
    throw error;
  });
  let isSent = false;
  try {
    await rest();
    for (let start = 0; start < bytes.length; start += chunkSize) {
      await answered(link.send(bytes.slice(start, start + chunkSize)), 15_000);
      await rest();
    }
    isSent = true;
  } finally {
    await answered(link.end(isSent), 15_000);
  }
  await rest();
}

/** Nobody waits for ever for a printer that is switched off. */
async function answered<T>(work: Promise<T>, patience: number): Promise<T> {
  const ended = work.then((answer) => ({ answer }));
  const end = await inTime(ended, patience);
  if (!end) throw new Error('The printer does not answer');
  return end.answer;
}
