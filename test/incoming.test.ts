import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { app, appears, openApp, reads, server, signIn } from './app.ts';

/** The server's id of somebody, from his token. */
async function idOf(userName: string) {
  const query = `mutation { login(loginModel: { userNameOrEmail: "${userName}", password: "demo" }) }`;
  const headers = { 'Content-Type': 'application/json' };
  const response = await fetch(`${server}/graphql`, { method: 'POST', headers, body: JSON.stringify({ query }) });
  const { data } = (await response.json()) as { data: { login: string } };
  return JSON.parse(Buffer.from(data.login.split('.')[1] ?? '', 'base64url').toString()).nameid;
}

/** The user taps a notification that the support answered. */
const tapNotification = (page: Page, userId?: string) =>
  page.evaluate((tapped) => new BroadcastChannel('push').postMessage({ tapped }), { type: 'SupportTicketMessage', ticketId: '42', userId });

async function close(page: Page, text: string) {
  await page.getByText(text).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}

test('a notification opens for whom it is: for his other account after a question, for a stranger not at all', async () => {
  const page = await openApp();
  await signIn(page, 'maja');
  await tapNotification(page);
  await close(page, 'Ovaj dio aplikacije još nije dostupan');
  await tapNotification(page, await idOf('demo'));
  await close(page, 'Ova je obavijest za drugog korisnika');

  for (const userName of ['maja.teren', 'maja']) {
    await tapNotification(page, await idOf(userName));
    await page.getByTestId('confirm_yes').click();
    await close(page, 'Ovaj dio aplikacije još nije dostupan');
    await reads(page, 'home_page_title-subtitle', `(${userName})`);
  }
});

test('files that are dropped on the app before anybody signed in wait for him', async () => {
  const page = await openApp();
  await page.evaluate(() => {
    const dataTransfer = new DataTransfer();
    for (const name of ['račun.pdf', 'ugovor.pdf']) dataTransfer.items.add(new File(['%PDF'], name));
    document.body.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
  });
  await signIn(page, 'demo');
  await page.getByText('Podijeljene datoteke: 2').waitFor();
});

test("the customer's display follows the app, and begins anew with it", async () => {
  const page = await openApp();
  const display = await page.context().newPage();
  await display.goto(`${app}display.html`);
  expect(await display.getByAltText('Vamo').isVisible()).toBe(true);
  await page.evaluate(() => new BroadcastChannel('second-display').postMessage({ page: 'another' }));
  await display.getByText('No route defined for another').waitFor();
  await page.reload();
  await appears(page, 'login_button');
  await display.getByText('No route defined for another').waitFor({ state: 'hidden' });
});
