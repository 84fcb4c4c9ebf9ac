/*
 * Checks what reaches the app from outside its own pages: tapped notifications, dropped files, the
 * customer's display and tasks set by the company. A tap is imitated by a message on the push
 * channel, in the form { tapped }, so no real notification is needed. Tokens from tokenOf serve
 * twice: the user's id is read out of them, and they authorise direct calls to the server. Before
 * the next message is sent, the helpers wait until the last dialog or ticket is gone.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { app, appears, openApp, reads, server, signIn, tokenOf, trouble, troublesToCome } from './app.ts';

/** The server's id of a user, from their token. */
const idOf = async (userName: string) =>
  JSON.parse(Buffer.from((await tokenOf(userName)).split('.')[1] ?? '', 'base64url').toString()).nameid;

/** The user taps a notification that the support answered. */
const tapNotification = (page: Page, userId?: string) =>
  page.evaluate((tapped) => new BroadcastChannel('push').postMessage({ tapped }), { type: 'SupportTicketMessage', ticketId: '42', userId });

/**
 * Works for any dialog that Escape closes, and returns only when none is left in the page.
 */
async function close(page: Page, text: string) {
  await page.getByText(text).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}

/** One that this user has nothing to do with. */
async function leaveTicket(page: Page) {
  await page.getByText('Ovaj upit više ne postoji ili nije Vaš').waitFor();
  // Several pages may lie in the document at once; the button of the last one belongs to the
  // ticket.
  await page.getByTestId('back_button').last().click();
  await page.getByText('#42').waitFor({ state: 'detached' });
}

test('a notification opens for the user whom it is for: for their other account after a question, for a stranger not at all', async () => {
  const page = await openApp();
  await signIn(page, 'maja');
  // Without a user's id the notification opens at once for whoever is signed in.
  await tapNotification(page);
  await leaveTicket(page);
  // The app is signed in as maja and demo isn't one of her accounts, so there is only a message
  // and no question.
  await tapNotification(page, await idOf('demo'));
  await close(page, 'Ova je obavijest za drugog korisnika');

  // Starting as maja, the first round changes to maja.teren and the second back again. Each
  // notification is thus for the account that isn't in use, and each brings the question.
  for (const userName of ['maja.teren', 'maja']) {
    await tapNotification(page, await idOf(userName));
    await page.getByTestId('confirm_yes').click();
    await leaveTicket(page);
    await reads(page, 'home_page_title-subtitle', `(${userName})`);
  }
});

test('files that are dropped on the app before anybody signed in wait for the next user', async () => {
  const page = await openApp();
  await page.evaluate(() => {
    const dataTransfer = new DataTransfer();
    for (const name of ['račun.pdf', 'ugovor.pdf']) dataTransfer.items.add(new File(['%PDF'], name));
    // The event has to bubble to reach listeners above the body, and be cancelable so that the app
    // can keep the browser from opening the files.
    document.body.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
  });
  await signIn(page, 'demo');
  await page.getByText('Podijeljene datoteke: 2').waitFor();
});

test("the customer's display shows the amount for as long as the bill is open, whatever other windows do", async () => {
  const page = await openApp();
  const display = await page.context().newPage();
  await display.goto(`${app}display.html`);
  expect(await display.getByAltText('Vamo').isVisible()).toBe(true);
  await page.evaluate(() => {
    // The promise of the lock never settles, so it isn't awaited: evaluate would otherwise never
    // return.
    void navigator.locks.request('a newer app', () => {
      new BroadcastChannel('second-display').postMessage({ id: 'a newer app', at: 0, page: 'another' });
      // Keeps the lock for as long as this page lives. The message before it bears the same id as
      // the lock.
      return new Promise(() => {});
    });
  });
  await display.getByText('No route defined for another').waitFor();

  await signIn(page, 'maja');
  await page.getByText('Novi dokument').click();
  await page.getByText('3100', { exact: true }).last().click();
  const amount = display.getByText('0,00 €');
  await amount.waitFor();
  // A second window of the app starts while the bill is open, and must not take the display over.
  const other = await page.context().newPage();
  await other.goto(app);
  await appears(other, 'settings_button');
  expect(await amount.isVisible()).toBe(true);
  // Only the window with the bill closes; the other stays open, and still the display has to
  // return to its picture.
  await page.close();
  await amount.waitFor({ state: 'hidden' });
  expect(await display.getByAltText('Vamo').isVisible()).toBe(true);
});

test('what the company has a device do is done once, though its report is refused and the app starts again', async () => {
  const page = await openApp();
  await signIn(page, 'maja');
  const headers = { Authorization: `Bearer ${await tokenOf('maja')}` };
  // The place is a kind of task when one is created by POST, and a task's id when its state is
  // read. Without a request it is a plain GET.
  const tasks = async (place: string | undefined, request?: RequestInit) =>
    (await fetch(`${server}/api/outside/tasks/${place}`, { headers, ...request })).json();
  const run = async (body: string): Promise<Record<string, string>> => (await tasks('EXECUTE_SQ_LITE_SQL', { method: 'POST', body })).data;

  await trouble({ operation: 'markTaskCompleted', kind: 'error' });
  const repair = await run(`insert into key_value_storage (key, context, value) values ('repaired', 'trial', '{}')`);
  await page.evaluate((tapped) => new BroadcastChannel('push').postMessage({ tapped }), repair);
  // No trouble is left, so the app has done the task and its report was refused; the server
  // therefore still has it as not completed.
  await expect.poll(troublesToCome).toBe(0);
  expect(await tasks(repair.taskId)).toMatchObject({ isCompleted: false });

  // This task isn't announced by a tap: the app has to find it by itself after the reload.
  const count = await run(`select count(*) as n from key_value_storage where key = 'repaired'`);
  await page.reload();
  // One row means that the insert did its work before the reload and wasn't repeated with a second
  // row.
  await expect.poll(() => tasks(count.taskId)).toEqual({ isCompleted: true, isFailed: false, response: '[{"n":1}]' });
  // The first task is reported as done in the end, and not as failed.
  expect(await tasks(repair.taskId)).toMatchObject({ isCompleted: true, isFailed: false });
});
