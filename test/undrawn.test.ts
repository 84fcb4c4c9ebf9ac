/*
 * Feeds the app data that it can't draw and checks that the user always finds a way on. Each test
 * alters the answer of a named operation before the app asks for it, then goes to the page that
 * needs it. In place of that page a message with a button appears, and the test uses the button to
 * get back to a form, to a list or out of the account.
 */
import { expect, test } from 'vitest';
import { change, openApp, signIn } from './app.ts';

test('a company’s form with one comma too many can be left, and what was entered below it stays', async () => {
  const page = await openApp();
  await change(page, 'User', ({ user }: { user: { companySettings: { workOrderItemsAdditionalReportData: { jsonSchema: string } } } }) => {
    // This isn't valid JSON, so reading it throws. The form around it opens all the same; the
    // trouble begins with the button for the report.
    user.companySettings.workOrderItemsAdditionalReportData.jsonSchema = '{,}';
  });
  await signIn(page, 'servis');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  await page.getByText('Radni nalozi').click();
  await page.getByTestId('document-type-button-8000').getByTestId('main-menu-card-right-side-icon').click();
  await tap('recipient-button');
  await tap(/^customer-K/);
  await tap('start-button');
  await tap('reception-tab');
  await tap('add-line-button');
  await page.getByRole('textbox').last().fill('UPB');
  await tap('UPB-0001');
  // A locator looks for its element anew at each use, so the check at the end reads the field as
  // it is after the way back.
  const fault = page.getByLabel('Opis kvara', { exact: true });
  await fault.fill('Ne grije');
  await tap('gas-report-button');
  await page.getByText('Ova se stranica ne može prikazati').waitFor();
  await page.getByRole('button', { name: 'Natrag' }).last().click();
  expect(await fault.inputValue()).toBe('Ne grije');
});

test('a record that can’t be drawn is left out of its list, and one whose details can’t be drawn can be left for the others', async () => {
  const page = await openApp();
  type Rows = { tMnDocumentsWithStatus: { nodes: { document: { acNote: unknown } }[] } };
  await change(page, 'getTMnDocuments', ({ tMnDocumentsWithStatus: { nodes } }: Rows) => {
    // Row 0 gets a number where a text belongs, row 1 gets "Dokument 1". If the first row is left
    // out, "Dokument 1" is the first article in the list.
    for (const [index, { document }] of nodes.entries()) document.acNote = index ? `Dokument ${index}` : 7;
  });
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  const incoming = page.getByTestId('document-type-button-9000').last();
  await incoming.getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  const first = page.getByTestId('archive-list').getByRole('article').first();
  await first.waitFor();
  expect(await first.textContent()).toContain('Dokument 1');

  type Record = { singleTMnDocumentsWithStatus: { document: { tMnDocumentChatLogs: unknown } } };
  // Set only now, and for the operation that loads a single document: the list has been drawn
  // already and stays usable.
  await change(page, 'getTMnDocument', ({ singleTMnDocumentsWithStatus: { document } }: Record) => {
    document.tMnDocumentChatLogs = [7, 8].map((adTimeIns) => ({ adTimeIns }));
  });
  await first.click();
  await page.getByText('Ova se stranica ne može prikazati').waitFor();
  await page.getByRole('button', { name: 'Natrag' }).last().click();
  // The message has to be gone before the list is looked at, since a page below another can still
  // be found.
  await page.getByText('Ova se stranica ne može prikazati').waitFor({ state: 'detached' });
  await first.waitFor();
});

test('who can’t see the first page by a fault in their record signs out, and sees it when the record is right again', async () => {
  const page = await openApp();
  // The function below reads this at each answer, so setting it to false mends the record from the
  // next answer on.
  let isFaulty = true;
  await change(page, 'User', ({ user: { companySettings } }: { user: { companySettings: { pantheonCompanyName: unknown } } }) => {
    if (isFaulty) companySettings.pantheonCompanyName = 7;
  });
  await page.getByTestId('username_field').fill('maja');
  await page.getByTestId('password_field').fill('demo');
  await page.getByTestId('login_button').click();
  await page.getByText('Ova se stranica ne može prikazati').waitFor();
  // Mended before signing out, so that signing in again gets a record that can be drawn.
  isFaulty = false;
  await page.getByRole('button', { name: 'Odjavi se' }).click();
  await signIn(page, 'maja');
});
