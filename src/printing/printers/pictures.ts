import { dprint } from '../../reports/log.ts';
import type { Alignment, TicketOperation, TicketPicture, Writing } from '../ticket.ts';
import { type Pixels, withContrast, withLongerSide, withQuarterTurn, withSize } from './pixels.ts';

type QrCode = Extract<TicketPicture, { kind: 'qrCode' }>;
type Drawn = Exclude<TicketPicture, QrCode>;

/** A part of a ticket, ready for the printer, which draws QR codes itself. */
export type Printable = Writing | QrCode | { kind: 'dots'; dots: Pixels; position: Alignment };

/** The longer sides of images and of codes that stand upright, in dots, where a ticket doesn't say them. */
interface Sizes {
  image: number;
  /** Without it all codes lie flat. */
  uprightCode?: number;
}

/** A ticket with its images and payment codes as they lie on the paper. */
export async function withDots(operations: readonly TicketOperation[], sizes: Sizes): Promise<Printable[]> {
  const printable: Printable[] = [];
  for (const operation of operations) {
    if (operation.kind !== 'image' && operation.kind !== 'pdf417') {
      printable.push(operation);
      continue;
    }
    const dots = await dotsOf(operation, sizes);
    if (dots) printable.push({ kind: 'dots', dots, position: operation.kind === 'image' ? operation.position : 'center' });
  }
  return printable;
}

/** The dots of an image; nothing for one that can't be read. */
export async function dotsOf(picture: Drawn, sizes: Sizes): Promise<Pixels | undefined> {
  if (picture.kind === 'pdf417') {
    const code = await codeDots(picture.text, 'PDF417');
    if (picture.vertical && sizes.uprightCode) return withQuarterTurn(threeToOne(code, sizes.uprightCode));
    return threeToOne(code, 384);
  }
  const image = await readImage(picture.bytes);
  if (!image) return;
  const small = withLongerSide(image, picture.maxWidth ?? sizes.image);
  return picture.enhanceContrast ? withContrast(small) : small;
}

/** As wide as asked for, or a few dots less or more, so that every bar gets as many dots as the others: else scanners have trouble. */
function threeToOne(code: Pixels, width: number): Pixels {
  const barWidth = Math.max(1, Math.round(width / code.width));
  return withSize(code, code.width * barWidth, Math.round(width / 3));
}

/** The dots of a code, one for each of its bars or squares. */
export async function codeDots(text: string, format: 'PDF417' | 'QRCode'): Promise<Pixels> {
  const { writeBarcode } = await import('./codeWriter.ts');
  const { symbol, error } = await writeBarcode(text, { format, addQuietZones: false, options: format === 'PDF417' ? 'columns=7' : '' });
  if (error) throw new Error(error);
  return { width: symbol.width, height: symbol.height, greys: new Uint8ClampedArray(symbol.data) };
}

async function readImage(bytes: ArrayLike<number>): Promise<Pixels | undefined> {
  if (!bytes.length) return;
  try {
    const image = await createImageBitmap(new Blob([Uint8Array.from(bytes)]));
    const { width, height } = image;
    const context = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D;
    // Signatures have no background: on paper it is white.
    context.fillStyle = 'white';
    context.fillRect(0, 0, width, height);
    context.drawImage(image, 0, 0);
    image.close();
    const { data } = context.getImageData(0, 0, width, height);
    const color = (place: number) => data[place] as number;
    const greys = new Uint8ClampedArray(width * height).map(
      (_, index) => 0.299 * color(4 * index) + 0.587 * color(4 * index + 1) + 0.114 * color(4 * index + 2),
    );
    return { width, height, greys };
  } catch (error) {
    dprint('Image is null', error);
  }
}

export type PrintableAsFiles = Exclude<Printable, { kind: 'dots' }> | { kind: 'png'; bitmap: Uint8Array; position: Alignment };

/** A ticket with its pictures as files, for printers that take no dots. */
export const withFiles = (ticket: readonly Printable[]): Promise<PrintableAsFiles[]> =>
  Promise.all(
    ticket.map(async (operation) =>
      operation.kind === 'dots' ? { kind: 'png', bitmap: await pngOf(operation.dots), position: operation.position } : operation,
    ),
  );

async function pngOf({ width, height, greys }: Pixels): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(width, height);
  const colors = new Uint8ClampedArray(greys.length * 4).map((_, index) => (index % 4 === 3 ? 255 : (greys[index >> 2] as number)));
  canvas.getContext('2d')?.putImageData(new ImageData(colors, width, height), 0, 0);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}
