import { hasTrialDevices } from '../trial.ts';
import { connectRecordingPrinter } from './recordingPrinter.ts';

interface StarPrinter {
  portName: string;
  modelName: string;
  macAddress: string;
}

interface StarTicket {
  portName: string;
  emulation: 'StarPRNT';
  codePage: 'CP852';
  fontStyle: 'B';
  bytes: Uint8Array<ArrayBuffer>;
}

/** The print service of Star's printers. The shell puts it here; in a browser there is only the trial. */
export const starPrinters: { find: () => Promise<StarPrinter[]>; print: (ticket: StarTicket) => Promise<void> } = {
  find: async () => (hasTrialDevices ? [{ portName: 'BT:Trial', modelName: 'Trial', macAddress: '00:00:00:00:00:00' }] : []),
  print: async ({ bytes }) => (await connectRecordingPrinter()).send(bytes),
};
