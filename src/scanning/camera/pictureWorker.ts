// Looks for codes in the camera's pictures, beside the page, which stays smooth meanwhile.
import { prepareZXingModule } from 'zxing-wasm/reader';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url';
import type { ScannedCode } from '../codes/symbologies.ts';
import { readPicture } from './readPicture.ts';

export interface PictureAnswer {
  code?: ScannedCode;
  error?: string;
}

prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true }).catch(() => {
  // The first picture fails for the same reason and tells it.
});

const canvas = new OffscreenCanvas(1, 1);
const context = canvas.getContext('2d', { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D;

addEventListener('message', async ({ data: picture }: MessageEvent<ImageBitmap>) => {
  const answer = (message: PictureAnswer) => postMessage(message);
  try {
    answer({ code: await readPicture(pixelsOf(picture)) });
  } catch (error) {
    answer({ error: String(error) });
  }
});

function pixelsOf(picture: ImageBitmap): ImageData {
  const { width, height } = picture;
  Object.assign(canvas, { width, height });
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, width, height);
}
