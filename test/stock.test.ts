/*
 * Checks that slow answers don't spoil what was scanned later. The tests hold back the answer to
 * the first scan, scan again, wait until the late answer has come, and only then look at the
 * screen. The first test goes on with the article that stayed: it gets a shelf and a barcode, and
 * the user leaves pages while answers are still on their way.
 */
import { expect, test } from 'vitest';
import { appears, askServer, openApp, signIn, trouble } from './app.ts';
import { scanWithTerminal } from './scanners.ts';

/**
 * Takes the first barcode the server knows for the article; an article without one makes the test
 * fail here.
 */
const codeOf = async (acIdent: string): Promise<string> => {
  const { tHeSetItem: found } = await askServer(
    `{ tHeSetItem(where: { acIdent: { eq: "${acIdent}" } }) { tHeSetItemExtItemSubj { acCode } } }`,
  );
  return found[0].tHeSetItemExtItemSubj[0].acCode;
};

test('of two articles scanned at once the last one stays on the screen, and gets its shelf and another barcode', async () => {
  const [drill, wrench] = await Promise.all(['ALE-0001', 'ALR-0014'].map(codeOf));
  const page = await openApp();
  const tapText = (text: string) => page.getByText(text, { exact: true }).last().click();
  await signIn(page, 'demo');
  await page
    .getByTestId('document-type-button-5000')
    .getByTestId(/Warehouse$/)
    .first()
    .click();
  await appears(page, 'picker-search-field');

  await trouble({ operation: 'THeSetItemExtItemSubjByBarcodeParametrized', kind: 'slow', milliseconds: 1500 });
  // Listening begins before the scan, or the answer could pass unnoticed. It is told from the
  // second one by the barcode in its request.
  const lateAnswer = page.waitForResponse((response) => !!response.request().postData()?.includes(`"barcode":"${drill}"`));
  await scanWithTerminal(page, drill ?? '');
  await scanWithTerminal(page, wrench ?? '');
  await lateAnswer;
  // Gives the late answer the time to do its harm: checked sooner, the second article would be
  // there in any case.
  await page.waitForLoadState('networkidle');
  const article = page.getByTestId('article_in_stock').last();
  await article.getByText('ALR-0014').waitFor();

  await tapText('Poveži policu');
  await tapText('Skeniraj');
  await page.getByText('Skenirajte barkod police').waitFor();
  await scanWithTerminal(page, 'Z-99-9');
  await tapText('U redu');
  await article.getByText('Z-99-9').waitFor();

  // The label of a pallet, which names the article that lies on it.
  await scanWithTerminal(page, '003856012345000000120203850001234000', 'EAN128');
  await page.getByRole('dialog').getByText('Odaberite …').click();
  // The keyboard belongs to the page that the dialog has opened.
  const search = page.getByTestId('customer-picker').getByTestId('picker-search-field');
  await search.click();
  await page.keyboard.type('alat');
  expect(await search.inputValue()).toBe('alat');
  await page.goBack();
  // Who goes back while it is saved sees it all the same.
  await trouble({ operation: 'AttachBarcodeToIdent', kind: 'slow', milliseconds: 1500 });
  await tapText('Spremi');
  await page.goBack();
  // These are the last 14 digits of the pallet's label.
  await article.getByText('03850001234000').waitFor();
  expect(await article.textContent()).toContain('ALR-0014');

  await page.goBack();
  await trouble({ operation: 'THeSetItemExtItemSubjByBarcodeParametrized', kind: 'slow', milliseconds: 1500 });
  await scanWithTerminal(page, '3850009999994');
  await page.goBack();
  await page.getByText('Nema artikla s barkodom 3850009999994').waitFor();
  // Counted after the message has come, so a dialog opened by the late answer would be seen.
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('of two fixed assets scanned at once the last one stands on top, however late the first is found', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  await page
    .getByTestId('document-type-button-8400')
    .getByTestId(/Warehouse/)
    .click();
  await page.getByText('Skenirajte osnovno sredstvo').waitFor();
  await trouble({ operation: 'SingleTHeFa', kind: 'slow', milliseconds: 1500 });
  await scanWithTerminal(page, '100001', 'CODE128');
  await scanWithTerminal(page, '100011', 'CODE128');
  // The slow asset has to be on the page first; otherwise the check below could pass before it
  // arrives.
  await page.getByText('100001').waitFor();
  await appears(page, 'asset-100011');
});
