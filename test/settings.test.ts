import { expect, test } from 'vitest';
import { appears, openApp, reads, signIn, signOut } from './app.ts';

test('settings follow the user to their other devices, also when they were changed without a connection', async () => {
  const phone = await openApp();
  await signIn(phone, 'zagorje');
  await phone.getByTestId('settings_button').click();
  await phone.getByTestId('settings_dark_theme').click();
  await phone.context().setOffline(true);
  await phone.goBack();
  await phone.getByRole('status').getByText('nisu spremljene').waitFor();
  await phone.context().setOffline(false);
  await signOut(phone);

  const tablet = await openApp({ viewport: { width: 1280, height: 800 } });
  await signIn(tablet, 'zagorje');
  await tablet.locator('[data-theme=dark]').waitFor();
  await tablet.getByTestId('settings_button').click();
  await tablet.getByTestId('settings_language').click();
  await tablet.getByText('Italiano').click();
  await tablet.getByText('Impostazioni generali').waitFor();

  // The next start looks like it before the program is there.
  await tablet.route(/assets\/app-.*\.js/, (route) => route.abort());
  await tablet.reload();
  await tablet.locator('[lang=it][data-theme=dark]').getByRole('button', { name: 'Riprova' }).waitFor();
});

test('whoever has no documents to work with has settings too', async () => {
  const page = await openApp();
  await page.getByTestId('username_field').fill('uprava');
  await page.getByTestId('password_field').fill('demo');
  await page.getByTestId('login_button').click();
  await page.getByTestId('settings_button').click();
  await appears(page, 'settings_change_password');
});

test('somebody signs in with an outside account, whose page takes the place of the app meanwhile', async () => {
  const page = await openApp();
  await page.getByText('Google').click();
  await page.getByText('Ana Kovačević').click();
  await appears(page, 'home_page_title-title');
  await reads(page, 'home_page_title-subtitle', /\(demo\)/);
  expect(new URL(page.url()).search).toBe('');

  await page.getByTestId('settings_button').click();
  await page.getByTestId('settings_connected_accounts').click();
  await page.getByText('Apple').click();
  await page.getByText('Tomislav Jurić').click();
  await page.getByText('Račun je povezan').waitFor();
  await appears(page, 'home_page_title-title');
});

test('a tester is offered articles without a document', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  await page.getByTestId('settings_button').click();
  await page.getByTestId('settings_details').click();
  await page.getByText('Dijelovi aplikacije').click();
  await page.getByText('Serijski brojevi').click();
  await appears(page, 'picker-search-field');
});
