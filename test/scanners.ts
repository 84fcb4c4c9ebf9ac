import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const film = join(tmpdir(), `camera-${crypto.randomUUID()}.y4m`);

/** Gives the browser a camera. What it sees is a file that is read when the app opens the camera. */
export const camera = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream', `--use-file-for-fake-video-capture=${film}`];

/** Holds a QR code before the camera. */
export async function holdBeforeCamera(text: string) {
  const wasm = readFileSync(fileURLToPath(import.meta.resolve('zxing-wasm/writer/zxing_writer.wasm')));
  prepareZXingModule({ overrides: { wasmBinary: wasm.buffer } });
  const { symbol } = await writeBarcode(text);
  const [width, height, size] = [640, 480, 8];
  const picture = Buffer.alloc((width * height * 3) / 2, 128).fill(255, 0, width * height);
  const left = (width - symbol.width * size) >> 1;
  const top = (height - symbol.height * size) >> 1;
  for (const [index, shade] of symbol.data.entries()) {
    const x = left + (index % symbol.width) * size;
    const y = top + Math.floor(index / symbol.width) * size;
    for (let row = y; row < y + size; row++) picture.fill(shade, row * width + x, row * width + x + size);
  }
  writeFileSync(film, Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 C420jpeg\nFRAME\n`), picture]));
  onTestFinished(() => rmSync(film));
}

/** Types a code as fast as a scanner does, wherever the focus is. */
export const scan = (page: Page, code: string) => typeFast(page, [...code, 'Enter']);

/** Says itself when each key was pressed, 5 ms after the one before: a busy machine would be slower than any scanner. */
export async function typeFast(page: Page, keys: Iterable<string>, start = Date.now()) {
  const keyboard = await page.context().newCDPSession(page);
  await Promise.all(
    [...keys].flatMap((key, index) => {
      const timestamp = (start + index * 5) / 1000;
      return [
        keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text: key === 'Enter' ? '\r' : key, timestamp }),
        keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', key, timestamp }),
      ];
    }),
  );
}

/** With the scanner that is built into a terminal. */
export const scanWithTerminal = (page: Page, scanData: string, symbology = 'EAN13') =>
  page.evaluate((scan) => new BroadcastChannel('scanner').postMessage(scan), {
    maker: 'zebra',
    message: JSON.stringify({ scanData, symbology: `LABEL-TYPE-${symbology}` }),
  });
