import { readFile } from 'node:fs/promises';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { readOffice } from './readOffice.ts';
import { SlidesView } from './slides/SlidesView.tsx';
import { WordView } from './word/WordView.tsx';

const sample = (name: string) => readFile(new URL(`samples/${name}`, import.meta.url));

/** In any order: columns of a table may follow each other, and so may its rows. */
const wordsOf = (text: string) =>
  text
    .split(/\s+/)
    .filter((word) => word && word !== '•')
    .sort();

// The words are those of LibreOffice's PDF (`soffice --convert-to pdf`, `pdftotext`), without signs of lists and numbers of slides.
test.each(['ponuda.docx', 'ugovor.docx', 'izvjesce.pptx'])('%s shows all its words, each as often as it was written', async (name) => {
  const model = await readOffice(new Blob([new Uint8Array(await sample(name))]), 'hr');
  const view =
    model.kind === 'document' ? <WordView document={model} /> : model.kind === 'presentation' && <SlidesView presentation={model} />;
  const text = renderToStaticMarkup(view)
    .replace(/<(?!\/?span)[^>]*>/g, ' ')
    .replace(/<[^>]*>/g, '');
  expect(wordsOf(text)).toEqual(wordsOf(String(await sample(name.replace(/\..*/, '.txt')))));
});
