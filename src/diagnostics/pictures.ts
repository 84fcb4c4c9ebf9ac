/*
 * Makes the pictures for the printing trials on a canvas and hands them out as blobs. The logo,
 * the receipt and the code each pass their own drawing to the function drawn, which prepares the
 * paper and encodes the result. The last two functions turn such a blob into its encoded bytes or
 * into plain pixels.
 */
import { codeDots } from '../printing/printers/pictures.ts';
import { greyAt } from '../printing/printers/pixels.ts';
import logo from '../ui/logo.svg';

/** Draws on white paper. */
function drawn(width: number, height: number, draw: (canvas: CanvasRenderingContext2D) => void): Promise<Blob> {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  context.fillStyle = '#fff';
  // A new canvas is transparent, so the white is painted first. The fill then turns black for
  // whatever is drawn next.
  context.fillRect(0, 0, width, height);
  context.fillStyle = '#000';
  draw(context);
  // The callback gets null when the canvas can't be encoded, for example when a side is zero. That
  // becomes a rejection. Without a type given, the format is PNG.
  return new Promise((resolve, reject) => canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('No picture')))));
}

export async function logoPicture(): Promise<Blob> {
  const image = new Image();
  image.src = logo;
  // Drawing an image that hasn't loaded yet would leave the paper blank.
  await image.decode();
  return drawn(240, 240, (canvas) => canvas.drawImage(image, 0, 0, 240, 240));
}

/**
 * The columns are aligned with spaces, so they fit only in a monospaced font.
 */
const receipt = [
  'PRODAVAONICA PRIMJER d.o.o.',
  'Trg bana Jelačića 1, Zagreb',
  'OIB 12345678903',
  '',
  'Račun 25/1/1        05.03.2026.',
  '-------------------------------',
  'Kava u zrnu 1 kg   2 x  14,90',
  'Šalica             6 x   3,50',
  '-------------------------------',
  'UKUPNO                 50,80 €',
];

/** A bill of a shop that doesn't exist. */
export const receiptPicture = () =>
  drawn(384, receipt.length * 28 + 24, (canvas) => {
    canvas.font = '20px monospace';
    // Ten lines make a height of 10 * 28 + 24 = 304, with the last baseline at 32 + 9 * 28 = 284.
    // A line wider than 368 is squeezed to it, which leaves a margin of 8 on both sides.
    for (const [index, line] of receipt.entries()) canvas.fillText(line, 8, 32 + index * 28, 368);
  });

export async function codePicture(text: string): Promise<Blob> {
  const dots = await codeDots(text, 'PDF417');
  const [width, height] = [375, 125];
  // The code is stretched to fill the picture whatever its own size, so steps may be fractions:
  // 150 dots across would give 2.5.
  const [stepX, stepY] = [width / dots.width, height / dots.height];
  return drawn(width, height, (canvas) => {
    for (let y = 0; y < dots.height; y++)
      for (let x = 0; x < dots.width; x++) if (greyAt(dots, x, y) < 128) canvas.fillRect(x * stepX, y * stepY, stepX, stepY);
  });
}

export const bytesOf = async (picture: Blob) => new Uint8Array(await picture.arrayBuffer());

/** The picture unpacked: four bytes for each of its dots. */
export async function pixelsOf(picture: Blob) {
  // Pixels can be read only from a canvas, so the decoded picture is drawn onto one of its own
  // size. The logo of 240 by 240 gives 230,400 bytes, row by row, as red, green, blue and alpha.
  const bitmap = await createImageBitmap(picture);
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.drawImage(bitmap, 0, 0);
  return context.getImageData(0, 0, bitmap.width, bitmap.height).data;
}
