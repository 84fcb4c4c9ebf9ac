import { afterAll, beforeAll, expect, test } from 'vitest';
import { askServer, server } from './app.ts';
import { openTill } from './till.ts';

let till: Awaited<ReturnType<typeof openTill>>;

beforeAll(async () => {
  till = await openTill('maja.teren', 'allow');
});

afterAll(() => till?.close());

test('a driver without a signal starts the app and sells; with a signal again, the server has one bill and its signed copy', async () => {
  await till.hasApp();
  await till.tap('settings_button');
  await till.tap('settings_codebooks');
  await till.tapText('Preuzmi sve');
  await till.read(/^Svi šifrarnici su preuzeti/);
  await till.connect(false);
  await till.reload();

  await till.tapText('Novi dokument');
  await till.tapText('3110');
  await till.tap(/^customer-K/);
  await till.read('Novi račun (3110)');
  await till.scan('3859100004008');
  await till.tap('save-item-button');
  await till.tap('add-new-item-button');
  await till.tapText('Nastavi bez klasifikacije');
  await till.fill('picker-search-field', 'cavli');
  await till.tap('article-VIJ-0064');
  await till.fill('quantity-text-field', '2');
  await till.tap('save-item-button');
  await till.tap('header-icon-button');
  await till.tap('save-document-button');
  await till.tap('confirm_yes');
  await till.sign();
  let acKey: string | undefined;
  const readReceipt = async () => {
    acKey ??= /Interni broj +(\S+)/.exec((await till.tearOff()).join())?.[1]?.replaceAll('-', '');
    return acKey;
  };
  await expect.poll(readReceipt).toMatch(/^\d\d3110/);

  await till.connect(true);
  const signedPages = async () => (await (await fetch(`${server}/signed-pages?acKey=${acKey}`)).json()).length;
  // A sending that fails at once is tried again after a minute.
  await expect.poll(signedPages, { timeout: 150_000 }).toBe(1);
  const { tHeMove: bills } = await askServer('{ tHeMove(where: { acDocType: { eq: "3110" } }) { acKey tHeMoveItem { acIdent } } }');
  expect(bills).toMatchObject([{ acKey, tHeMoveItem: [{ acIdent: 'OKO-0003' }, { acIdent: 'VIJ-0064' }] }]);
});
