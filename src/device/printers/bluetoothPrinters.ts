import { unlessClosed, type WirelessPrinters } from './printerLink.ts';

/** The Bluetooth services through which receipt printers take data. A page reaches only those that it named before the user chose a printer. */
const services = [
  0x18f0,
  0xff00,
  0xffe0,
  0xfff0,
  0xff80,
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
  '6e400001-b5a3-f393-e0a9-e50e24dcca9e',
];

/** In bytes, so much every link carries at once. Some devices silently drop what is beyond their limit, and a page can't ask for it. */
const packet = 20;

/** The printers that the user chose, by address. The browser forgets them when the page is loaded anew. */
const chosen = new Map<string, BluetoothDevice>();

/** Printers that are reached by Bluetooth Low Energy. */
export const bluetoothPrinters: WirelessPrinters = {
  areAvailable: async () => 'bluetooth' in navigator && navigator.bluetooth.getAvailability(),
  async choose(address) {
    const device = await unlessClosed(navigator.bluetooth.requestDevice({ acceptAllDevices: true, optionalServices: services }));
    if (!device) return;
    chosen.set(address ?? device.id, device);
    return { address: device.id, name: device.name };
  },
  knows: async (address) => chosen.has(address),
  async connect(address) {
    const server = await chosen.get(address)?.gatt?.connect();
    if (!server) throw new Error('The Bluetooth printer has to be chosen first');
    const entrance = await entranceOf(server);
    const write = entrance.properties.writeWithoutResponse ? 'writeValueWithoutResponse' : 'writeValueWithResponse';
    return {
      async send(bytes) {
        for (let start = 0; start < bytes.length; start += packet) await entrance[write](bytes.slice(start, start + packet));
        if (!server.connected) throw new Error('The Bluetooth printer is gone');
      },
      // It stays connected: the next ticket starts at once.
      end: async () => {},
    };
  },
  async forget(address) {
    chosen.get(address)?.gatt?.disconnect();
    chosen.delete(address);
  },
};

async function entranceOf(server: BluetoothRemoteGATTServer): Promise<BluetoothRemoteGATTCharacteristic> {
  const all: BluetoothRemoteGATTCharacteristic[] = [];
  for (const service of await server.getPrimaryServices()) all.push(...(await service.getCharacteristics()));
  const entrance = all.find(({ properties }) => properties.writeWithoutResponse) ?? all.find(({ properties }) => properties.write);
  if (!entrance) throw new Error('The Bluetooth device takes no data');
  return entrance;
}
