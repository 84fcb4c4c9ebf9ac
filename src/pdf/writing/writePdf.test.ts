import { expect, test, vi } from 'vitest';
import { writePdf } from './writePdf.ts';

test('a paper that takes too long is stopped, and those behind it are written', async () => {
  let started = 0;
  vi.stubGlobal(
    'Worker',
    class {
      onmessage?: (event: object) => void;
      isStuck = started++ === 0;
      postMessage({ id }: { id: number }) {
        if (!this.isStuck) this.onmessage?.({ data: { id, file: [1, 2, 3] } });
      }
      terminate() {}
    },
  );
  const paper = { fontSize: 10, content: '' };
  const stopping = new AbortController();
  const endless = writePdf(paper, 'endless', stopping.signal);
  const next = writePdf(paper, 'next');
  stopping.abort(new Error('Too long'));
  await expect(endless).rejects.toThrow('Too long');
  expect((await next).size).toBe(3);
});
