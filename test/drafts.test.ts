/*
 * Follows unfinished documents, the drafts, through their list, the bin and back. Two tests write
 * drafts into a database of their own and import it through the settings, which gives them exact
 * contents, even damaged ones; the third makes its drafts by hand. The id of the document type
 * ties an imported draft to the card whose list shows it, so it is asked from the server first.
 * The longest test presses its way through the buttons it finds, and checks before each new way
 * that both drafts are still there.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { putText } from '../src/storage/drafts/keyValues.ts';
import { openTestData } from '../src/storage/testing.ts';
import { appears, askServer, openApp, signIn } from './app.ts';

/** Goods receipts: their card stands on the first page. */
const docType = '1000';

/** The type's id, by which the user's drafts are found. */
async function typeId(): Promise<number> {
  const { user } = await askServer('{ user { documentTypes { id type } } }');
  // Throws when the user has no such type, so a test stops here and not later at an empty list.
  return user.documentTypes.find(({ type }: { type: string }) => type === docType).id;
}

/** These drafts lie on the device, as after a change of phone. */
async function bring(page: Page, userDocId: number, drafts: Record<string, string>) {
  const elsewhere = await openTestData();
  // The type's id is part of what identifies the entry, besides context and key.
  for (const [key, text] of Object.entries(drafts)) await putText(elsewhere.db, { context: 'generic_documents', key, userDocId }, text);
  await page.getByTestId('settings_button').click();
  await page.getByTestId('settings_codebooks').click();
  // The wait begins before the taps that open the chooser, as an event that has passed can't be
  // waited for. It is awaited only when the file is ready.
  const choosing = page.waitForEvent('filechooser');
  await page.getByTestId('database_menu_button').click();
  await page.getByText('Uvezi bazu podataka').click();
  const file = { name: 'offline.db3', mimeType: 'application/vnd.sqlite3', buffer: Buffer.from(await elsewhere.read()) };
  await (await choosing).setFiles(file);
  await page.getByTestId('confirm_yes').click();
  await page.getByText('Baza podataka je uspješno uvezena').waitFor();
  // Starts the app anew, so that what the tests see next is read from the imported database.
  await page.reload();
  await appears(page, 'home_page_title-title');
}

/**
 * Works only where the card of the type is in sight, that is on the first page.
 */
async function openDrafts(page: Page) {
  const card = page.getByTestId(`document-type-button-${docType}`);
  await card.getByTestId('main-menu-card-feature-MainMenuItemFeature.UnfinishedDocuments').click();
  await appears(page, 'drafts-page');
  return page.getByTestId('drafts-page');
}

/** All buttons of the newest dialog, else of the page in front, but for the way back; presses one of them. */
const inFront = (page: Page, pressed?: number) =>
  page.evaluate((pressed) => {
    // The last dialog in the document counts as the newest; without one, the whole page is
    // searched.
    const front = [...document.querySelectorAll('[role=dialog]')].at(-1) ?? document.body;
    const all = front.querySelectorAll<HTMLElement>('button:enabled:not([data-testid=back_button]), [role=button], [type=checkbox]');
    // Buttons within a status message are left out, so that such a message neither shifts the
    // numbers of the others nor makes a known screen look new.
    const isShown = (button: Element) => button.checkVisibility({ checkVisibilityCSS: true }) && !button.closest('[role=status]');
    const buttons = [...all].filter(isShown);
    // The number refers to the buttons as they are found now. One that no longer exists is passed
    // over without an error.
    if (pressed !== undefined) buttons[pressed]?.click();
    return buttons.map((button) => button.ariaLabel || button.textContent);
  }, pressed);

