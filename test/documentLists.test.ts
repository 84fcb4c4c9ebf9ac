/*
 * Drives the app in a browser through its lists of documents; a test opens its own page with
 * openApp and signs in before it touches a list. The helpers read a list as it is drawn at that
 * moment, taking keys from the test ids of the cards and the position from the element that
 * scrolls. Where the screen alone proves too little, a test listens to the page's requests and
 * compares the variables of the GraphQL calls, or asks the server directly. Most waits poll, since
 * a list changes some time after the tap or the typing that causes it.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { appears, askServer, openApp, signIn, trouble } from './app.ts';

/**
 * The digit keeps out other ids with the same beginning, such as document-detail, document-actions
 * and document-type-button-5000.
 */
const cardsOf = (page: Page) => page.getByTestId(/^document-\d/);
/**
 * Gives the keys in the order of the page, and only of cards that are drawn: a card with the test
 * id document-2531000000012 yields 2531000000012.
 */
const keysOf = (page: Page) =>
  cardsOf(page).evaluateAll((cards) => cards.map((card) => (card as HTMLElement).dataset.testid?.slice('document-'.length) ?? ''));

/**
 * The element with the test id is the content; its parent is what scrolls, so the position is both
 * set and read there.
 */
const scrolled = (page: Page) => page.getByTestId('picker-search-results').evaluate((list) => list.parentElement?.scrollTop);

test('a document is found, opened and left, and everything that was found is printed', async () => {
  const page = await openApp();
  await signIn(page, 'maja');
  await page.getByText('Popis dokumenata').click();
  await page.getByText('3100', { exact: true }).click();
  await appears(page, 'picker-search-results');
  // A browser cuts a scroll position to what the content allows, so the poll for exactly 900 also
  // proves that the list is long enough.
  await page.getByTestId('picker-search-results').evaluate((list) => list.parentElement?.scrollTo(0, 900));
  await expect.poll(() => scrolled(page)).toBe(900);
  // Counts from zero among the cards drawn after the scrolling, not among all documents of the
  // list.
  await cardsOf(page).nth(6).click();
  await appears(page, 'document-detail');
  await page.getByTestId('line-1').waitFor();
  // Tapping a card may have moved the list a little.
  const place = await scrolled(page);
  // Without this, a list that was at 0 before and after would pass the comparison that follows.
  expect(place).toBeGreaterThan(0);
  await page.goBack();
  expect(await scrolled(page)).toBe(place);

  // High enough for all that will be found: the list draws only what is in sight.
  await page.setViewportSize({ width: 360, height: 3000 });
  // Without their last character, keys that differ only there become equal, so that one search
  // text can find several bills.
  const beginnings = (await keysOf(page)).map((key) => key.slice(0, -1));
  // indexOf gives the first place of a text, so a smaller index means that it occurred before: in
  // [a, b, a] the third has 0 < 2 and is taken. expect.fail throws, which leaves a string in every
  // other case.
  const ofSeveral = beginnings.find((text, index) => beginnings.indexOf(text) < index) ?? expect.fail('No two bills have similar numbers');
  await page.getByTestId('picker-search-field').fill(ofSeveral);
  // The set shrinks to one beginning once the old cards are gone. A list that is empty for a
  // moment gives an empty set, which isn't equal, so the poll goes on.
  await expect.poll(async () => new Set((await keysOf(page)).map((key) => key.slice(0, -1)))).toEqual(new Set([ofSeveral]));
  const keys = await keysOf(page);
  expect(keys.length).toBeGreaterThan(1);
  await page.getByTestId('move_list_print_all_button').click();
  await page.getByTestId('confirm_yes').click();
  for (const key of keys) {
    // The ticket shows a key with hyphens after the second and the sixth character: 2531000000012
    // is looked for as 25-3100-0000012.
    const number = key.replace(/^(..)(....)/, '$1-$2-');
    await page.getByTestId('ticket_on_screen').getByText(number).waitFor();
  }
  await page.goBack();
  await page.getByTestId('ticket_on_screen').waitFor({ state: 'detached' });
});

