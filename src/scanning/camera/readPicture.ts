import { type BarcodeSymbology, type ReadResult, readBarcodes } from 'zxing-wasm/reader';
import type { ScannedCode, Symbology } from '../codes/symbologies.ts';

/** The kinds of codes that the camera looks for. More would only make it slower and see codes where there are none. */
const symbologies: Partial<Record<BarcodeSymbology, Symbology>> = {
  Aztec: 'AZTEC',
  Codabar: 'CODABAR',
  Code128: 'CODE128',
  Code39: 'CODE39',
  Code93: 'CODE93',
  DataBar: 'GS1_DATABAR',
  DataMatrix: 'DATAMATRIX',
  EANUPC: 'EAN13',
  ITF: 'I2OF5',
  PDF417: 'PDF417',
  QRCode: 'QRCODE',
};

const formats = Object.keys(symbologies) as BarcodeSymbology[];

/** The code in a picture; of several, the one nearest to the middle. */
export async function readPicture(picture: ImageData): Promise<ScannedCode | undefined> {
  const found = await readBarcodes(picture, { formats, textMode: 'Plain' });
  const distance = ({ position: { topLeft, bottomRight } }: ReadResult) =>
    Math.hypot((topLeft.x + bottomRight.x - picture.width) / 2, (topLeft.y + bottomRight.y - picture.height) / 2);
  const [nearest] = found.sort((one, other) => distance(one) - distance(other));
  return nearest && scannedCode(nearest);
}

/** The marks of codes that are GS1 labels for certain, whatever they look like. */
const gs1Marks = [']C1', ']d2', ']Q3'];

function scannedCode({ text, format, symbology, symbologyIdentifier, extra }: ReadResult): ScannedCode {
  if (gs1Marks.includes(symbologyIdentifier)) return { text, symbology: 'EAN128' };
  if (format === 'EAN8') return { text, symbology: 'EAN8' };
  // The reader writes both American codes as EAN-13; labels and article records have them as they are printed.
  if (format === 'UPCE') return { text: JSON.parse(extra).UPCE, symbology: 'UPCE0' };
  if (format === 'EAN13' && text.startsWith('0')) return { text: text.slice(1), symbology: 'UPCA' };
  return { text, symbology: symbologies[symbology] ?? 'UNDEFINED' };
}
