import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { prepareZXingModule as prepareReader, readBarcodes } from 'zxing-wasm/reader';
import { prepareZXingModule as prepareWriter } from 'zxing-wasm/writer';
import { pdf417 } from '../ticket.ts';
import { dotsOf } from './pictures.ts';
import { type Pixels, withContrast, withLongerSide, withQuarterTurn } from './pixels.ts';

const wasm = (name: string) => ({ wasmBinary: readFileSync(fileURLToPath(import.meta.resolve(`zxing-wasm/${name}`))).buffer });

const slip = `HRVHUB30
EUR
000000000012355
ŽELJKO ŠIMIĆ
ULICA KRALJA ZVONIMIRA 117
10000 ZAGREB
DEMO D.O.O.
SAVSKA CESTA 41
10000 ZAGREB
HR1210010051863000160
HR00
123-1-2026
COST
Račun 123-1-2026
`;

test.each([
  ['flat', false, { width: 376, height: 128 }],
  ['upright', true, { width: 187, height: 564 }],
])('a payment code can be scanned when it stands %s', async (_, vertical, size) => {
  await import('./codeWriter.ts');
  prepareWriter({ overrides: wasm('writer/zxing_writer.wasm') });
  prepareReader({ overrides: wasm('reader/zxing_reader.wasm') });
  const dots = (await dotsOf(pdf417(slip, { vertical }) as never, { image: 384, uprightCode: 562 })) as Pixels;
  expect(dots).toMatchObject(size);
  const data = new Uint8ClampedArray(dots.greys.length * 4).map((_, index) => (index % 4 === 3 ? 255 : (dots.greys[index >> 2] as number)));
  const [code] = await readBarcodes({ data, width: dots.width, height: dots.height } as ImageData, { formats: ['PDF417'] });
  expect(code?.text).toBe(slip);
});

const picture = (width: number, ...greys: number[]): Pixels => ({
  width,
  height: greys.length / width,
  greys: Uint8ClampedArray.from(greys),
});

test('images are made as large as their place', () => {
  const greys = new Uint8ClampedArray();
  expect(withLongerSide({ width: 1200, height: 300, greys }, 375)).toMatchObject({ width: 375, height: 94 });
  expect(withLongerSide({ width: 300, height: 1200, greys }, 375)).toMatchObject({ width: 94, height: 375 });
  expect(withLongerSide(picture(2, 1, 2), 4)).toEqual(picture(4, 1, 1, 2, 2, 1, 1, 2, 2));
  expect(withQuarterTurn(picture(2, 1, 2, 3, 4))).toEqual(picture(2, 3, 1, 4, 2));
  expect(withContrast(picture(3, 100, 150, 200))).toEqual(picture(3, 0, 128, 255));
});
