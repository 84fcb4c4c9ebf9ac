import { expect, test, vi } from 'vitest';
import { shareFile } from './share.ts';

test.each([
  ['that loaded too long to be shared lands among the downloads', 'NotAllowedError', 1],
  ['that the user doesn’t share after all stays where it is', 'AbortError', 0],
])('a file %s', async (_, reason, downloads) => {
  const link = { click: vi.fn() };
  vi.stubGlobal('document', { createElement: () => link });
  vi.stubGlobal('navigator', { canShare: () => true, share: () => Promise.reject(new DOMException('', reason)) });
  await shareFile(new File(['%PDF'], 'ponuda.pdf'), 'Ponuda');
  expect(link.click).toHaveBeenCalledTimes(downloads);
});
