import { hasTrialDevices } from '../trial.ts';
import type { PrinterLink } from './printerLink.ts';

/**
 * A printer for development and tests. `localStorage.printedTickets` holds what it got: a list with one text for each ticket, each character
 * a byte. `localStorage.printerLosesLinkAfter = 300` takes it away once, after so many bytes.
 */
export async function connectRecordingPrinter(): Promise<PrinterLink> {
  if (!hasTrialDevices) throw new Error('This device has no such printer');
  const earlier: string[] = JSON.parse(localStorage.getItem('printedTickets') ?? '[]');
  const limit = Number(localStorage.getItem('printerLosesLinkAfter') ?? Number.POSITIVE_INFINITY);
  let ticket = '';
  return {
    async send(bytes) {
      ticket += String.fromCharCode(...bytes);
      localStorage.setItem('printedTickets', JSON.stringify([...earlier, ticket.slice(0, limit)]));
      if (ticket.length <= limit) return;
      localStorage.removeItem('printerLosesLinkAfter');
      throw new Error('The recording printer is gone');
    },
    end: async () => {},
  };
}
