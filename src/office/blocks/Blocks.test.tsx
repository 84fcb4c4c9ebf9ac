/*
 * Renders a very long text to static markup, where effects don't run, to see that only its
 * beginning is made.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { Blocks } from './Blocks.tsx';
import type { Block } from './blocks.ts';

test('of a text with 40,000 paragraphs, those that are seen first are made at once', () => {
  const paragraph = (_: unknown, index: number): Block => ({
    kind: 'paragraph',
    format: {},
    items: [{ kind: 'text', text: `Članak ${index + 1}.`, letters: {} }],
  });
  const page = renderToStaticMarkup(<Blocks blocks={Array.from({ length: 40_000 }, paragraph)} />);
  expect(page.match(/Članak \d+/g)?.slice(0, 3)).toEqual(['Članak 1', 'Članak 2', 'Članak 3']);
  // The first piece alone gives 200; the bound breaks once later pieces are made too.
  expect(page.match(/Članak/g)?.length).toBeLessThan(1000);
});