test('no button deletes a finished document that the server lacks, readable or damaged', async () => {
  const userDocId = await typeId();
  const finished = JSON.stringify({ isUnsavedButFinalized: true, docId: userDocId });
  const page = await openApp();
  await signIn(page, 'demo');
  // The text stays valid JSON, but its docId becomes a string: with the id 12, "docId":12 turns
  // into "docId":"?". The id's digits are the only ones in the text, so nothing else changes.
  await bring(page, userDocId, { finished, damaged: finished.replace(String(userDocId), '"?"') });
  const list = await openDrafts(page);
  const bothAreThere = async () => {
    // Leads from wherever the last way ended to the open list: back until no dialog is left and
    // the list is visible.
    while ((await page.getByRole('dialog').count()) || !(await list.isVisible())) await page.goBack();
    // Does nothing when the box isn't checked. A way may have checked it, and the rows are to be
    // found outside the bin.
    await page.getByLabel('Prikaži koš').uncheck();
    await Promise.all(['draft-finished', 'draft-damaged'].map((row) => appears(page, row)));
  };

  // Each way is a row of buttons that are pressed one after the other; what it leads to, if that is new, makes longer ones.
  const ways: number[][] = [[]];
  const seen = new Set<string>();
  // A for-of loop also visits what is added to the array while it runs, so shorter ways are tried
  // before longer ones. It ends because only new screens add ways, and none is longer than four
  // buttons.
  for (const way of ways) {
    await bothAreThere();
    for (const button of way) {
      await inFront(page, button);
      // Leaves time for the overlay to appear at all; without the pause it could count as hidden
      // before the work has begun.
      await page.waitForTimeout(100);
      await page.getByTestId('loading_overlay').waitFor({ state: 'hidden' });
    }
    const buttons = await inFront(page);
    // If the way [2] leads to a new screen with three buttons, [2, 0], [2, 1] and [2, 2] are
    // added. A screen is known by its labels, so two with the same labels count as one.
    if (way.length < 4 && !seen.has(buttons.join())) ways.push(...buttons.map((_, button) => [...way, button]));
    seen.add(buttons.join());
  }
  // The loop checks only before a way, so the last one is checked here.
  await bothAreThere();
  // It has come as far as the questions.
  expect([...seen]).toContain('Zatvori,Ne,Da');
});

test('a draft goes on where it was left, and comes back from the bin', async () => {
  const userDocId = await typeId();
  const line = { originPantheonAnNo: 0, quantity: 3, rebate1: 0, rebate2: 0, rebate3: 0, price: 0, packQuantity: 0 };
  const lines = [[1, { acIdent: 'VIJ-0001', acName: 'Vijak', acActive: 'T' }, line, null, null]];
  const page = await openApp();
  await signIn(page, 'demo');
  await bring(page, userDocId, {
    left: JSON.stringify({ uid: 'left', docId: userDocId, customer: { acSubject: 'Željezara' }, items: lines }),
  });
  await openDrafts(page);
  // Written in small letters while the customer is Željezara: the search must ignore case, also
  // for Ž.
  await page.getByLabel('Traži').fill('željezara');
  await page.getByTestId('draft-left').click();
  await page.getByTestId('items-icon-button').click();
  await page.getByText('Vijak').first().waitFor();
  await page.goBack();
  // This yes leaves the document but keeps the draft, which the list opened next still has to
  // show.
  await page.getByTestId('confirm_yes').click();

  await openDrafts(page);
  await page.getByTestId('draft-left').getByTestId('slide-icon-').click();
  await page.getByTestId('confirm_yes').click();
  await page.getByText('Nema nedovršenih dokumenata').waitFor();
  await page.getByLabel('Prikaži koš').check();
  // In the bin, a tap on a draft brings it back instead of opening it.
  await page.getByTestId('draft-left').click();
  await page.getByText('Dokument je vraćen').waitFor();
  await page.getByLabel('Prikaži koš').uncheck();
  await appears(page, 'draft-left');
});

test('a document that the user may only make of others comes back from the bin, and the first page names it', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).first().click();
  await page.getByText('Otpremnice', { exact: true }).click();
  await page.getByTestId('document-type-button-3340').click({ position: { x: 100, y: 24 } });
  await tap('option_picker_clear_selection_button');
  await tap('modifier-character-2');
  // Makes a document from the first card, writes a note and leaves it unsaved. It ends on the list
  // where it began, so it can be called twice in a row.
  const throwAway = async () => {
    await tap(/^document-\d/);
    await page.getByLabel('Napomena').fill('Hitno');
    // From the bin the document that is being entered could be opened a second time.
    expect(await page.getByText('Prikaži koš').count()).toBe(0);
    await page.goBack();
    await tap('confirm_no');
    await page.getByText('Prikaži koš').waitFor();
  };
  await throwAway();
  await throwAway();
  // Here the bin holds both documents; only one of them is taken out.
  await page.getByText('Prikaži koš').click();
  await tap(/^draft-/);
  await page.getByText('Dokument je vraćen').waitFor();

  // Goes back as many pages as it takes, since only the first page has the settings button.
  while (!(await page.getByTestId('settings_button').isVisible())) await page.goBack();
  // Two taps open one list.
  await page.getByTestId('documents-to-conclude').dblclick();
  // The dialog has to be there before it is counted, or a second one that is slower would be
  // missed more easily.
  await page.getByRole('dialog').getByText('Otpremnica po polici').first().waitFor();
  expect(await page.getByRole('dialog').count()).toBe(1);
});
