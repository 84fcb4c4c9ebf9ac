import { expect, test } from 'vitest';
import { appears, openApp, signIn } from './app.ts';

test('a saved delivery note is shown, and all of a customer are printed as one job', async () => {
  const page = await openApp();
  await page.evaluate(() => localStorage.setItem('handedOver', '[]'));
  const reader = /parsing/;
  await page.route(reader, (request) => request.abort());
  await signIn(page, 'demo');
  await page.getByTestId('document-group-button-deliveryNotes').click();
  await page.getByTestId('main-menu-group-overview-page').getByTestId('main-menu-card-feature-MainMenuItemFeature.List').first().click();
  await appears(page, 'picker-search-results');
  const documents = page.getByTestId(/^document-\d/);
  await documents.first().click();
  await page.getByTestId('document-actions').click();
  await page.getByText('Otvori PDF').click();
  // The connection failed while the reader of PDFs was loaded.
  const failure = page.getByTestId('pdf_view').getByText('Dio aplikacije koji je za to potreban nije se učitao');
  await failure.waitFor();
  await page.unroute(reader);
  await failure.click();
  await page.getByTestId('pdf_view').locator('canvas').first().waitFor();
  await page.goBack();
  await page.goBack();

  await page.getByTestId('picker-search-field').fill('K00022');
  await documents.filter({ hasNotText: 'K00022' }).first().waitFor({ state: 'detached' });
  await page.getByTestId('move_list_print_all_button').click();
  await page.getByTestId('confirm_yes').click();
  const printed = [{ way: 'print', file: 'moves.pdf' }];
  await expect.poll(() => page.evaluate(() => JSON.parse(localStorage.getItem('handedOver') ?? ''))).toEqual(printed);
});
