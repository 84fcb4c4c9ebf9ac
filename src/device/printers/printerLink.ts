/** The way to a printer that takes bytes. */
export interface PrinterLink {
  /** Fails when the link is lost. */
  send(bytes: Uint8Array<ArrayBuffer>): Promise<void>;
  /** To be called in any case, so that the next ticket finds the printer free. What is still on its way goes out, unless the ticket has failed. */
  end(isSent: boolean): Promise<void>;
}

/** Printers over the air. The browser finds them, in its own chooser, and no page reaches one that the user hasn't chosen there. */
export interface WirelessPrinters {
  areAvailable(): Promise<boolean>;
  /**
   * Opens the chooser, which the browser allows only right after a tap; nothing when the user chooses none. With the `address` of a
   * printer that the browser has forgotten, the chosen one is reached by that address.
   */
  choose(address?: string): Promise<{ address: string; name?: string } | undefined>;
  knows(address: string): Promise<boolean>;
  connect(address: string): Promise<PrinterLink>;
  forget(address: string): Promise<void>;
}

/** Answers the choice that the user makes in a dialog of the browser; nothing when they close it, which is no failure. */
export async function unlessClosed<T>(choice: Promise<T>): Promise<T | undefined> {
  try {
    return await choice;
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotFoundError') return undefined;
    throw error;
  }
}
