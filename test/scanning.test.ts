import { expect, test } from 'vitest';
import { appears, openApp, reads } from './app.ts';
import { holdBeforeCamera, scan, scanWithTerminal } from './scanners.ts';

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

test('a scan is for the page on top, wherever the focus is, and not for one under a dialog', async () => {
  const page = await openApp();
  await page.getByTestId('logo_gesture_detector').click({ delay: 700 });
  await page.getByRole('dialog').waitFor();
  await scan(page, card);
  await page.getByText('Prvo odgovorite na pitanje, pa skenirajte ponovno').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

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
