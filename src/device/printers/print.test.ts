import { expect, test, vi } from 'vitest';
import { printPdfFile } from './print.ts';

/** The browser's viewer, which takes a moment to read its file, and prints nothing once it was removed. */
function newViewer(page: EventTarget, printed: string[]) {
  let isOpen = true;
  setTimeout(() => isOpen && page.dispatchEvent(new MessageEvent('message', { data: { type: 'documentLoaded' } })), 50);
  return {
    style: {},
    src: '',
    remove: () => {
      isOpen = false;
    },
    postMessage({ type }: { type: string }) {
      if (isOpen && type === 'print') printed.push(this.src);
    },
  };
}

test('two papers that are to be printed at once both come out', async () => {
  const printed: string[] = [];
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page));
  vi.stubGlobal('document', { createElement: () => newViewer(page, printed), body: { append() {} } });
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => (file as File).name);
  expect(await Promise.all(['first', 'second'].map((name) => printPdfFile(new File([], name))))).toEqual([true, true]);
  expect(printed).toEqual(['first', 'second']);
});
