import { cpSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, inject, onTestFinished, test } from 'vitest';
import { buildApp, serveApp } from '../tools/builtApp.ts';
import { appears, openApp, reads, server, signIn } from './app.ts';

test('the app starts without its server, and takes a new version in all windows when the user wants it', async () => {
  const host = await openHost();
  const page = await openApp({ serviceWorkers: 'allow' }, host.address);
  const number = page.waitForResponse((response) => response.request().postDataJSON()?.operationName === 'LastTHeMoveAcKey');
  await signIn(page, 'maja');
  await number;
  await page.waitForFunction(() => navigator.serviceWorker.controller);

  await host.stop();
  await page.context().setOffline(true);
  await page.reload();
  await reads(page, 'home_page_title-subtitle', /\(maja\)/);
  await page.getByText('Novi dokument').click();
  await page.getByText('3100', { exact: true }).last().click();
  await appears(page, 'customer-button');
  await page.context().setOffline(false);

  await page.reload();
  await appears(page, 'settings_button');
  // The host has no file of the old version any more, yet the open page still loads its others.
  await host.release('2.0.0');
  await expect.poll(() => versionsKept(page)).toBe(2);
  expect(await readVersion(page)).not.toBe('2.0.0');

  await page.goBack();
  await page.getByText('Novi dokument').click();
  await page.getByText('3100', { exact: true }).last().click();
  await appears(page, 'customer-button');
  const [other, display] = [await page.context().newPage(), await page.context().newPage()];
  await display.goto(`${host.address}display.html`);
  await other.goto(host.address);
  const start = other.getByText('Pokreni novu verziju');
  await start.click();
  await other.getByText('U drugom prozoru aplikacije otvoren je dokument').waitFor();
  await other.keyboard.press('Escape');
  await page.goBack();
  await appears(page, 'settings_button');

  const restarted = Promise.all([page, other, display].map((window) => window.waitForEvent('load')));
  await start.click();
  await restarted;
  for (const window of [page, other]) expect(await readVersion(window)).toBe('2.0.0');
});

test('the built app brings along the licence of each package in it', () => {
  const texts = readFileSync(join(inject('appFiles'), 'licenses.txt'), 'utf8');
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  // Those for error reports and push messages are left out of a build without them.
  const optional = ['@sentry/browser', '@firebase/app', '@firebase/messaging'];
  const missing = Object.keys(dependencies).filter((name) => !optional.includes(name) && !texts.includes(`# ${name} `));
  expect(missing).toEqual([]);
});

async function readVersion(page: Page) {
  await page.getByTestId('settings_button').click();
  return page.getByText(/^\d+\.\d+\.\d+$/).textContent();
}

/** How many versions the device has after a look for a new one; nothing while that is on its way. */
const versionsKept = (page: Page) =>
  page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    await registration.update();
    return registration.installing ? undefined : (await caches.keys()).length;
  });

/** A web server of its own, which can be without the app's files for a while or get new ones. */
async function openHost() {
  const folder = mkdtempSync(join(tmpdir(), 'host-'));
  cpSync(inject('appFiles'), folder, { recursive: true });
  process.env.API_URL = server;
  let app = await serveApp(folder);
  const address = app.resolvedUrls?.local[0] ?? '';
  onTestFinished(async () => {
    await app.close();
    rmSync(folder, { recursive: true });
  });
  return {
    address,
    stop: () => app.close(),
    async release(version: string) {
      process.env.npm_package_version = version;
      await buildApp(folder);
      app = await serveApp(folder, Number(new URL(address).port));
    },
  };
}
