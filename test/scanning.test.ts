import { expect, test } from 'vitest';
import { appears, change, openApp, reads, signIn, trouble } from './app.ts';
import { holdBeforeCamera, scan, scanWithTerminal, typeFast } from './scanners.ts';

const card = 'opl:7c1d4a52-3f0e-4b8e-9a57-d2c6e81f0b34';

test('a warehouse worker signs in with their card before the camera', async () => {
  await holdBeforeCamera(card);
  const page = await openApp();
  await page.getByTestId('scan_button').click();
  await reads(page, 'home_page_title-subtitle', /\(skladiste\)/);
});

test("a worker can do it at a terminal's own scanner too, which then reads documents wherever the menu is", async () => {
  const page = await openApp();
  await scanWithTerminal(page, card, 'QRCODE');
  await reads(page, 'home_page_title-subtitle', /\(skladiste\)/);
  await page.getByTestId('document-group-button-picking').click();
  await appears(page, 'main-menu-group-overview-page');
  await scanWithTerminal(page, '269999123', 'QRCODE');
  await page.getByText('Nemate vrstu dokumenta iz skeniranog koda').waitFor();
});

test('a card to sign in is no article: whoever is signed in reads what it is for, and its code goes nowhere', async () => {
  await holdBeforeCamera(card);
  const page = await openApp();
  await signIn(page, 'demo');
  const stock = page.getByTestId('document-type-button-5000').getByTestId(/Warehouse$/);
  await stock.first().click();
  const search = page.getByTestId('picker-search-field');
  const isRefused = async () => {
    await page.getByText('Ova kartica služi za prijavu. Prvo se odjavite.').waitFor();
    expect(await search.inputValue()).toBe('');
    await page.getByText('Ova kartica služi za prijavu').waitFor({ state: 'detached' });
  };
  await scanWithTerminal(page, card, 'QRCODE');
  await isRefused();
  await page.getByRole('button', { name: 'Skeniraj' }).click();
  await isRefused();
  await search.focus();
  await scan(page, card);
  await isRefused();
});

test('a scan is for the page on top, wherever the focus is, and not for one under a dialog', async () => {
  const page = await openApp();
  await page.getByTestId('logo_gesture_detector').click({ delay: 700 });
  await page.getByRole('dialog').waitFor();
  await scan(page, card);
  const refusal = page.getByText('Prvo odgovorite na pitanje, pa skenirajte ponovno');
  await refusal.waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await refusal.count()).toBe(0);

  await page.getByTestId('username_field').fill('mar');
  await scan(page, card);
  await reads(page, 'home_page_title-subtitle', /\(skladiste\)/);
});

test('what a person or a password manager types stays in the field', async () => {
  const page = await openApp();
  const field = page.getByTestId('username_field');
  await field.focus();
  await scan(page, 'skladiste');
  expect(await field.inputValue()).toBe('skladiste');
});

/** Begins an invoice, with a scanner that types. */
async function openInvoice() {
  const page = await openApp();
  await change(page, 'User', ({ user }: { user: { mobileSettings: object } }) =>
    Object.assign(user.mobileSettings, { useKeyboardBarcodeScanner: true }),
  );
  await signIn(page, 'demo');
  await page.getByText('Računi', { exact: true }).click();
  await page.getByText('Račun veleprodaja (3000)', { exact: true }).click();
  await page.getByTestId('picker-search-field').fill('K00020');
  await page.getByTestId('customer-K00020').click();
  await appears(page, 'new_document_build_page');
  return page;
}

test('a line that opens while the next piece is being scanned has both pieces, and nothing of the code', async () => {
  const page = await openInvoice();
  const [code, begun] = ['3859100000888', 6];
  const quantity = page.getByTestId('quantity-text-field');

  await scan(page, code);
  const start = Date.now();
  await typeFast(page, code.slice(0, begun), start);
  await quantity.waitFor();
  await typeFast(page, [...code.slice(begun), 'Enter'], start + begun * 5);
  await expect.poll(() => quantity.inputValue()).toBe('2,00');
});

test('a mouse drags no number into the next field, and a new one replaces what a refused scan has left', async () => {
  const page = await openInvoice();
  const quantity = page.getByTestId('quantity-text-field');
  const price = page.getByTestId('price-text-field');
  await scan(page, '3859100000888');
  await quantity.hover({ position: { x: 24, y: 24 } });
  await page.mouse.down();
  await price.hover();
  await page.mouse.up();
  expect(await quantity.inputValue()).toBe('1,00');
  await price.hover();
  await page.mouse.down();
  await page.getByTestId('rebate-1-text-field').hover();
  await page.mouse.up();
  await page.keyboard.type('3');
  expect(await price.inputValue()).toBe('3');

  await price.click();
  await quantity.click();
  await page.keyboard.type('1');
  expect(await quantity.inputValue()).toBe('1');
  // The scanner is taken into the hand.
  await page.waitForTimeout(200);
  await scan(page, '3859199999999');
  await page.getByText('Nije pronađen').waitFor();
  await page.keyboard.type('1');
  expect(await quantity.inputValue()).toBe('1');
});

test('in a price change one scans and types prices, also when an article takes its time', async () => {
  const page = await openApp();
  await signIn(page, 'skladiste');
  await page.getByText('Zapisnik o promjeni cijena').click();
  await appears(page, 'new_document_build_page');
  const isEntered = (code: string) => page.locator('[data-focused=true]', { hasText: code }).waitFor();
  const [lock, wrenches] = ['3859100004008', '3859100001335'];
  // Slower than any scanner, which is taken into the hand after that.
  const type = async (price: string) => {
    await page.keyboard.type(price, { delay: 80 });
    await page.waitForTimeout(200);
  };

  await scan(page, lock);
  await isEntered('OKO-0003');
  await scan(page, wrenches);
  await isEntered('ALR-0046');
  await type('1,99');
  await trouble({ operation: 'THeSetItemExtItemSubjByBarcodeParametrized', kind: 'slow', milliseconds: 2000 });
  await scan(page, lock);
  await type('2,5\n');
  await isEntered('OKO-0003');
  const prices = () => page.getByTestId('price').allInnerTexts();
  await expect.poll(prices).toEqual([expect.stringContaining('1,99'), expect.stringContaining('2,50')]);

  await type('2');
  await expect.poll(() => page.getByTestId('price-text-field').inputValue()).toBe('1,99');
});

test('who has scanned while a question waits answers it with the next Enter', async () => {
  const page = await openApp();
  await signIn(page, 'skladiste');
  await page.getByText('Zapisnik o promjeni cijena').click();
  await appears(page, 'new_document_build_page');
  await scan(page, '3859100004008');
  await page.keyboard.type('1,99', { delay: 80 });
  for (const _ of ['the price', 'the document']) {
    await page.waitForTimeout(400);
    await page.keyboard.press('Enter');
  }
  await appears(page, 'confirm_yes');
  await scan(page, '3859100001335');
  await page.getByText('Prvo odgovorite na pitanje, pa skenirajte ponovno').waitFor();
  await page.waitForTimeout(400);
  await page.keyboard.press('Enter');
  await page.getByText(/je spremljen/).waitFor();
});
