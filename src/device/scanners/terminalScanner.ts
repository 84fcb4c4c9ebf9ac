/** The maker of a terminal: each has a scanner service of its own. */
export type TerminalMaker = 'bld' | 'imin' | 'sunmi' | 'unitech' | 'zebra';

/** A call to a maker's scanner service, with the names that the service has for its channel, the method and what it takes. */
interface ScannerCommand {
  channel: string;
  method: string;
  argument?: string;
}

const zebra = 'com.pelmoravin.datawedgevornel/command';

export const scannerCommands = {
  /** The service hands codes over to an app only by a profile. */
  createProfile: (name: string): ScannerCommand => ({ channel: zebra, method: 'createDataWedgeProfile', argument: name }),
  setBeam: (isOn: boolean): ScannerCommand => ({
    channel: zebra,
    method: 'sendDataWedgeCommandStringParameter',
    argument: JSON.stringify({
      command: 'com.symbol.datawedge.api.SOFT_SCAN_TRIGGER',
      parameter: isOn ? 'START_SCANNING' : 'STOP_SCANNING',
    }),
  }),
  connectImin: { channel: 'imin_scanner', method: 'connect' },
  /** Otherwise the scanner also types what its service hands over. */
  disableSunmiTyping: { channel: 'vamo_sunmi_scanner_settings', method: 'disableKeyboardOutput' },
} as const;

interface TerminalScanner {
  /** Hands over what the service says of each code that was scanned, in the maker's own form. Call the answer to hear no more. */
  listen(scanned: (maker: TerminalMaker, message: string) => unknown): () => void;
  command(command: ScannerCommand): void;
}

/**
 * The scanner that is built into a terminal. A plain browser doesn't hear it; there it can only type. To try one out, another script or window
 * plays it: `new BroadcastChannel('scanner').postMessage({ maker: 'zebra', message: '{"scanData":"123","symbology":"LABEL-TYPE-QRCODE"}' })`
 * It hears the commands on the channel "scanner-commands".
 */
export const terminalScanner: TerminalScanner = {
  listen(scanned) {
    const channel = new BroadcastChannel('scanner');
    channel.onmessage = ({ data: { maker, message } }) => void scanned(maker, message);
    return () => channel.close();
  },
  command(command) {
    const channel = new BroadcastChannel('scanner-commands');
    channel.postMessage(command);
    channel.close();
  },
};
