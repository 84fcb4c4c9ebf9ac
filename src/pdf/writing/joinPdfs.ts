import { PDFDocument } from '@cantoo/pdf-lib';

/** All pages in one file, on paper as large as the first one: a printer takes one size for a whole job. */
export async function joinPdfs(files: readonly Blob[]): Promise<Uint8Array> {
  const [first, ...others] = files;
  if (first && !others.length) return new Uint8Array(await first.arrayBuffer());
  const joined = await PDFDocument.create();
  for (const file of files) {
    const pages = (await PDFDocument.load(await file.arrayBuffer())).getPages();
    for (const page of await joined.embedPages(pages)) {
      const paper = joined.getPages()[0]?.getSize() ?? page;
      joined.addPage([paper.width, paper.height]).drawPage(page, { x: 0, y: paper.height - page.height });
    }
  }
  return joined.save();
}
