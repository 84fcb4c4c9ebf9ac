// Makes PDFs beside the page, which stays usable meanwhile.
import type { A4Paper } from './a4.ts';
import { loadFonts, makePdf } from './makePdf.ts';

addEventListener('message', async ({ data: { id, paper } }: MessageEvent<{ id: number; paper?: A4Paper }>) => {
  try {
    const file = paper ? await makePdf(paper) : await loadFonts();
    postMessage({ id, file });
  } catch (error) {
    postMessage({ id, error });
  }
});
