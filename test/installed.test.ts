/*
 * Tests the app with its service worker, which takes the files other apps share and the messages
 * pushed to the device. A share is imitated by a form posted to /shared, and a push message by the
 * browser's debugging protocol. The worker has a global scope of its own, so some tests run code
 * inside it to make storage fail or to record notifications. What is shared has to survive a
 * sign-in or a reload until the user decides, and then leave the storage.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { app, openApp, signIn } from './app.ts';

/** The app as its service worker keeps it. What the system posts to it here comes from a page, whose policy allows that to none. */
async function openInstalled(): Promise<Page> {
  const page = await openApp({ serviceWorkers: 'allow', bypassCSP: true });
  await page.context().grantPermissions(['notifications']);
  // Until the worker controls the page, it doesn't get the page's requests, and a shared file
  // would go past it to the server.
  await page.waitForFunction(() => !!navigator.serviceWorker.controller);
  return page;
}

/** Another app shares files: the system posts them to the address that the manifest names. */
const share = (page: Page, names: string[]) =>
  page.evaluate((names) => {
    // A script can't create a FileList directly; the files of a DataTransfer are one that an input
    // accepts.
    const files = new DataTransfer();
    // The content repeats the name, so prilog.txt holds "%PDF prilog.txt" and can be recognised
    // when it is opened. Whatever doesn't end in .txt is sent as a PDF, film.mp4 too.
    for (const name of names)
      files.items.add(new File([`%PDF ${name}`], name, { type: name.endsWith('.txt') ? 'text/plain' : 'application/pdf' }));
    const form = document.createElement('form');
    // Only this encoding sends the contents of the files; the default one would send their names.
    Object.assign(form, { action: '/shared', method: 'POST', enctype: 'multipart/form-data' });
    const input = Object.assign(document.createElement('input'), { type: 'file', name: 'files', multiple: true, files: files.files });
    form.append(input);
    // A form is submitted only while it is part of the document.
    document.body.append(form);
    form.submit();
    form.remove();
  }, names);

test('the app can be installed, and takes what is shared before anybody signed in, and beside an open page', async () => {
  const page = await openInstalled();
  const browser = await page.context().newCDPSession(page);
  const { installabilityErrors } = await browser.send('Page.getInstallabilityErrors');
  // The browser contexts of tests are private ones, which alone prevents installing. Any other
  // reason makes the test fail.
  expect(installabilityErrors.filter(({ errorId }) => errorId !== 'in-incognito')).toEqual([]);

  await share(page, ['račun.pdf', 'ugovor.pdf']);
  await signIn(page, 'demo');
  await page.getByText('Podijeljene datoteke: 2').waitFor();
  await page.keyboard.press('Escape');

  await page.getByTestId('settings_button').click();
  // The old dialog has to be gone first, since the same words are awaited again after the next
  // share.
  await page.getByText('Podijeljene datoteke').waitFor({ state: 'detached' });
  await share(page, ['otpremnica.pdf']);
  // One and not three: the two files that were dismissed before aren't offered again.
  await page.getByText('Podijeljene datoteke: 1').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('Podijeljene datoteke').waitFor({ state: 'detached' });

  // The device is full.
  await page
    .context()
    .serviceWorkers()[0]
    ?.evaluate(() => {
      const files = FileSystemFileHandle.prototype;
      const { createWritable } = files;
      files.createWritable = async () => {
        // The first call puts the real method back before it throws, so exactly one write fails
        // and later ones work.
        Object.assign(files, { createWritable });
        throw new DOMException('No room', 'QuotaExceededError');
      };
    });
  await share(page, ['film.mp4']);
  await page.getByText('Nijedna datoteka nije stigla').waitFor();
  await page.reload();
  // Zero proves something only once the app has started again, so its button is awaited before the
  // count.
  await page.getByTestId('settings_button').waitFor();
  expect(await page.getByText('Podijeljene datoteke').count()).toBe(0);
});

test('shared files stay until the user has chosen their place, and the next ones can go into the same document', async () => {
  const page = await openInstalled();
  await signIn(page, 'demo');
  await share(page, ['račun.pdf']);
  await page.getByText('Podijeljene datoteke: 1').waitFor();
  // Nothing was chosen yet, so the question has to come again with the same file after a restart.
  await page.reload();
  await page.getByText('Podijeljene datoteke: 1').waitFor();
  await page.getByRole('dialog').getByText('Ulazni računi').first().click();
  await page.getByText('Datoteke', { exact: true }).click();
  await page.getByText('račun.pdf').waitFor();

  await share(page, ['prilog.txt']);
  await page.getByText('Dodaj u otvoreni dokument').click();
  await page.getByText('prilog.txt').click();
  // The text comes from within the file, so it has arrived whole and not only by its name.
  await page.getByText('%PDF prilog.txt').waitFor();
  await page.goBack();
  // The share went through a form post, yet the open document still has the file that it got
  // before.
  expect(await page.getByText('račun.pdf').count()).toBe(1);

  // Several documents made at once take no more files, and keep nobody from being asked about them.
  await share(page, ['struja.pdf', 'voda.pdf']);
  await page.getByRole('dialog').getByText('Novi dokument').click();
  await page.getByRole('dialog').getByText('Ulazni računi').click();
  await page.getByTestId('document_per_file').click();
  await page.getByTestId('archive-batch').waitFor();
  await share(page, ['plin.pdf']);
  // The question has to be there before the missing choice is counted; otherwise 0 would mean only
  // that nothing is drawn yet.
  await page.getByText('Podijeljene datoteke: 1').waitFor();
  expect(await page.getByText('Dodaj u otvoreni dokument').count()).toBe(0);

  // What was decided takes no room once its page is gone.
  await page.reload();
  await page.getByText('Podijeljene datoteke: 1').waitFor();
  // Counts the entries of the folder "shared" in the private file storage of the app's origin.
  const batches = () =>
    page.evaluate(async () => {
      const shared = await (await navigator.storage.getDirectory()).getDirectoryHandle('shared');
      let count = 0;
      for await (const _ of shared.keys()) count++;
      return count;
    });
  // What remains is the share with plin.pdf, about which nothing was decided; those before it were
  // given a place.
  expect(await batches()).toBe(1);
});

