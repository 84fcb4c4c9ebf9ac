/*
 * Interrupts the issuing of invoices at awkward moments and asks the server whether exactly one
 * was made. Both tests share one till, opened before them on a server that books repeated
 * documents again. The order matters: enter notes which invoices exist and fills in a new one,
 * conclude sends it off, and isIssuedOnce compares the server's list with the noted one.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { askServer, server, trouble, troublesToCome } from './app.ts';
import { openTill } from './till.ts';

// The company's server books again what it gets again, as some do: only the app can prevent that.

let till: Awaited<ReturnType<typeof openTill>>;

beforeAll(async () => {
  await fetch(`${server}/repeated-documents`, { method: 'PUT', body: JSON.stringify({ booked: true }) });
  till = await openTill('demo');
});

// If opening the till failed, there is nothing to close, and that first error stays the one
// reported.
afterAll(() => till?.close());

test('the browser is killed while an e-invoice is under way: it is finished by itself', async () => {
  await enter('3000', 'Račun veleprodaja (3000)');
  await till.tap('delivery-location-button');
  await till.tap(/^option_picker_dialog_option/);
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'slow', milliseconds: 2000 });
  await conclude();
  // Once no trouble is left, the slow request is under way, and the browser can be killed within
  // its two seconds.
  await expect.poll(troublesToCome).toBe(0);
  // The callback waits until the server has one invoice more than before: 4 noted, 5 expected.
  await till.killAndRestart(() => expect.poll(async () => (await invoices('3000')).length).toBe((before['3000']?.length ?? 0) + 1));
  await isIssuedOnce('3000');
});

test('the browser is killed while the customer signs: they sign again, and get one e-mail though its answer gets lost', async () => {
  await enter('3020', 'Račun s potpisom kupca (3020)');
  await conclude();
  // The app is waiting for the signature now, which is the moment to kill it.
  await till.read('Potpiši');
  await till.killAndRestart();
  // With the only unfinished invoice of this type.
  await till.tapText('Računi');
  await till.tapIn('document-type-button-3020', 'main-menu-card-feature-MainMenuItemFeature.UnfinishedDocuments');
  await till.tap(/^draft-/);
  await till.read('Dokument se može poslati tek kad je potpisan');
  // The server gets the signed copy, but the app doesn't learn of it and has to send it again
  // later.
  await trouble({ operation: 'SaveSignedDocumentWithPages', kind: 'lost' });
  await till.sign();
  await till.read(/Potpisani primjerak bit će poslan kasnije/);
  await till.read('Nema nedovršenih dokumenata');
  await till.goBack();
  await till.goBack();
  // An impatient user causes no second e-mail.
  await till.tap('refresh_button');
  const acKey = await isIssuedOnce('3020');
  const emails = await fetch(`${server}/outbound-emails?acKey=${acKey}`);
  // The copy was sent again after the lost answer, and still only one e-mail may have gone out for
  // this key.
  expect(await emails.json()).toHaveLength(1);
});

async function enter(type: string, name: string) {
  // Has to come before anything is entered, because the new invoice is found by not being in this
  // list.
  before[type] = (await invoices(type)).map(({ acKey }) => acKey);
  await till.tapText('Računi');
  await till.tapText(name);
  await till.fill('picker-search-field', 'K00020');
  await till.tap('customer-K00020');
  await till.read(`Novi račun (${type})`);
  await till.scan('3859100004008');
  await till.tap('save-item-button');
  await till.tap('header-icon-button');
  await till.tap('payment-type-button');
  await till.tap('option_picker_dialog_option_Gotovina');
}

/**
 * Returns as soon as the question is answered, not when the invoice is booked, so a test can step
 * in between.
 */
async function conclude() {
  await till.tap('save-document-button');
  await till.tap('confirm_yes');
}

/** Answers its key. */
async function isIssuedOnce(type: string): Promise<string> {
  const added = async () => (await invoices(type)).filter(({ acKey }) => !before[type]?.includes(acKey));
  // An invoice booked twice gives two entries, and one whose e-invoice isn't COMPLETED differs in
  // its state; neither matches.
  await expect.poll(added).toEqual([{ acKey: expect.any(String), eInvoiceStatus: { state: 'COMPLETED' } }]);
  return (await added())[0]?.acKey ?? '';
}

/**
 * Keys by document type. It stands below the tests but is filled in time, as they run only after
 * the whole module was loaded.
 */
const before: Record<string, string[]> = {};

const invoices = async (type: string): Promise<{ acKey: string; eInvoiceStatus: object | null }[]> =>
  (await askServer(`{ tHeMove(where: { acDocType: { eq: "${type}" } }) { acKey eInvoiceStatus { state } } }`)).tHeMove;
