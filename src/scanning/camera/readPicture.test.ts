import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { beforeAll, expect, test } from 'vitest';
import { prepareZXingModule as prepareReader } from 'zxing-wasm/reader';
import { prepareZXingModule as prepareWriter, writeBarcode } from 'zxing-wasm/writer';
import { readPicture } from './readPicture.ts';

beforeAll(() => {
  const wasm = (name: string) => ({ wasmBinary: readFileSync(fileURLToPath(import.meta.resolve(`zxing-wasm/${name}`))).buffer });
  prepareReader({ overrides: wasm('reader/zxing_reader.wasm') });
  prepareWriter({ overrides: wasm('writer/zxing_writer.wasm') });
});

type Format = NonNullable<Parameters<typeof writeBarcode>[1]>['format'];

/** A white picture with codes on it, each by its text and where its middle is. */
async function pictureOf(...codes: { text: string; format?: Format; options?: string; x?: number; y?: number }[]) {
  const [width, height] = [800, 600];
  const data = new Uint8ClampedArray(width * height * 4).fill(255);
  for (const { text, x = width / 2, y = height / 2, ...options } of codes) {
    const { symbol, error } = await writeBarcode(text, options);
    if (error) throw new Error(error);
    const size = 2;
    for (let row = 0; row < symbol.height * size; row++)
      for (let column = 0; column < symbol.width * size; column++) {
        const shade = symbol.data[Math.floor(row / size) * symbol.width + Math.floor(column / size)] ?? 255;
        const at = (y - symbol.height + row) * width + x - symbol.width + column;
        data.fill(shade, at * 4, at * 4 + 3);
      }
  }
  return { data, width, height } as ImageData;
}

const gs1 = '(01)03856012345674(10)AB1(21)77';
const elements = '010385601234567410AB1\u001d2177';

test.each([
  ['a web address', { text: 'https://primjer.hr/čšž' }, 'https://primjer.hr/čšž', 'QRCODE'],
  ['an article', { text: '3856012345670', format: 'EAN13' }, '3856012345670', 'EAN13'],
  ['a small article', { text: '96385074', format: 'EAN8' }, '96385074', 'EAN8'],
  ['an American article', { text: '012345678905', format: 'UPCA' }, '012345678905', 'UPCA'],
  ['a small American article', { text: '01234565', format: 'UPCE' }, '01234565', 'UPCE0'],
  ['a shelf', { text: 'A-01-02', format: 'Code128' }, 'A-01-02', 'CODE128'],
  ['a carton with lot and serial number', { text: gs1, format: 'Code128', options: 'gs1' }, elements, 'EAN128'],
  ['a part with lot and serial number', { text: gs1, format: 'DataMatrix', options: 'gs1' }, elements, 'EAN128'],
  ['a device in a square code', { text: '(21)035WL26498765', format: 'DataMatrix', options: 'gs1' }, '21035WL26498765', 'EAN128'],
  ['a device in a QR code', { text: '(21)035WL26498765', options: 'gs1' }, '21035WL26498765', 'EAN128'],
  ["a maker's own number that looks like it", { text: '21035WL26498765', format: 'DataMatrix' }, '21035WL26498765', 'DATAMATRIX'],
  ['a transport unit', { text: '12345678', format: 'ITF' }, '12345678', 'I2OF5'],
] as const)('reads the code of %s', async (_, code, text, symbology) => {
  expect(await readPicture(await pictureOf(code))).toEqual({ text, symbology });
});

test('of several codes the one nearest to the middle counts', async () => {
  const picture = await pictureOf({ text: 'left', x: 250 }, { text: 'near', x: 440, y: 280 }, { text: 'below', y: 500 });
  expect(await readPicture(picture)).toMatchObject({ text: 'near' });
});

test('a picture without a code has none', async () => {
  expect(await readPicture(await pictureOf())).toBeUndefined();
});
