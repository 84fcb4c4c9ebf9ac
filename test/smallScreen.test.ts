/*
 * Walks through the app on a screen of 240 by 320 and stops at the pages to be checked. At each
 * stop it first waits until the page is there, then asks the browser for a list of names until
 * that list is empty. The list is worked out inside the page from the places of controls and
 * words, so a failure shows which of them are wrong. A second user, whose first page differs, is
 * checked at the end.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { appears, openApp, signIn } from './app.ts';

const smallest = { viewport: { width: 240, height: 320 }, hasTouch: true, isMobile: true };

/** By their names: buttons and fields that aren't whole on the screen or are too small for a finger, and words that break or stick out of their button. */
const faults = (page: Page) =>
  page.evaluate(() => {
    // A text without a parent gives undefined and counts as unseen. Tabs and inert parts, such as
    // a page below another one, are left out.
    const isSeen = (element: Element | null) =>
      element?.checkVisibility({ checkOpacity: true, checkVisibilityCSS: true }) && !element.closest('[inert], [role="tablist"]');
    const controls = [...document.querySelectorAll('button:not([data-testid="slide-icon-"]), [role="button"], input, textarea')];
    const misplaced = controls.filter((control) => {
      const { left, right, width, height } = control.getBoundingClientRect();
      // Old web views round otherwise.
      const [most, least] = [innerWidth + 0.1, 39.9];
      // A control 39.95 wide passes, one of 39.8 doesn't. Top and bottom aren't compared with the
      // screen, so what is reached by scrolling down is no fault.
      return isSeen(control) && (left < -0.1 || right > most || width < least || height < least);
    });
    const broken: string[] = [];
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      // "Novi dokument" gives "Novi" at 0 and "dokument" at 5; digits and signs don't count as
      // words.
      for (const { 0: word, index } of isSeen(text.parentElement) ? text.data.matchAll(/\p{L}+/gu) : []) {
        const place = new Range();
        place.setStart(text, index);
        place.setEnd(text, index + word.length);
        const button = text.parentElement?.closest('button')?.getBoundingClientRect();
        const sticksOut = button && place.getBoundingClientRect().right > button.right;
        // A range has a rectangle for each line it touches, so two of them mean a broken word.
        if (place.getClientRects().length > 1 || sticksOut) broken.push(word);
      }
    }
    return [...misplaced.map((control) => control.ariaLabel ?? control.textContent), ...broken];
  });

test('on the smallest terminals everything can be pressed, and no word breaks', async () => {
  const page = await openApp(smallest);
  const isInOrder = async (testId: string) => {
    // Without this wait a page that is still empty would pass, having nothing to find fault with.
    await appears(page, testId);
    await expect.poll(() => faults(page)).toEqual([]);
  };
  await isInOrder('portal_sign_in_button');
  await signIn(page, 'demo');
  await page.getByTestId('document-group-button-workOrdersReception').click();
  await page.getByText('Servisni nalog (8100)').click();
  await isInOrder('customer-button');
  await page.goBack();
  await page.goBack();

  await page.getByText('Analiza', { exact: true }).click();
  await isInOrder('analysis-money');
  await page.goBack();

  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  for (const type of ['9000', '9010']) {
    await page.getByTestId(`document-type-button-${type}`).getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
    await page.getByTestId('archive-list').locator('article').first().click();
    await isInOrder('files-tab');
    await page.goBack();
    await page.getByTestId('files-tab').waitFor({ state: 'detached' });
    await page.goBack();
  }
  await page.goBack();

  await page.getByTestId('document-group-button-picking').click();
  await page.getByText('Narudžba kupca', { exact: true }).last().click();
  await isInOrder('document-list');
  await page
    .getByTestId(/^document-\d/)
    .first()
    .click();
  await page.getByText(/^Komisioniraj: .*3300/).click();
  await page.locator('nav').getByText('Komisioniranje').click();
  await isInOrder('picked_quantity');

  const another = await openApp(smallest);
  await signIn(another, 'maja');
  await another.getByText('Novi dokument').waitFor();
  await expect.poll(() => faults(another)).toEqual([]);
});
