/** The maker of a terminal: each has a scanner service of its own. */
export type TerminalMaker = 'bld' | 'imin' | 'sunmi' | 'unitech' | 'zebra';

/** The commands for a maker's scanner service: take the settings of this name, switch the beam on or off, or work with the app at all. */
export type ScannerCommand = { maker: 'zebra'; profile: string } | { maker: 'zebra'; beam: boolean } | { maker: 'imin'; connect: true };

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
