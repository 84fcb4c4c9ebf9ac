import type { Page } from 'playwright-core';
import { test } from 'vitest';
import { appears, openApp, reads, signIn, trouble } from './app.ts';

/** Where e-invoices can be opened by hand. */
async function openDiagnostics(): Promise<Page> {
  const page = await openApp();
  await signIn(page, 'demo');
  await page.getByTestId('settings_button').click();
  await page.getByTestId('settings_details').click();
  return page;
}

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

test('new e-invoices are fetched once, and a received one can be read', async () => {
  const page = await openDiagnostics();
  await press(page, 'fetch new ones');
  await appears(page, 'e_invoice_report');
  // New suppliers' invoices lie elsewhere until somebody has said what they are; whether one has come depends on the day.
  const newest = await page
    .getByTestId(/^\d\d9000\d{7}$/)
    .last()
    .textContent();
  await page.goBack();
  await press(page, 'fetch new ones');
  await page.getByText('Nema novih e-računa').waitFor();

  // What the server says instead of the file is not the invoice.
  await trouble({ operation: 'GET /api/TMnFiles/File', kind: 'error', times: 2 });
  await press(page, 'received');
  await page.getByTestId('raw_xml').click();
  await page.getByText('E-račun nije učitan').click();
  await page.getByText('<cbc:ID>').first().waitFor();
  await page.getByTestId('einvoice_tab').click();
  const [number] = /\d+\/1\/1/.exec(newest ?? '') ?? ['no number'];
  await reads(page, 'einvoice-header', new RegExp(number));
});
