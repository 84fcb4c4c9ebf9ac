import { expect, test } from 'vitest';
import { appears, openApp, reads, signIn } from './app.ts';

test('office files open on the device, once their reader could be loaded, with pictures, and a damaged one says that it is not readable', async () => {
  const page = await openApp();
  await signIn(page, 'admin');
  await page.getByTestId('settings_button').click();
  await page.getByText('Detalji').click();

  await page.route(/officeWorker/, (route) => route.abort());
  await page.getByRole('button', { name: 'cjenik.xlsx' }).first().click();
  const failure = page.getByTestId('office-viewer').getByRole('button');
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
    await page.getByRole('button', { name }).first().click();
    await reads(page, 'office-viewer', text);
    const picture = page.getByTestId('office-viewer').locator('img').first();
    await picture.scrollIntoViewIfNeeded();
    await expect.poll(() => picture.evaluate((image) => (image as HTMLImageElement).naturalWidth)).toBeGreaterThan(0);
    await page.goBack();
  }

  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'any file' }).first().click();
  await (await chooser).setFiles({ name: 'ponuda.docx', mimeType: '', buffer: Buffer.from('PK\x03\x04 and no more') });
  await appears(page, 'office-viewer');
  await reads(page, 'office-viewer', 'Datoteka nije učitana');
});
