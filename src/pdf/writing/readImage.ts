import { dprint } from '../../reports/log.ts';

/** In dots to the point: as fine as an office printer prints. */
const fineness = 300 / 72;

/**
 * An image as the PDF writer takes it. It knows but two kinds of files and reads see-through ones slowly: so the browser reads whatever came, and
 * draws it no larger than needed, and on white unless something shall shine through. Nothing for one that can't be read.
 */
export async function readImage(
  file: ArrayLike<number>,
  [width, height]: readonly [number, number],
  seeThrough = false,
): Promise<ArrayBuffer | undefined> {
  if (!file.length) return;
  try {
    const image = await createImageBitmap(new Blob([Uint8Array.from(file)]));
    const scale = Math.min(1, (width * fineness) / image.width, (height * fineness) / image.height);
    const canvas = new OffscreenCanvas(Math.ceil(image.width * scale), Math.ceil(image.height * scale));
    const context = canvas.getContext('2d', { alpha: seeThrough }) as OffscreenCanvasRenderingContext2D;
    context.imageSmoothingQuality = 'high';
    context.fillStyle = 'white';
    if (!seeThrough) context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    image.close();
    return await (await canvas.convertToBlob()).arrayBuffer();
  } catch (error) {
    dprint('Image left out of a PDF:', error);
  }
}
