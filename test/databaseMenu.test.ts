/*
 * Builds a database outside the app with one finished but unsent document, imports it through the
 * menu and then tries to delete the data. The app must refuse, and the document must still be
 * counted after a reload.
 */
import { test } from 'vitest';
import { putText } from '../src/storage/drafts/keyValues.ts';
import { openTestData } from '../src/storage/testing.ts';
import { openApp, reads, signIn } from './app.ts';

test('a finished document comes in with an imported database, and nobody can delete it before the server has it', async () => {
  const elsewhere = await openTestData();
  await putText(elsewhere.db, { context: 'generic_documents', key: 'a' }, '{"isUnsavedButFinalized":true}');
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('settings_button').click();
  await page.getByTestId('settings_codebooks').click();

  // The wait begins before the clicks, since a file chooser that opens before anyone listens would
  // be missed.
  const choosing = page.waitForEvent('filechooser');
  await page.getByTestId('database_menu_button').click();
  await page.getByText('Uvezi bazu podataka').click();
  const database = { name: 'offline.db3', mimeType: 'application/vnd.sqlite3', buffer: Buffer.from(await elsewhere.read()) };
  await (await choosing).setFiles(database);
  await page.getByText('Dokumenti u datoteci: 1').waitFor();
  await page.getByTestId('confirm_yes').click();
  await page.getByText('Baza podataka je uspješno uvezena').waitFor();

  await page.getByTestId('database_menu_button').click();
  await page.getByText('Obriši podatke').click();
  await page.getByTestId('confirm_yes').click();
  await page.getByText('Najprije ih pošaljite').waitFor();
  await page.reload();
  // After the reload the count can't come from the page's memory, so the document was really kept.
  await reads(page, 'refresh_button', '1');
});