test('another website can share nothing', async () => {
  const page = await openInstalled();
  const site = createServer((_, response) => {
    const form = `<form method="post" enctype="multipart/form-data" action="${app}shared"><input type="file" name="files"></form>`;
    response.setHeader('Content-Type', 'text/html').end(form);
  }).listen(0);
  // With port 0 the system picks a free one, which is known only after the server has begun to
  // listen.
  await once(site, 'listening');
  const other = await page.context().newPage();
  await other.goto(`http://127.0.0.1:${(site.address() as AddressInfo).port}`);
  await other.locator('input').setInputFiles({ name: 'oglas.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') });
  // The form is the same as in a real share; only the site that it comes from differs.
  await other.evaluate(() => document.forms[0]?.submit());
  await other.close();
  site.close();

  // A file from another app arrives after it, alone.
  await share(page, ['račun.pdf']);
  await signIn(page, 'demo');
  // If oglas.pdf had been taken, it would show here in the number or, after Escape, in a further
  // question.
  await page.getByText('Podijeljene datoteke: 1').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('Podijeljene datoteke').waitFor({ state: 'detached' });
});

/**
 * One notification as the replaced showNotification records it: its title and the data that a tap
 * would hand over.
 */
interface Shown {
  title: string;
  data: unknown;
}
/** The browser of tests shows no notifications: its worker writes them down. */
interface Worker {
  /**
   * Describes only what the test replaces in the worker's global scope.
   */
  registration: { showNotification(title: string, about: { data: unknown }): Promise<void> };
  /**
   * Added by the test; a worker has no such list by itself.
   */
  shown: Shown[];
}

test('a message shows to whom it is for, and a tap opens what it is about', async () => {
  const page = await openInstalled();
  await page.getByTestId('username_field').fill('podrska');
  await page.getByTestId('password_field').fill('demo');
  await page.getByTestId('login_button').click();
  await page.getByTestId('portal_profile_button').waitFor();
  // From now on the worker knows who is signed in.
  const whoIsKnown = () =>
    page.evaluate(async () => {
      // The file doesn't exist before the first sign-in. That counts as length 0, so the poll goes
      // on instead of failing.
      const file = await (await navigator.storage.getDirectory()).getFileHandle('signed-in-users').catch(() => undefined);
      return (await (await file?.getFile())?.text())?.length ?? 0;
    });
  // An empty list would also make a file with a few characters; more than ten means that a user is
  // in it.
  await expect.poll(whoIsKnown).toBeGreaterThan(10);
  const [worker] = page.context().serviceWorkers();
  await worker?.evaluate(() => {
    const world = globalThis as unknown as Worker;
    world.shown = [];
    world.registration.showNotification = async (title, { data }) => void world.shown.push({ title, data });
  });

  const browser = await page.context().newCDPSession(page);
  // The listener is set before the domain is enabled, because enabling it is what makes the
  // browser report the registrations. An update without any is ignored.
  const registered = new Promise<string>((resolve) => {
    browser.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [first] }) => first && resolve(first.registrationId));
  });
  await browser.send('ServiceWorker.enable');
  const registrationId = await registered;
  const about = { type: 'SupportTicketMessage', ticketId: '1' };
  // The message for somebody else is sent first. Had it been shown, it would be in the list beside
  // the one expected.
  for (const [title, data] of Object.entries({ 'Za nekog drugog': { ...about, userId: 'somebody' }, 'Podrška je odgovorila': about })) {
    const message = JSON.stringify({ notification: { title }, data });
    await browser.send('ServiceWorker.deliverPushMessage', { origin: new URL(page.url()).origin, registrationId, data: message });
  }
  const shown = () => worker?.evaluate(() => (globalThis as unknown as Worker).shown);
  // Exactly one entry may be there, and its data has to be what was sent, since the tap depends on
  // it.
  await expect.poll(shown).toEqual([{ title: 'Podrška je odgovorila', data: about }]);

  await worker?.evaluate((data) => {
    // Made from the worker's own ExtendableEvent, as a plain Event has no waitUntil.
    const tap = new (globalThis as unknown as { ExtendableEvent: typeof Event }).ExtendableEvent('notificationclick');
    // The event gets just a notification with its data and an empty close, in the place of one
    // that the browser would show.
    dispatchEvent(Object.assign(tap, { notification: { data, close() {} } }));
  }, about);
  await page.getByText('#1').first().waitFor();
});
