import type { Page } from 'playwright-core';
import { fromCp852 } from '../src/printing/printers/cp852.ts';

const address = '00:00:5E:00:53:01';
const service = '000018f0-0000-1000-8000-00805f9b34fb';
const entrance = '00002af1-0000-1000-8000-00805f9b34fb';

/** A Bluetooth printer beside the device. Whenever the user is asked to choose one, they choose it. */
export async function switchPrinterOn(page: Page) {
  const air = await page.context().browser()?.newBrowserCDPSession();
  if (!air) throw new Error('No browser');
  const appear = async () => {
    await air.send('BluetoothEmulation.disable');
    await air.send('BluetoothEmulation.enable', { state: 'powered-on', leSupported: true });
    const printer = { address, name: 'POS-58', manufacturerData: [], knownServiceUuids: [service] };
    await air.send('BluetoothEmulation.simulatePreconnectedPeripheral', printer);
  };
  await appear();

  let received = Buffer.alloc(0);
  let limit = Number.POSITIVE_INFINITY;
  air.on('BluetoothEmulation.gattOperationReceived', async ({ type }) => {
    // When the link is lost, the emulation forgets the services too.
    if (type === 'connection') {
      const { serviceId } = await air.send('BluetoothEmulation.addService', { address, serviceUuid: service });
      const properties = { write: true, writeWithoutResponse: true };
      await air.send('BluetoothEmulation.addCharacteristic', { serviceId, characteristicUuid: entrance, properties });
    }
    await air.send('BluetoothEmulation.simulateGATTOperationResponse', { address, type, code: 0 });
  });
  air.on('BluetoothEmulation.characteristicOperationReceived', async ({ data = '' }) => {
    received = Buffer.concat([received, Buffer.from(data, 'base64')]);
    if (received.length < limit) return;
    limit = Number.POSITIVE_INFINITY;
    await air.send('BluetoothEmulation.simulateGATTDisconnection', { address });
  });

  const user = await page.context().newCDPSession(page);
  const answered = new Set<string>();
  await user.send('DeviceAccess.enable');
  user.on('DeviceAccess.deviceRequestPrompted', async ({ id, devices: [device] }) => {
    // It is reported twice, and a second answer can crash the browser.
    if (!device || answered.has(id)) return;
    answered.add(id);
    await user.send('DeviceAccess.selectPrompt', { id, deviceId: device.id });
  });

  return {
    paper: () => fromCp852(received),
    tearOff() {
      const paper = fromCp852(received);
      received = Buffer.alloc(0);
      return paper;
    },
    /** Once, after so many bytes. */
    loseLinkAfter(bytes: number) {
      limit = bytes;
    },
    /** The emulation ends with the page. */
    async reload() {
      await page.reload();
      await appear();
    },
  };
}

/** The tickets that came out of the recording printer. The user chooses it in the settings. */
export async function recordedTickets(page: Page): Promise<string[]> {
  const tickets: string[] = JSON.parse((await page.evaluate(() => localStorage.getItem('printedTickets'))) ?? '[]');
  return tickets.map((bytes) => fromCp852(Buffer.from(bytes, 'latin1')));
}
