// Makes PDFs beside the page, which stays usable meanwhile.
import type { A4Paper } from '../a4.ts';
import { makePdf, prepare } from './makePdf.ts';

addEventListener('message', async ({ data: { id, paper } }: MessageEvent<{ id: number; paper?: A4Paper }>) => {
  try {
    if (!paper) await prepare();
    postMessage({ id, file: paper && (await makePdf(paper)) });
  } catch (error) {
    postMessage({ id, error });
  }
});