test('one invoice is made of several delivery notes for the same customer', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  // One entry for each request, with its keys in the order sent; a second request would therefore
  // break the comparison at the end.
  const asked: string[][] = [];
  page.on('request', (request) => {
    // A request without a body has null here. The empty object lets it pass, with both names
    // undefined.
    const { operationName, variables } = JSON.parse(request.postData() || '{}');
    if (operationName === 'THeMoves') asked.push(variables.acKeys);
  });
  await page.getByTestId('document-group-button-copy').filter({ hasText: 'Računi' }).click();
  await page.getByTestId('main-menu-card-same-to-document-3300').click();
  await appears(page, 'picker-search-results');

  const search = page.getByTestId('picker-search-field');
  const ofOthers = cardsOf(page).filter({ hasNotText: 'K00022' });
  await search.fill('K00022');
  // The keys may be read only after the search has taken effect, or the first two could belong to
  // different customers.
  await expect.poll(() => ofOthers.count()).toBe(0);
  const [first, second] = await keysOf(page);
  // The second card is chosen before the first, so the expected [second, first] shows that the
  // order of choosing is sent, not that of the list.
  await page.getByTestId(`document-${second}`).click();
  // With the search empty, only the choice already made can still keep other customers out of the
  // list.
  await search.fill('');
  await page.getByTestId(`document-${first}`).click();
  expect(await ofOthers.count()).toBe(0);
  await page.getByTestId('nastavi').click();
  await page.getByTestId('selected-documents').getByTestId('create-document').click();
  await expect.poll(() => asked).toEqual([[second, first]]);
});

test('a stocktaking is corrected: it stays in its warehouse, and its lines are those that it has now', async () => {
  const ofSplit = '{ tHeMove(where: { acDocType: { eq: "5000" }, acIssuer: { eq: "SKL-ST" } }) { acKey tHeMoveItem { acIdent } } }';
  // Takes the last stocktaking of the answer; its lines as they were before the correction are
  // kept in counted.
  const { acKey, tHeMoveItem: counted } = (await askServer(ofSplit)).tHeMove.at(-1);
  const page = await openApp();
  const tap = (testId: string | RegExp) => page.getByTestId(testId).first().click();
  const modify = async () => {
    await tap('document-actions');
    await tap('modify_document');
  };
  await signIn(page, 'demo');
  await page.getByTestId('document-type-button-5000').getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  await page.getByTestId('picker-search-field').fill(acKey);
  await tap(`document-${acKey}`);
  await modify();
  await tap('items-icon-button');
  // The first line will be deleted, so others is what has to remain, in the same order.
  const [first, ...others] = counted.map(({ acIdent }: { acIdent: string }) => acIdent);
  await page
    .getByTestId(new RegExp(`^${first}:`))
    .getByText(first)
    .click();
  await tap('delete-item-button');
  await tap('confirm_yes');
  await tap('header-icon-button');
  await tap('save-document-button');
  await tap('confirm_yes');
  // The corrected document appears some time after the question is answered, so the count is
  // polled before the first line is read.
  await expect.poll(() => page.getByTestId(/^line-/).count()).toBe(others.length);
  expect(await page.getByTestId('line-1').textContent()).toContain(others[0]);
  // The query filters by the warehouse, so a document that had lost its acIssuer would be missing
  // from the answer.
  expect((await askServer(ofSplit)).tHeMove.map((move: { acKey: string }) => move.acKey)).toContain(acKey);

  // A user who goes back while the next document is being made stays in the list.
  await trouble({ operation: 'THeMoves', kind: 'slow', milliseconds: 1500 });
  // The wait starts before the taps, because it notices only answers that arrive after it was
  // called.
  const answer = page.waitForResponse((response) => !!response.request().postData()?.includes('"THeMoves"'));
  await modify();
  await page.goBack();
  await page.getByTestId('document-detail').waitFor({ state: 'detached' });
  await answer;
  // Gives the app time to open the page after the late answer; a count taken at once would be 0 in
  // either case.
  await page.waitForTimeout(500);
  expect(await page.getByTestId('new_document_build_page').count()).toBe(0);
});

test('a list that stays open overnight shows the new day, also when its filters were taken back', async () => {
  // The page must have the same midnight as Date.UTC below.
  const page = await openApp({ timezoneId: 'UTC' });
  const today = new Date();
  // In December the month is 11 + 1 = 12, which Date.UTC carries over into January of the next
  // year.
  const newMonth = Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + 1);
  // The page's clock starts at 23:50 on the last day of the month. The eleven minutes skipped
  // later bring it to 00:01 of the new one.
  await page.clock.install({ time: newMonth - 10 * 60_000 });
  const periods: string[] = [];
  page.on('request', (request) => {
    const { operationName, variables } = JSON.parse(request.postData() || '{}');
    if (operationName === 'THeOrderPaged') periods.push(variables.fromDate);
  });
  await signIn(page, 'maja');
  await page.getByText('Popis dokumenata').click();
  await page.getByText('0100', { exact: true }).click();
  await page.getByTestId('filter_button').click();
  await page.getByTestId('deletable-od-datuma').getByTestId('slide-icon-').click();
  await page.getByLabel('Poništi sve filtre').click();
  // The device wakes up before it has a connection.
  await page.context().setOffline(true);
  await page.clock.fastForward('11:00');
  await page.context().setOffline(false);
  // The last request must begin its period at the new midnight, although earlier ones asked for
  // the old day.
  await expect.poll(() => periods.at(-1)).toBe(new Date(newMonth).toISOString());
  await page.getByText('Nema podataka').waitFor();
});
