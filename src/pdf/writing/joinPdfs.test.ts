import { PDFDocument } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { joinPdfs } from './joinPdfs.ts';

const pdf = async (...sizes: [width: number, height: number][]) => {
  const document = await PDFDocument.create();
  for (const size of sizes) document.addPage(size).drawText('1');
  return new Blob([Uint8Array.from(await document.save())]);
};

test('the pages of all files come in their order, on paper of one size', async () => {
  const joined = await PDFDocument.load(await joinPdfs([await pdf([595, 842], [595, 842]), await pdf([300, 400])]));
  expect(joined.getPages().map((page) => page.getSize())).toEqual(Array(3).fill({ width: 595, height: 842 }));
});
