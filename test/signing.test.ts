/*
 * Plays one sale at a till whose connection goes away before the document is saved and signed. One
 * till, opened before the test and closed after it, carries the whole story. Its recorded receipt
 * has to show the signature while the till is still offline. The number printed there then leads
 * to the pages that reach the server once the connection is back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { server } from './app.ts';
import { openTill } from './till.ts';

let till: Awaited<ReturnType<typeof openTill>>;

beforeAll(async () => {
  till = await openTill('maja.teren');
});

afterAll(() => till?.close());

test('a customer signs without a connection: the receipt shows it, and the server gets the signed copy with a picture of each page', async () => {
  await till.tapText('Novi dokument');
  await till.tapText('3200');
  await till.tap(/^customer-K/);
  await till.read('Novi račun-otpremnica (3200)');
  await till.scan('3859100004008');
  await till.tap('save-item-button');
  await till.tap('header-icon-button');
  await till.tap('payment-type-button');
  await till.tap('option_picker_dialog_option_Gotovina');

  // This has to be over before the connection goes: the scripts for signing couldn't be loaded
  // afterwards.
  await till.isPrepared();
  await till.connect(false);
  // They sign before the paper is drawn.
  const papers = till.delayPaper();
  await till.tap('save-document-button');
  await till.tap('confirm_yes');
  await till.sign(papers);
  await till.tap('confirm_no');
  await till.read('PDF');
  const [receipt] = await till.tearOff();
  const dots = '\x1b*';
  expect(receipt?.split('Preuzeo')[1]).toContain(dots);
  const acKey = /Interni broj +(\S+)/.exec(receipt ?? '')?.[1]?.replaceAll('-', '') ?? '';

  await till.connect(true);
  // A bill that didn't get through at once has its next turn a minute later.
  await expect.poll(() => pagesOf(acKey), { timeout: 240_000 }).toEqual([[2480, 3508]]);
});

/** Width and height of each picture, in dots. */
async function pagesOf(acKey: string): Promise<number[][]> {
  // A PNG keeps its width at byte 16 and its height at byte 20, both big-endian.
  const pages: number[][] = await (await fetch(`${server}/signed-pages?acKey=${acKey}`)).json();
  return pages.map((page) => {
    const image = Buffer.from(page);
    return [image.readUInt32BE(16), image.readUInt32BE(20)];
  });
}
