import { unlessClosed, type WirelessPrinters } from './printerLink.ts';

/**
 * Classic Bluetooth: printers that are paired with the device, which it offers as serial ports. A port has no address. So the browser may know
 * only one, the printer that was chosen last.
 */
export const serialPrinters: WirelessPrinters = {
  areAvailable: async () => 'serial' in navigator,
  async choose() {
    const port = await unlessClosed(navigator.serial.requestPort());
    if (!port) return;
    for (const other of await navigator.serial.getPorts()) if (other !== port) await other.forget();
    return { address: 'KLASICNI_BLUETOOTH' };
  },
  knows: async () => (await navigator.serial.getPorts()).length > 0,
  async connect() {
    const [port] = await navigator.serial.getPorts();
    if (!port) throw new Error('The serial printer has to be chosen first');
    await port.open({ baudRate: 9600 });
    const writer = (port.writable as WritableStream<Uint8Array>).getWriter();
    return {
      send: (bytes) => writer.write(bytes),
      async end(isSent) {
        try {
          await (isSent ? writer.close() : writer.abort());
        } finally {
          writer.releaseLock();
          await port.close();
        }
      },
    };
  },
  async forget() {
    for (const port of await navigator.serial.getPorts()) await port.forget();
  },
};
