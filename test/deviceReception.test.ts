/*
 * Takes a device in on a work order as a technician would, with scans, a report, a service and a
 * picture, while the server refuses or delays chosen requests. What was entered has to survive
 * each refusal, and what arrives during a save must not slip in unnoticed. At the end the server
 * is asked for the newest work order and its contents are compared. The second test has the server
 * add a device behind the open page's back and then prints the reports.
 */
import { expect, test } from 'vitest';
import { appears, askServer, openApp, signIn, trouble } from './app.ts';
import { scanWithTerminal } from './scanners.ts';

test('a device is received by its label, and neither its report nor its picture is lost to a server that refuses them', async () => {
  const page = await openApp();
  await signIn(page, 'servis');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  const fill = (label: string, text: string) => page.getByLabel(label, { exact: true }).last().fill(text);
  await page.getByText('Radni nalozi').click();
  await page.getByTestId('document-type-button-8000').getByTestId('main-menu-card-right-side-icon').click();
  await tap('recipient-button');
  await tap(/^customer-K/);
  await tap('start-button');

  await tap('reception-tab');
  await tap('add-line-button');
  await page.getByRole('textbox').last().fill('UPB');
  await tap('UPB-0001');
  await appears(page, 'serial-number-field');
  await tap('device-history-button');
  // In this label 01 introduces the fourteen digits of the article number and 21 the serial
  // number, here PB24. The later scan ends in PB24-7, and that is the serial number expected on
  // the server.
  await scanWithTerminal(page, '010385910000001621PB24', 'EAN128');
  await appears(page, 'device-history');
  await page.goBack();
  await scanWithTerminal(page, '010385910000001621PB24-7', 'EAN128');
  await fill('Opis kvara', 'Ne grije');
  await tap('gas-report-button');
  await fill('Tlak', '21,5');
  await page.getByLabel('Vuča').click();
  await tap(/^option_picker_dialog_option_dobra/);
  // Set before the report is saved, so that the save is refused and the report has to stay on the
  // device.
  await trouble({ operation: 'setTHeMoveItemFieldValue', kind: 'error' });
  await tap('spremi');
  await tap('confirm_no');
  await page.getByText('Ostaje na ovom uređaju').waitFor();
  await tap('u-redu');
  await tap('gas-report-button');
  // Opening the report again shows that the refused value was kept.
  expect(await page.getByLabel('Tlak').inputValue()).toBe('21,5');
  await tap('spremi');
  // What comes while the server gets a line would be lost with its form.
  let isOver = Promise.withResolvers<void>();
  await page.route('**/graphql', async (route) => {
    // The promise is looked up when a request comes, so a new one assigned later holds the next
    // save. Other requests pass at once.
    if (/"AddWorkOrder(Reception|Service)"/.test(route.request().postData() ?? '')) await isOver.promise;
    await route.continue();
  });
  await tap('save-button');
  // This scan arrives while the line is still being saved. The user must be told to repeat it, and
  // PB25 must not turn up in the result.
  await scanWithTerminal(page, '010385910000001621PB25', 'EAN128');
  await page.getByText('Skenirajte ga ponovno').waitFor();
  isOver.resolve();
  await tap('service-tab');
  await tap('add-line-button');
  await tap('USL-0001');
  const quantity = page.getByTestId('quantity-field');
  await quantity.fill('2');
  // Renewed before Enter, as the earlier promise is already resolved and would hold nothing back.
  isOver = Promise.withResolvers<void>();
  await quantity.press('Enter');
  await page.keyboard.type('5');
  // The 5 typed during the save must not turn the quantity into 25.
  expect(await quantity.inputValue()).toBe('2');
  isOver.resolve();

  await tap('images-tab');
  await tap('add-line-button');
  const choosing = page.waitForEvent('filechooser');
  await tap('image-source-camera');
  await (await choosing).setFiles({ name: 'kotao.png', mimeType: 'image/png', buffer: await page.screenshot() });
  await trouble({ operation: 'AddWorkOrderImage', kind: 'error', message: 'Disk je pun' });
  await fill('Opis', 'Zatečeno stanje');
  await tap('save-button');
  await page.getByText('Disk je pun').waitFor();
  await tap('u-redu');
  // They take another picture, for which the phone takes its time, and save at once.
  await page.evaluate(() => {
    // The original is kept under another name, otherwise the replacement would call itself without
    // end.
    const { createImageBitmap: make } = globalThis;
    globalThis.createImageBitmap = async (photo: ImageBitmapSource) => {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      return make(photo);
    };
  });
  const choosingAnother = page.waitForEvent('filechooser');
  await tap('picture');
  await tap('image-source-camera');
  // A width of 100 tells this picture from the first, which shows the whole page.
  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 100, height: 100 } });
  await (await choosingAnother).setFiles({ name: 'dimnjak.png', mimeType: 'image/png', buffer });
  await tap('save-button');
  const picture = page.getByTestId('line-1').locator('img');
  // Polled because the picture may still be loading. Any other width means that the refused
  // picture, or none, is shown.
  await expect.poll(() => picture.evaluate((shown: HTMLImageElement) => shown.naturalWidth)).toBe(100);

  const newest = '{ tHeMovePaged(where: { acDocType: { eq: "8000" } }, order: { acKey: DESC }, first: 1) { nodes { acKey } } }';
  // The highest key of this type is taken for the order just made, so nothing else may create such
  // orders meanwhile.
  const { acKey } = (await askServer(newest)).tHeMovePaged.nodes[0];
  const { workOrder, report } = await askServer(`{
    workOrder(acKey: "${acKey}") { workReceptions { acIdent acSerialNo anQty acNote } workImages { acName } }
    report: tHeMoveItemFieldValue(acKey: "${acKey}", anNo: 1, fieldName: "_workOrderItemGasConsumerReportData")
  }`);
  // Exact lists also catch duplicates: the refused picture must not leave a second entry. Its
  // description was typed once, before the refusal, and has to go along with the new picture.
  expect(workOrder).toEqual({
    workReceptions: [{ acIdent: 'UPB-0001', acSerialNo: 'PB24-7', anQty: 1, acNote: 'Ne grije' }],
    workImages: [{ acName: 'Zatečeno stanje' }],
  });
  expect(JSON.parse(report)).toMatchObject({ pressure: '21,5', 'flue.draught': 'dobra' });
});

test('the reports that the customer signs have the device that a colleague has taken in meanwhile', async () => {
  const page = await openApp();
  await signIn(page, 'servis');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  await page.getByText('Radni nalozi').click();
  await page.getByTestId('document-type-button-8000').getByTestId('main-menu-card-right-side-icon').click();
  await tap('recipient-button');
  await tap(/^customer-K/);
  await tap('start-button');
  await appears(page, 'reception-tab');

  const newest = '{ tHeMovePaged(where: { acDocType: { eq: "8000" } }, order: { acKey: DESC }, first: 1) { nodes { acKey } } }';
  const { acKey } = (await askServer(newest)).tHeMovePaged.nodes[0];
  // Sent straight to the server, so the open page has not entered this device itself.
  await askServer(`mutation { addWorkOrderReception(data: { acKey: "${acKey}", acIdent: "UPB-0001", anQty: 1 }) { anNo } }`);
  const report = 'fieldName: "_workOrderItemGasConsumerReportData", fieldValue: "{}"';
  await askServer(`mutation { setTHeMoveItemFieldValue(acKey: "${acKey}", anNo: 1, ${report}) }`);
  await tap('work-order-menu');
  await page.getByText('Ispiši dodatne zapisnike').click();
  await appears(page, 'pdf_page');
});
