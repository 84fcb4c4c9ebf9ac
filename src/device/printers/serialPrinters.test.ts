import { afterEach, expect, test, vi } from 'vitest';
import { serialPrinters } from './serialPrinters.ts';

afterEach(() => vi.unstubAllGlobals());

/** A browser that offers paired printers, the last of which the user chooses. */
function browserWith(...names: string[]) {
  let known = names.map((name) => {
    const bytes: number[] = [];
    let isOpen = false;
    const port = {
      name,
      bytes,
      open: async () => {
        if (isOpen) throw new Error('The port is already open');
        isOpen = true;
        port.writable = new WritableStream({ write: (chunk: Uint8Array) => void bytes.push(...chunk) });
      },
      close: async () => {
        if (port.writable?.locked) throw new Error('The port is in use');
        isOpen = false;
      },
      forget: async () => {
        known = known.filter((other) => other !== port);
      },
      writable: undefined as WritableStream<Uint8Array> | undefined,
    };
    return port;
  });
  const ports = known;
  vi.stubGlobal('navigator', { serial: { getPorts: async () => known, requestPort: async () => ports.at(-1) } });
  return ports;
}

test('only the printer that was chosen last is known, and each ticket leaves it free', async () => {
  const [old, chosen] = browserWith('old', 'new');
  const printer = await serialPrinters.choose();
  for (const ticket of [1, 2]) {
    const link = await serialPrinters.connect(printer?.address ?? '');
    await link.send(Uint8Array.of(ticket));
    await link.end(true);
  }
  expect([old?.bytes, chosen?.bytes]).toEqual([[], [1, 2]]);
});
