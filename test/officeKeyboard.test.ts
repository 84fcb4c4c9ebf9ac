import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { appears, change, openApp, reads, signIn, trouble } from './app.ts';
import { scan } from './scanners.ts';

const openOffice = () => openApp({ viewport: { width: 1280, height: 800 } });

async function openInvoice(page: Page, type: string) {
  await signIn(page, 'demo');
  await page.getByText('Računi', { exact: true }).click();
  await page.getByTestId(`document-type-button-${type}`).click({ position: { x: 100, y: 24 } });
}

test('Tab leads from the quantity to the price, but from a search not yet to the rows, which are those of the last one', async () => {
  const page = await openOffice();
  await openInvoice(page, '3000');
  const { keyboard } = page;
  await appears(page, 'picker-search-results');
  await page.getByTestId('picker-search-field').focus();
  await keyboard.type('K00023');
  await keyboard.press('Tab');
  await keyboard.press('Enter');
  await expect.poll(() => page.getByTestId('picker-search-field').inputValue()).toBe('');
  await keyboard.type('K00023');
  await page.getByTestId('customer-K00023').click();

  await page.getByTestId('add-item-bottom-bar-button').click();
  await page.getByTestId('article-ALE-0002').click();
  await page.getByTestId('quantity-text-field').focus();
  await keyboard.type('5');
  await keyboard.press('Tab');
  await keyboard.type('17,75');
  await page.getByTestId('save-item-button').click();
  await reads(page, 'new-item-card-1', /5,00.*17,75.*88,75/s);

  await page.getByTestId('new-item-card-1').click();
  await page.getByTestId('quantity-step-1.0').click();
  await keyboard.press('Enter');
  await reads(page, 'new-item-card-1', /6,00.*17,75/s);
});

test('behind a new price, Enter leads on to the next article', async () => {
  const page = await openOffice();
  await signIn(page, 'skladiste');
  await page.getByText('Zapisnik o promjeni cijena').click();
  await page.getByTestId('add-item-bottom-bar-button').press('Enter');
  await page.getByTestId('picker-search-field').fill('OKO-0003');
  await page.getByTestId('article-OKO-0003').click();
  await page.getByTestId('scanned-price').press('5');
  for (const _ of ['the price', 'the next article']) await page.keyboard.press('Enter');
  await appears(page, 'article-picker');
});

test('what a button beside a field opens opens from the field too, and Tab passes it by', async () => {
  const page = await openOffice();
  await openInvoice(page, '3500');
  const { keyboard } = page;
  await page.getByTestId('vessel-field').focus();
  await keyboard.type('Zora');
  await keyboard.press('Tab');
  await keyboard.type('9,5');
  expect(await page.getByTestId('boat-length-field').inputValue()).toBe('9,5');
  await keyboard.press('Shift+Tab');
  await keyboard.press('Alt+ArrowDown');
  await appears(page, 'boat-picker');
});

test('Enter opens the list of a field once, however slowly it comes, and saves nothing; a scanner doesn’t open it', async () => {
  const page = await openOffice();
  await change(page, 'User', ({ user }: { user: { documentTypes: object[]; mobileSettings: object } }) => {
    Object.assign(user.mobileSettings, { useKeyboardBarcodeScanner: true });
    for (const type of user.documentTypes) Object.assign(type, { customerCodeFromAcSkis: true });
  });
  await signIn(page, 'demo');
  await page
    .getByTestId('document-type-button-8600')
    .getByTestId(/Subjects$/)
    .click();
  await page.getByLabel('Dodaj kupca').click();
  await page.getByLabel('Šifra', { exact: true }).fill('NOVI');
  await page.keyboard.press('Tab');
  await scan(page, 'AB 12');
  await page.getByText('Prvo odgovorite na pitanje, pa skenirajte ponovno').waitFor();
  expect(await page.getByRole('dialog').count()).toBe(1);

  await trouble({ operation: 'AllSubjektSKIS', kind: 'slow', milliseconds: 1000 });
  for (const key of ['Enter', 'Enter', ' ', 'ArrowDown']) await page.keyboard.press(key);
  await page.getByText('Instalateri').click();
  await expect.poll(() => page.getByTestId('customer_type').inputValue()).toBe('IN');
});
