import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { appears, change, openApp, reads, server, signIn, trouble } from './app.ts';
import { scanWithTerminal, typeFast } from './scanners.ts';

const scroll = (page: Page, lists: number) =>
  page.getByTestId('picker-search-results').evaluate((list, lists) => list.parentElement?.scrollBy(0, lists * list.clientHeight), lists);
const scrollDown = (page: Page) => scroll(page, 1);

/** The customers to choose from, scrolled down to where the second page has failed. */
async function openFailingList() {
  const page = await openApp();
  await signIn(page, 'demo');
  await page.getByText('Računi', { exact: true }).last().click();
  await page.getByText('Račun veleprodaja (3000)', { exact: true }).last().click();
  await appears(page, 'picker-search-results');

  // Until it was seen: where the end of the list comes into sight again just then, the page is asked for once more.
  await trouble({ operation: 'THeSetSubjPaged', kind: 'error', message: 'Poslužitelj je preopterećen', times: 100 });
  const failure = page.getByText('Poslužitelj je preopterećen');
  await expect.poll(() => scrollDown(page).then(() => failure.count())).toBe(1);
  await fetch(`${server}/faults`, { method: 'DELETE' });

  const asked: string[] = [];
  page.on('request', (request) => {
    const { operationName, variables } = JSON.parse(request.postData() || '{}');
    if (operationName === 'THeSetSubjPaged') asked.push(`${variables.search} from ${variables.cursor ?? 'the top'}`);
  });
  return { page, asked, failure };
}

test('a long list goes on as one scrolls, also after a failure, and finds what one types', async () => {
  const { page, asked, failure } = await openFailingList();
  await failure.click();
  // A slow machine scrolls on before it sees that it has enough.
  await expect.poll(() => scrollDown(page).then(() => asked.slice(0, 2))).toEqual([' from 16', ' from 32']);

  // Who scrolls up and down while the next page is on its way doesn't wait for it from the start again.
  await trouble({ operation: 'THeSetSubjPaged', kind: 'slow', milliseconds: 2000 });
  for (let turn = 0; turn < 5; turn++) {
    await scrollDown(page);
    await page.waitForTimeout(200);
    await scroll(page, -1);
    await page.waitForTimeout(200);
  }
  expect(new Set(asked).size).toBe(asked.length);

  await page.getByTestId('picker-search-field').focus();
  await typeFast(page, 'hotel');
  await expect.poll(() => asked.filter((question) => !question.startsWith(' '))).toEqual(['hotel from the top']);
  await page.getByTestId('customer-K00004').click();
  await reads(page, 'customer-button', /K00004/);
});

test('a list whose next page has failed goes on after it was pulled down, though its end was in sight for a moment only', async () => {
  const { page, asked, failure } = await openFailingList();
  await scroll(page, -1);
  await trouble({ operation: 'THeSetSubjPaged', kind: 'slow', milliseconds: 3000 });
  const list = page.getByTestId('picker-search-results-refresh');
  for (const clientY of [0, 200]) await list.dispatchEvent('touchmove', { touches: [{ identifier: 0, clientY }] });
  await list.dispatchEvent('touchend');
  await failure.waitFor({ state: 'detached' });
  await list.getByLabel('Učitavanje').hover();
  await scroll(page, -1);
  await expect.poll(() => asked).toEqual([' from the top', ' from 16']);
});

test('pages without rows don’t end a list: who scrolls up and down gets the next one', async () => {
  const { page, asked, failure } = await openFailingList();
  let empty = 2;
  await page.route('**/graphql', async (route) => {
    const response = await route.fetch();
    const { data } = await response.json();
    if (data.tHeSetSubjPagedParametrizedDto && empty-- > 0) data.tHeSetSubjPagedParametrizedDto.nodes = [];
    await route.fulfill({ response, json: { data } });
  });
  await failure.click();
  const scrollAbout = async () => {
    await scroll(page, -1);
    await scrollDown(page);
    return asked.slice(0, 3);
  };
  await expect.poll(scrollAbout).toEqual([' from 16', ' from 32', ' from 48']);
});

test('a list that is empty on the device goes on with the server, until that gives no answer', async () => {
  const page = await openApp();
  await signIn(page, 'maja.teren');
  const asked: string[] = [];
  page.on('request', (request) => {
    const { operationName, variables } = JSON.parse(request.postData() || '{}');
    if (operationName === 'THeSetSubjPaged') asked.push(variables.search);
  });
  await page.getByText('Novi dokument').click();
  await page.getByText('0110').last().click();
  await page.getByText('Nema podataka').waitFor();
  expect(asked).toEqual([]);
  await page.getByText('Nema podataka').click();
  await appears(page, 'picker-search-results');
  await page.getByTestId('picker-search-field').fill('hotel');
  await appears(page, 'customer-K00004');
  expect(asked).toEqual(['', 'hotel']);

  await page.context().setOffline(true);
  await page.getByTestId('picker-search-field').fill('pekara');
  await page.getByText('Pretraži na uređaju').click();
  await page.getByText('Na uređaju ovoga nema').waitFor();
});

test('an article that is scanned in place of a wrong one has its own price, whatever the invoice bills it for on another line', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  const { promise: isMade, resolve } = Promise.withResolvers<string>();
  await change(page, 'THeMoveItems', ({ tHeMoveItem: lines }: { tHeMoveItem: { acIdentNavigation: { acCode: string } }[] }) => {
    const [line = expect.fail()] = lines;
    const wrong = {
      anNo: 99,
      acIdent: 'KRIVI',
      acIdentNavigation: { ...line.acIdentNavigation, acIdent: 'KRIVI', tHeSetItemExtItemSubj: [] },
    };
    lines.splice(0, lines.length, { ...line, anPrice: 0.01 } as typeof line, { ...line, ...wrong });
    resolve(line.acIdentNavigation.acCode);
  });
  await page.getByText('Računi', { exact: true }).click();
  await page.getByTestId('main-menu-card-same-to-document-3300').click();
  await page
    .getByTestId(/^document-\d/)
    .first()
    .click();
  await page.getByTestId('nastavi').click();
  const code = await isMade;
  await page.getByTestId('items-icon-button').click();
  await page.getByText('KRIVI').click();
  await page.getByTestId('new-document-item-article-button').getByRole('button').click();
  const picker = page.getByText('Nastavi bez klasifikacije');
  await picker.waitFor();
  await scanWithTerminal(page, code);
  await picker.waitFor({ state: 'detached' });
  expect(await page.getByTestId('price-text-field').inputValue()).not.toMatch(/^(0,01)?$/);
});
