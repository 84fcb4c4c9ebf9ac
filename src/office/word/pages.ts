import type { Block, Item, Paragraph, Text } from '../blocks/blocks.ts';
import type { Page } from './document.ts';

/** Stands as a text of its own where the author ends a page. */
export const pageBreak = '\f';

export const footnote = (id = '') => `footnote ${id}`;
export const endnote = (id = '') => `endnote ${id}`;

/** Sorts the text into the pages that the author began, with their notes at the end, which are numbered anew on each. */
export function pagesOf(blocks: Block[], notes: ReadonlyMap<string, Block[]>): Page[] {
  const pages: Block[][] = [[]];
  for (const block of blocks) {
    const [first = block, ...others] = block.kind === 'paragraph' ? splitAtBreaks(block) : [];
    if (first.kind === 'paragraph' && first.format.newPage) pages.push([]);
    if (!others.length || hasText(first)) pages.at(-1)?.push(first);
    for (const other of others) pages.push(hasText(other) ? [other] : []);
  }
  return pages.filter((page) => page.length).map((page) => ({ blocks: page, notes: numberNotes(page, notes) }));
}

const hasText = (block: Block) => block.kind === 'table' || block.items.length > 0;

function splitAtBreaks(paragraph: Paragraph): Paragraph[] {
  const parts: Item[][] = [[]];
  for (const item of paragraph.items) {
    if (item.kind === 'text' && item.text === pageBreak) parts.push([]);
    else parts.at(-1)?.push(item);
  }
  // The number of a list stands before the first text.
  const numbered = Math.max(
    0,
    parts.findIndex((items) => items.length),
  );
  return parts.map((items, index) => ({ ...paragraph, items, number: index === numbered ? paragraph.number : undefined }));
}

/** Writes the numbers into the text, and answers the notes with them: first the footnotes, then the endnotes. */
function numberNotes(page: Block[], notes: ReadonlyMap<string, Block[]>): Block[] {
  const references = page.flatMap(referencesIn);
  let count = 0;
  const numbered = references.map((reference) => {
    if (!reference.hasSign) reference.text = String(++count);
    const [first, ...others] = notes.get(reference.note ?? '') ?? [];
    if (first?.kind !== 'paragraph') return [];
    // Between its own number and the text many programs put a gap.
    const text = first.items[0];
    const letters = text?.kind === 'text' ? text.letters : {};
    if (text?.kind === 'text') text.text = text.text.trimStart();
    const number = reference.hasSign ? undefined : { kind: 'text' as const, text: `${reference.text} `, letters };
    return [{ ...first, number }, ...others];
  });
  const isFootnote = (index: number) => references[index]?.note?.startsWith(footnote());
  return [...numbered.filter((_, index) => isFootnote(index)), ...numbered.filter((_, index) => !isFootnote(index))].flat();
}

function referencesIn(block: Block): Text[] {
  if (block.kind === 'table') return block.rows.flatMap(({ cells }) => cells.flatMap((cell) => cell.blocks.flatMap(referencesIn)));
  return block.items.flatMap((item) => {
    if (item.kind === 'box') return item.blocks.flatMap(referencesIn);
    return item.kind === 'text' && item.note ? [item] : [];
  });
}
