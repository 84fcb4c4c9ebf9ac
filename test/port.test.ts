import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { appears, askServer, openApp, reads, server, signIn, trouble, troublesToCome } from './app.ts';

test('a boat’s length that was just typed is there after the phone’s back key, and nobody is asked for a boat any more', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  await page.getByText('Računi', { exact: true }).click();
  const card = page.getByTestId('document-type-button-3500');
  await card.getByText('Račun za vez').click();
  await page.getByTestId('berth-customer').click();
  const isBack = Promise.withResolvers<void>();
  await page.route('**/graphql', async (route) => {
    if (route.request().postData()?.includes('"VOPSetBoatNames"')) await isBack.promise;
    await route.continue();
  });
  const boats = page.waitForResponse((response) => !!response.request().postData()?.includes('"VOPSetBoatNames"'));
  // They have several.
  await page.getByTestId('customer-D0008').click();
  await page.getByTestId('boat-length-field').fill('12,5');
  await page.goBack();
  await card.waitFor();
  isBack.resolve();
  await boats;
  await card.getByLabel('Nedovršeno').click();
  await appears(page, 'drafts-page');
  await page.getByTestId(/^draft-/).click();
  await expect.poll(() => page.getByTestId('boat-length-field').inputValue()).toBe('12,50');
});

test('nobody leaves a berth invoice while its bill is being made', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).first().click();
  await page.getByText('Računi', { exact: true }).click();
  await page.getByTestId('document-type-button-3500').getByText('Račun za vez').click();
  await enterService(page);
  await trouble({ operation: 'LastTHeMoveAcKey', kind: 'slow', milliseconds: 2500 });
  await tap('conclude-invoice');
  await tap('confirm_yes');
  await expect.poll(troublesToCome).toBe(0);
  await page.goBack();
  await page.getByText('pisač nije odabran').waitFor();
  expect(await page.getByTestId('berth-invoice').count()).toBe(1);
});

test('after a restart without a connection the port sells, and the receipt of what waits can be printed again', async () => {
  const page = await openApp();
  const learnt = page.waitForResponse((response) => response.request().postDataJSON()?.operationName === 'VOPSetItems');
  await signIn(page, 'demo');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  await tap('settings_button');
  await tap('settings_selected_printer');
  await tap('option_picker_dialog_option_Ispis_na_zaslon');
  await page.goBack();
  await learnt;
  // Then it is written.
  await page.waitForTimeout(5000);
  await page.route('**/graphql', (route) => route.abort());
  await page.reload();
  await page.getByText('Računi', { exact: true }).click();
  const card = page.getByTestId('document-type-button-3500');
  await card.getByText('Račun za vez').click();
  await enterService(page);
  await tap('conclude-invoice');
  await tap('confirm_yes');
  const printed = async () => {
    const ticket = page.getByTestId('ticket_on_screen');
    await ticket.getByText('Referent').waitFor();
    return ticket.textContent();
  };
  const receipt = await printed();
  await page.goBack();
  await tap('confirm_no');
  await card.getByLabel('Nedovršeno').click();
  await tap(/^draft-/);
  await tap('print-unsent-document');
  expect(await printed()).toBe(receipt);
});

test('the money is handed over with a ticket that has also the bill that came after the page was loaded, and names the one that waits', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  await tap('settings_button');
  await tap('settings_selected_printer');
  await tap('option_picker_dialog_option_Ispis_na_zaslon');
  await page.goBack();
  await page.getByText('Računi', { exact: true }).click();
  const card = page.getByTestId('document-type-button-3500');
  await trouble({ operation: 'AddQOJInvoice', kind: 'error', times: 100 });
  await card.getByText('Račun za vez').click();
  await enterService(page);
  await tap('conclude-invoice');
  await tap('confirm_yes');
  await page.getByTestId('ticket_on_screen').getByText('Referent').waitFor();
  await page.goBack();
  await tap('confirm_no');
  // The user reads that the server refuses it.
  await tap('u-redu');
  await card.getByTestId('main-menu-card-feature-MainMenuItemFeature.DailyIncome').click();
  await page.getByText('Nezaključeno').click();
  const total = () => page.getByTestId('takings-total').textContent();
  await appears(page, 'takings-total');
  const before = await total();

  const { user } = await askServer('{ user { documentTypes { id type } } }');
  const { id } = user.documentTypes.find(({ type }: { type: string }) => type === '3500');
  const line =
    '{ acIdent: "VEZ-0001", quantity: 1, anPrice: 0, anRebate: 0, rebate1: 0, rebate2: 0, rebate3: 0, boatLength: 1, numberOfDays: 1 }';
  const bill = `{ date: "${new Date().toISOString()}", payMethod: "1", customer: { acSubject: "K00001" }, moveItems: [${line}] }`;
  await askServer(`mutation { submitQOJInvoice(docType: ${id}, invoice: ${bill}) }`);
  await tap('print-day');
  await expect.poll(total).not.toBe(before);
  await reads(page, 'ticket_on_screen', String(await total()).replace('Polog', ''));
  await reads(page, 'ticket_on_screen', 'Računi koji još nisu uračunati: 1');

  await fetch(`${server}/faults`, { method: 'DELETE' });
  await page.goBack();
  await tap('print-day');
  await reads(page, 'ticket_on_screen', /Za polog[\s\d.,]+-+\s*Predao/);
});

test('a service that is corrected to a berth is paid by days and metres, and a price from another location’s list is named before the end', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  await page.getByText('Računi', { exact: true }).click();
  await page.getByTestId('document-type-button-3500').getByText('Račun za vez').click();
  await page.getByTestId('boat-length-field').fill('12');
  await tap('berth-location');
  await tap('option_picker_dialog_option_Riva');
  await tap('add-berth-line');
  await tap('berth-category-Usluge');
  await tap(/^berth-service-/);
  await page.getByTestId('quantity-field').fill('3');
  await tap('save-button');
  await tap('VEZ-0007:3');
  await tap('berth-service');
  await appears(page, 'berth-service-VEZ-0007');
  await page.goBack();
  await tap('berth-category-Dnevni vez');
  await tap('berth-service-VEZ-0001');
  await page.getByTestId('days-field').fill('3');
  await tap('save-button');
  await reads(page, 'berth-total', '97,39');

  await tap('header-tab');
  await tap('berth-location');
  await tap('option_picker_dialog_option_Suha_marina');
  await tap('conclude-invoice');
  await page.getByText('Dnevni vez u moru (VEZ-0001)').waitFor();
});

/** The open invoice gets a place in the port, and two pieces of what is sold there first. */
async function enterService(page: Page) {
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  await tap('berth-location');
  await tap(/^option_picker_dialog_option_/);
  await tap('add-berth-line');
  await tap(/^berth-category-/);
  await tap(/^berth-service-/);
  await page.getByTestId('quantity-field').fill('2');
  await tap('save-button');
}
