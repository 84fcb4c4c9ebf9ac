import { readFileSync } from 'node:fs';
import { PDFDocument } from '@cantoo/pdf-lib';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { pdfFile } from '../dev-server/files/onePagePdf.ts';
import { openApp, reads, signIn } from './app.ts';

const sample = (name: string) => readFileSync(new URL(`../src/office/samples/${name}`, import.meta.url));

/** Files that another app shares with this one. */
const share = (page: Page, files: Record<string, Buffer>) =>
  page.evaluate(
    (shared) => {
      const dataTransfer = new DataTransfer();
      for (const [name, content] of shared)
        dataTransfer.items.add(new File([Uint8Array.from(atob(content), (letter) => letter.charCodeAt(0))], name));
      document.body.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
    },
    Object.entries(files).map(([name, content]) => [name, content.toString('base64')] as const),
  );

test('office files open on the device, once their reader could be loaded, with pictures, and a damaged one says that it is not readable', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  await share(page, {
    'cjenik.xlsx': sample('cjenik.xlsx'),
    'ponuda.docx': sample('ponuda.docx'),
    'izvjesce.pptx': sample('izvjesce.pptx'),
    'oštećena.docx': Buffer.from('PK\x03\x04 and no more'),
  });
  await page.getByText('Ulazni računi').last().click();
  await page.getByTestId('one_document').click();
  await page.getByTestId('files-tab').click();
  const openFile = (name: string) => page.getByTestId('archive-file').filter({ hasText: name }).click();
  const viewer = page.getByTestId('office-viewer').last();

  await page.route(/officeWorker/, (route) => route.abort());
  await openFile('cjenik.xlsx');
  const failure = viewer.getByRole('button');
  await failure.waitFor();
  expect(await failure.textContent()).not.toContain('Datoteka');
  await page.unroute(/officeWorker/);
  await failure.click();
  await page.getByRole('cell', { name: '1.234,50 €' }).waitFor();
  await reads(page, 'office-viewer', /Zaliha.*12\.345,678/);
  await page.goBack();

  for (const [name, text] of [
    ['ponuda.docx', /Hrastov parket.*2\.080,65/s],
    ['izvjesce.pptx', /Prodaja u 2026\..*Zagreb/s],
  ] as const) {
    await openFile(name);
    await expect.poll(() => viewer.textContent()).toMatch(text);
    const picture = viewer.locator('img').first();
    await picture.scrollIntoViewIfNeeded();
    await expect.poll(() => picture.evaluate((image) => (image as HTMLImageElement).naturalWidth)).toBeGreaterThan(0);
    await page.goBack();
  }

  await openFile('oštećena.docx');
  await expect.poll(() => viewer.textContent()).toContain('Datoteka nije učitana');
});

test('a PDF that claims 200,000 pages shows those that somebody looks at, also the last ones, and no others', async () => {
  const part = (count: number, kid: number) => `<</Type/Pages/Count ${20 * count}/Kids[${`${kid} 0 R `.repeat(20)}]>>`;
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  const parts = [part(1, 2), part(20, 3), part(400, 4), `<</Type/Pages/Count 200000/Kids[${'5 0 R '.repeat(25)}]>>`];
  await share(page, { 'dnevnik.pdf': pdfFile(['<</Type/Catalog/Pages 6 0 R>>', '<</Type/Page/MediaBox[0 0 595 842]>>', ...parts]) });
  await page.getByText('Ulazni računi').last().click();
  await page.getByTestId('files-tab').click();
  await page.getByTestId('archive-file').click();
  const view = page.getByTestId('pdf_view');
  const pages = view.getByRole('img');
  await pages.locator('canvas').first().waitFor();
  expect(await view.getAttribute('data-pages')).toBe('200000');
  expect(await pages.count()).toBeLessThan(100);
  await view.evaluate((element) => element.scrollTo(0, element.scrollHeight));
  await view
    .getByRole('img', { name: /^Stranica 19\d{4}$/ })
    .locator('canvas')
    .first()
    .waitFor();
  expect(await pages.count()).toBeLessThan(100);
});

test('a PDF with a password says so, and offers no second try', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  const pdf = await PDFDocument.create();
  pdf.addPage();
  pdf.encrypt({ userPassword: 'tajna' });
  await share(page, { 'ugovor.pdf': Buffer.from(await pdf.save()) });
  await page.getByText('Ulazni računi').last().click();
  await page.getByTestId('files-tab').click();
  await page.getByTestId('archive-file').click();
  const view = page.getByTestId('pdf_view');
  await view.getByText('Ovaj PDF ima lozinku').waitFor();
  expect(await view.getByRole('button').count()).toBe(0);
});
