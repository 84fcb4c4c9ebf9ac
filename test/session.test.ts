import { gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { app, appears, openApp, reads, signIn, signOut, trouble } from './app.ts';

test('a demo session survives a reload, and signing out leaves nothing of it', async () => {
  const page = await openApp();
  // While the user reads and types, what follows is on its way.
  const loaded = () => page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  await expect.poll(loaded).toContainEqual(expect.stringContaining('HomePage'));
  await page.getByTestId('demo_button').click();
  await reads(page, 'home_page_title-title', 'Demo d.o.o.');

  // Any website can lead here with this address.
  await page.goto(`${app}?clearLogin`);
  await reads(page, 'home_page_title-title', 'Demo d.o.o.');

  await signOut(page);
  await page.reload();
  await appears(page, 'login_button');
});

test('a wrong password is told, and the page stays', async () => {
  const page = await openApp();
  await page.getByTestId('username_field').fill('knjigovodstvo');
  await page.keyboard.press('Enter');
  await page.keyboard.insertText('wrong');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await signIn(page, 'knjigovodstvo');
});

test("with the phone's keyboard up, fields and button are in sight", async () => {
  const page = await openApp({ viewport: { width: 360, height: 400 } });
  const places = await Promise.all(['username_field', 'password_field', 'login_button'].map((id) => page.getByTestId(id).boundingBox()));
  for (const place of places) {
    expect(place?.y).toBeGreaterThan(0);
    expect((place?.y ?? 0) + (place?.height ?? 0)).toBeLessThan(400);
  }
});

test('an app that could not load its first page says so, and starts when it can', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  await page.route(/HomePage/, (route) => route.abort());
  await page.reload();
  await page.getByRole('button').waitFor();
  await page.unroute(/HomePage/);
  await page.getByRole('button').click();
  await appears(page, 'home_page_title-title');
});

test('an app that could not be loaded at all says so too', async () => {
  const page = await openApp();
  await page.route(/assets\/app-.*\.js/, (route) => route.abort());
  await page.reload();
  await page.getByRole('button').waitFor();
  await page.unrouteAll();
  await page.getByRole('button').click();
  await appears(page, 'login_button');
});

test('a user who fails to go on as another one stays who they were', async () => {
  const page = await openApp();
  await signIn(page, 'maja');
  // Not as a single fault of the server: the home page asks for the user too.
  await page.route('**/graphql', (route) => (route.request().postDataJSON().operationName === 'User' ? route.abort() : route.fallback()));
  await page.getByTestId('home_page_title_gesture').click();
  await page.getByTestId('confirm_no').click();
  await reads(page, 'home_page_title-subtitle', /\(maja\)/);
  await page.unrouteAll();

  await page.getByTestId('home_page_title_gesture').click();
  await reads(page, 'home_page_title-subtitle', /\(maja\.teren\)/);
  await page.getByTestId('home_page_title_gesture').click();
  await reads(page, 'home_page_title-subtitle', /\(maja\)/);
});

test('the next user sees nothing of an answer that was still under way for the one before', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  await trouble({ operation: 'User', kind: 'slow', milliseconds: 1500 });
  await page.getByTestId('refresh_button').click();
  await page.evaluate(() => document.querySelector<HTMLElement>('[data-testid=settings_button]')?.click());
  await page.getByTestId('signout_button').waitFor({ state: 'attached' });
  await page.evaluate(() => document.querySelector<HTMLElement>('[data-testid=signout_button]')?.click());
  await page.getByTestId('confirm_yes').click();
  await appears(page, 'login_button');
  await signIn(page, 'servis');
  await page.waitForTimeout(1600);
  await reads(page, 'home_page_title-subtitle', /\(servis\)/);
});

test('whoever signs out in one tab has left the other too, and both go on as the next user', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  const other = await page.context().newPage();
  await other.goto(app);
  await reads(other, 'home_page_title-subtitle', /\(knjigovodstvo\)/);

  await signOut(page);
  await appears(other, 'login_button');
  await signIn(other, 'servis');
  await reads(page, 'home_page_title-subtitle', /\(servis\)/);
  for (const tab of [page, other]) {
    await tab.reload();
    await reads(tab, 'home_page_title-subtitle', /\(servis\)/);
  }
});

test('the back button leaves the app from the home page, also after a reload on a page above it', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  // So a reload may find the page that comes while a dialog closes.
  await page.evaluate(() => history.replaceState({ depth: 1 }, ''));
  await page.reload();
  await page.getByTestId('settings_button').click();
  await appears(page, 'signout_button');
  await page.reload();
  await appears(page, 'settings_button');
  await page.goBack();
  expect(page.url()).toBe('about:blank');
});

test('signing out works without a connection', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('settings_button').click();
  await appears(page, 'signout_button');
  await page.context().setOffline(true);
  await page.getByTestId('signout_button').click();
  await page.getByTestId('confirm_yes').click();
  await appears(page, 'login_button');
});

test('the sign-in page works after at most 200 KB of compressed scripts, and has the texts of all that it shows', async () => {
  const page = await openApp();
  const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  const scripts = await Promise.all(
    loaded
      .filter((name) => name.endsWith('.js'))
      .map(async (name) => gzipSync(Buffer.from(await (await fetch(name)).arrayBuffer())).length),
  );
  expect(scripts.reduce((sum, size) => sum + size, 0)).toBeLessThan(200_000);
  await page.getByTestId('logo_gesture_detector').click({ delay: 1000 });
  await page.getByText('Promijeni okruženje').click();
  await page.getByText('Poslužitelj tvrtke').waitFor();
});
