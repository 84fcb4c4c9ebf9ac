import { expect, test } from 'vitest';
import { appears, askServer, change, openApp, reads, server, signIn, trouble } from './app.ts';
import { scanWithTerminal } from './scanners.ts';

interface Label {
  name: string;
  codes: string[];
}

test('drills come in: each is scanned or typed with its number, and then they are in stock', async () => {
  const labels: Label[] = await (await fetch(`${server}/api/labels`)).json();
  const [label = ''] = labels.find(({ name }) => name === 'Drill with its number')?.codes ?? [];
  const page = await openApp();
  const tap = (testId: string) => page.getByTestId(testId).last().click();
  const scan = (scanData: string) => scanWithTerminal(page, scanData, 'EAN128');
  await change(page, 'User', ({ user }: { user: { documentTypes: object[] } }) => {
    for (const type of user.documentTypes) Object.assign(type, { disallowChangingItemQuantityOnSerialInput: true });
  });
  await signIn(page, 'demo');
  await page.getByTestId('document-type-button-1000').click({ position: { x: 100, y: 24 } });
  await page
    .getByTestId(/^customer-D/)
    .first()
    .click();
  await appears(page, 'new_document_build_page');

  // The box tells which article it is, and the dialog what it doesn't tell.
  await scan(label.slice(0, 16));
  await tap('nastavi-rucno');
  await page.getByTestId('quantity-text-field').fill('3');
  await tap('save-item-button');
  await appears(page, 'new_item_serial_input_screen');
  await page.getByLabel('Serijski broj', { exact: true }).fill('TYPED-1');
  await page.keyboard.press('Enter');
  await appears(page, 'serial_0:TYPED-1');
  await scan('SCANNED-1');
  await scan('SCANNED-1');
  await page.getByText('Taj je serijski broj već unesen').waitFor();
  await scan('SCANNED-2');
  await reads(page, 'new-item-card-1', /TYPED-1.*SCANNED-1.*SCANNED-2/);

  // All of these vests have one size, which needs no second tap.
  await scan('3859100004381');
  await page.getByTestId('quantity-text-field').fill('5');
  await tap('save-item-button');
  await tap('option_picker_dialog_option_L');
  await page.getByTestId('new_item_serial_input_screen').waitFor({ state: 'detached' });

  await tap('header-icon-button');
  await page.getByRole('button', { name: 'Zaključi' }).click();
  await tap('confirm_yes');
  await appears(page, 'document-type-button-1000');
  const { tHeSetItem } = await askServer(
    '{ tHeSetItem(where: { tHeStockSerialNos: { some: { acSerialNo: { eq: "TYPED-1" } } } }) { tHeStockSerialNos(where: { anStock: { gt: 0 } }) { acSerialNo } } }',
  );
  const inStock = tHeSetItem[0].tHeStockSerialNos.map(({ acSerialNo }: { acSerialNo: string }) => acSerialNo);
  expect(inStock).toEqual(expect.arrayContaining(['TYPED-1', 'SCANNED-1', 'SCANNED-2']));
});

test('who saves a line with a new batch and then chooses another article gets that one', async () => {
  const page = await openApp();
  const tap = (testId: string) => page.getByTestId(testId).last().click();
  await signIn(page, 'demo');
  await tap('document-group-button-deliveryNotes');
  await page.getByTestId('document-type-button-3300').click({ position: { x: 100, y: 24 } });
  await page
    .getByTestId(/^customer-K/)
    .first()
    .click();
  await appears(page, 'new_document_build_page');
  await scanWithTerminal(page, '010385910000198410NEW', 'EAN128');
  await page.getByTestId('quantity-text-field').fill('4');
  await trouble({ operation: 'THeStockSerialNosPagedParametrized', kind: 'slow' });
  const isAsked = page.waitForRequest((request) => request.postData()?.includes('THeStockSerialNosPagedParametrized') ?? false);
  await page.keyboard.press('Enter');
  await isAsked;
  await tap('new-document-item-article-button');
  await appears(page, 'picker-search-field');
  await scanWithTerminal(page, '3859100001991');
  await reads(page, 'new-document-item-article-button', /BOJ-0002/);
  // So long the line waits for the server.
  await page.waitForTimeout(1000);
  await page.getByTestId('quantity-text-field').fill('5');
  await tap('save-item-button');
  await page.getByTestId('save-item-button').waitFor({ state: 'detached' });
  await tap('items-icon-button');
  await page.getByText('BOJ-0002').waitFor();
});
