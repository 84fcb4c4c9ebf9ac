import type { ScannedCode } from '../codes/symbologies.ts';
import type { PictureAnswer } from './pictureWorker.ts';

/** Leaves the processor some air between two pictures. */
const pause = 50;

/** Opens the camera at the back of the device. It runs until the signal. */
export async function openCamera(signal: AbortSignal): Promise<MediaStream> {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  const stop = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  if (signal.aborted) stop();
  signal.addEventListener('abort', stop);
  return stream;
}

/** Makes ready what looks for codes; call the answer with a running video to wait for the first one that the user sees in it. */
export function prepareSearch(signal: AbortSignal): (video: HTMLVideoElement) => Promise<ScannedCode | undefined> {
  const worker = new Worker(new URL('./pictureWorker.ts', import.meta.url), { type: 'module' });
  signal.addEventListener('abort', () => worker.terminate());
  // Without a connection its code may not load, perhaps before there is a picture.
  const failure = new Promise<never>((_, reject) => {
    worker.onerror = reject;
  });
  failure.catch(() => undefined);

  const codeIn = (picture: ImageBitmap) => {
    worker.postMessage(picture, [picture]);
    const answer = new Promise<ScannedCode | undefined>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<PictureAnswer>) => (data.error ? reject(new Error(data.error)) : resolve(data.code));
    });
    return Promise.race([answer, failure]);
  };

  return async (video) => {
    while (!signal.aborted) {
      const { x, y, width, height } = visiblePart(video.videoWidth, video.videoHeight, video.clientWidth, video.clientHeight);
      const code = await codeIn(await createImageBitmap(video, x, y, width, height));
      if (code) return code;
      await new Promise((done) => setTimeout(done, pause));
    }
  };
}

/** The part of a picture that is seen when it covers the whole screen: only codes in sight are meant. */
export function visiblePart(pictureWidth: number, pictureHeight: number, screenWidth: number, screenHeight: number) {
  const scale = Math.max(screenWidth / pictureWidth, screenHeight / pictureHeight);
  const [width, height] = [Math.round(screenWidth / scale), Math.round(screenHeight / scale)];
  return { x: Math.round((pictureWidth - width) / 2), y: Math.round((pictureHeight - height) / 2), width, height };
}
