import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium as playwright } from 'playwright-core';
import { chromium } from '../tools/chromium.ts';
import { app, signIn, signOut } from './app.ts';
import { patience } from './patience.ts';
import { recordedTickets } from './printers.ts';
import { scanWithTerminal } from './scanners.ts';

/** A till: a device that finds on its disk what was there when its browser was killed. Its printer records. */
export async function openTill(userName: string, serviceWorkers: 'allow' | 'block' = 'block') {
  const disk = mkdtempSync(join(tmpdir(), 'till-'));

  async function switchOn() {
    const context = await playwright.launchPersistentContext(disk, {
      ...chromium(),
      viewport: { width: 360, height: 740 },
      locale: 'hr-HR',
      timezoneId: 'Europe/Zagreb',
      serviceWorkers,
    });
    context.setDefaultTimeout(patience);
    const page = context.pages()[0] ?? (await context.newPage());
    await page.goto(app);
    return { context, page };
  }

  let { context, page } = await switchOn();
  const tap = (testId: string | RegExp) => page.getByTestId(testId).first().click();
  /** One of several buttons of the same kind. */
  const tapIn = (card: string, testId: string) => page.getByTestId(card).last().getByTestId(testId).click();
  const read = (text: string | RegExp) => page.getByText(text).first().waitFor();

  async function beginShift() {
    await signIn(page, userName);
    await tap('settings_button');
    await tap('settings_selected_printer');
    await page.getByTestId(/^option_picker_dialog_option_Pisač_koji_snima/).click();
    await page.getByTestId('settings_selected_printer').getByText('Pisač koji snima').waitFor();
    await page.goBack();
  }
  await beginShift();

  return {
    tap,
    tapIn,
    read,
    /** The first one that isn't concluded yet. */
    tapDraft: () =>
      page
        .getByTestId(/^draft-/)
        .filter({ hasNotText: 'čeka poslužitelj' })
        .first()
        .click(),
    fill: (testId: string, text: string) => page.getByTestId(testId).last().fill(text),
    chooseDay: (day: string) => page.getByLabel('Datum', { exact: true }).last().fill(day),
    /** How many there are, also below what lies on top. */
    count: (testId: string) => page.getByTestId(testId).count(),
    textOf: (testId: string) => page.getByTestId(testId).textContent(),
    tapText: (text: string) => page.getByText(text, { exact: true }).last().click(),
    goBack: () => page.goBack(),
    reload: () => page.reload(),
    /** The device has the whole app. */
    hasApp: () => page.waitForFunction(() => navigator.serviceWorker.controller),
    scan: (scanData: string) => scanWithTerminal(page, scanData),

    /** A cheap terminal takes its time for the next paper. Answers when it is there. */
    delayPaper: () =>
      page.evaluate(() => {
        const { postMessage } = Worker.prototype;
        return new Promise<void>((isThere) => {
          Worker.prototype.postMessage = function (this: Worker, message, ...options: []) {
            const send = () => postMessage.call(this, message, ...options);
            if (!message.order?.paper) return send();
            Worker.prototype.postMessage = postMessage;
            this.addEventListener('message', ({ data }) => data.id === message.id && setTimeout(isThere, 100));
            setTimeout(send, 3000);
          };
        });
      }),

    /** Draws on the screen, and agrees with the signature once this is over. */
    async sign(meanwhile?: Promise<unknown>) {
      await tap('sign_pdf');
      const place = page.getByTestId('signature_pad');
      // Waits until the sheet has risen and stands still: a line that begins before would end beside it.
      await place.hover();
      const pad = await place.boundingBox();
      if (!pad) throw new Error('No place to sign');
      await page.mouse.move(60, pad.height / 2);
      await page.mouse.down();
      for (let x = 60; x < 300; x += 10) await page.mouse.move(x, pad.height / 2 + 40 * Math.sin(x / 20));
      await page.mouse.up();
      await tap('save_signature');
      await meanwhile;
      await tap('accept_pdf');
    },

    signInAgain: () => signIn(page, userName),
    async handOverTo(nextUser: string) {
      await signOut(page);
      await context.setOffline(false);
      userName = nextUser;
      await beginShift();
    },

    hears: (address: string) => page.waitForResponse((response) => response.url().includes(address)),
    /** When the server answers this operation. */
    hearsOf: (operation: string) => page.waitForResponse((response) => !!response.request().postData()?.includes(`"${operation}"`)),

    /** The next ticket breaks off. */
    takePrinterAway: () => page.evaluate(() => localStorage.setItem('printerLosesLinkAfter', '300')),
    paper: () => recordedTickets(page),
    /** The tickets that have come out since the last time. */
    async tearOff(): Promise<string[]> {
      const tickets = await recordedTickets(page);
      await page.evaluate(() => localStorage.removeItem('printedTickets'));
      return tickets;
    },

    /** From there it goes on. */
    setClock: (now: string) => context.clock.setSystemTime(now),

    connect: (isConnected: boolean) => context.setOffline(!isConnected),
    /** The app has loaded what it needs for signing without a connection: it does so when nothing else is to be done. */
    isPrepared: () =>
      page.waitForFunction(() => {
        const loaded = performance.getEntriesByType('resource').map(({ name }) => name);
        return [/PdfPage.*js$/, /parsing.*js$/, /drawing.*js$/].every((file) => loaded.some((name) => file.test(name)));
      }),

    /** What was entered is on the disk: after half a second, on a busy machine later. */
    hasWritten: () => page.waitForTimeout(5000),

    /** The battery is empty, or the system wanted its memory back. `meanwhile` is over before the device is switched on again. */
    async killAndRestart(meanwhile?: () => Promise<unknown>) {
      const isOver = new Promise((resolve) => context.once('close', resolve));
      const browser = await context.browser()?.newBrowserCDPSession();
      browser?.send('Browser.crash').catch(() => {});
      await isOver;
      await meanwhile?.();
      ({ context, page } = await switchOn());
      // A browser that is killed right after signing in has forgotten it.
      await page.locator('[data-testid=login_button], [data-testid=home_page_title-title]').first().waitFor();
      if (await page.getByTestId('login_button').isVisible()) await signIn(page, userName);
      // A killed browser has forgotten that the printer and its tickets were dealt with in the last seconds.
      await page.evaluate(() => {
        for (const name of ['printerLosesLinkAfter', 'printedTickets']) localStorage.removeItem(name);
      });
    },

    async close() {
      await context.close();
      rmSync(disk, { recursive: true, force: true });
    },
  };
}
