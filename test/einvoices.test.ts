/*
 * Takes one received e-invoice through its whole use: it is fetched, read as raw XML and as a
 * page, and then its file is replaced, first by other XML and then by HTML. The stages build on
 * each other, so the invoice number found in the list serves all that follow. The imported list
 * refused has to name exactly the one image from outside at the end.
 */
import { expect, test } from 'vitest';
import { appears, openApp, reads, refused, server, signIn, trouble } from './app.ts';

test('new e-invoices are fetched once, and a received one can be read, also when its file was replaced', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  const incoming = page.getByTestId('document-type-button-9000').last();
  await incoming.getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  // Pressed twice: the first time a report appears, the second time nothing new may be left.
  const fetchNew = () => page.getByRole('button', { name: 'Preuzmi e-račune' }).click();
  await fetchNew();
  await appears(page, 'e_invoice_report');
  await page.goBack();
  await fetchNew();
  await page.getByText('Nema novih e-računa').waitFor();

  // An error that the server answers in the place of the file isn't the invoice.
  await trouble({ operation: 'GET /api/TMnFiles/File', kind: 'error', times: 2 });
  const card = page.getByTestId('archive-list').getByRole('article').filter({ hasText: '/1/1' }).first();
  // From a card with 17/1/1 in its text the number is 17/1/1. Without a match the text "no number"
  // is looked for instead, and the next tap fails.
  const [number = 'no number'] = /\d+\/1\/1/.exec((await card.textContent()) ?? '') ?? [];
  await card.getByText(number).first().click();
  await page.getByTestId('raw_xml').click();
  // The message is itself what the user taps to load the file again.
  await page.getByText('E-račun nije učitan').click();
  await page.getByText('<cbc:ID>').first().waitFor();
  await page.getByTestId('einvoice_tab').click();
  await reads(page, 'einvoice-header', new RegExp(number));

  await page.getByTestId('files-tab').click();
  await page.getByTestId('archive-file').filter({ hasText: '.xml' }).click();
  const replaceBy = async (name: string, content: string) => {
    // The chooser is awaited before the button is pressed, so that its event isn't missed.
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Zamijeni datoteku' }).click();
    await (await chooser).setFiles({ name, mimeType: '', buffer: Buffer.from(content) });
  };
  // Slashes can't stand in a file name: 17/1/1 gives Racun_17-1-1.xml.
  await replaceBy(`Racun_${number.replaceAll('/', '-')}.xml`, '<novi/>');
  await page.getByTestId('raw_xml').last().click();
  await page.getByText('<novi/>').waitFor();

  // The first image carries its data within the address and needs no request; the second has to be
  // fetched from another site.
  const [own, elsewhere] = ['data:image/gif;base64,R0lGODlhAQABAAAAACw=', 'https://tile.openstreetmap.org/0/0/0.png'];
  const [told, hidden] = ['read', 'hidden'].map((path) => `<link rel="prefetch" href="${server}/${path}">`);
  await replaceBy(
    'račun.html',
    `${told}<img src="${own}"><img src="${elsewhere}"><a href="https://example.com">Račun na webu</a>
    <form><math><mtext></form><form><mglyph><style></math>${hidden}`,
  );
  const link = page.frameLocator('iframe').getByText('Račun na webu');
  await link.click();
  // Time for the tap to lead somewhere. If the frame had left the invoice, the link would be gone.
  await page.waitForTimeout(300);
  expect(await link.count()).toBe(1);
  // splice reads the list and empties it. One entry is expected, so neither of the two prefetch
  // links may be in it.
  expect(refused.splice(0)).toEqual([expect.stringContaining(elsewhere)]);
});
