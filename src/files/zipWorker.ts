// Packs a file beside the page, which stays usable meanwhile.
import { zip } from '../device/zip.ts';

addEventListener('message', async ({ data: { name, content } }: MessageEvent<{ name: string; content: Uint8Array<ArrayBuffer> }>) => {
  postMessage(await zip(name, content));
});
