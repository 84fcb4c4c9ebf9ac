// Makes PDFs beside the page, which stays usable meanwhile.
import { makePdf, prepare } from './makePdf.ts';
import type { WriterTask } from './writePdf.ts';

addEventListener('message', async ({ data: { id, order } }: MessageEvent<{ id: number; order: WriterTask }>) => {
  try {
    postMessage({ id, file: await carryOut(order) });
  } catch (error) {
    postMessage({ id, error });
  }
});

async function carryOut({ paper, files }: WriterTask): Promise<Uint8Array | undefined> {
  if (paper) return makePdf(paper);
  if (files) return (await import('./joinPdfs.ts')).joinPdfs(files);
  await prepare();
}
