import { afterAll, beforeAll, expect, test } from 'vitest';
import { appears, askServer, openApp, signIn, trouble } from './app.ts';
import { scanWithTerminal } from './scanners.ts';
import { openTill } from './till.ts';

let till: Awaited<ReturnType<typeof openTill>>;

beforeAll(async () => {
  till = await openTill('servis');
});

afterAll(() => till?.close());

const menu = 'document-type-button-8100';

test('a technician’s work order is started once and ended once, though the server’s answers get lost and his device gives up', async () => {
  const before = await workOrders();
  await till.tapText('Radni nalozi');
  await till.tapIn(menu, 'main-menu-card-right-side-icon');
  await till.tap('recipient-button');
  await till.tap(/^customer-K/);
  await till.fill('note', 'Kotao ne grije');
  await trouble({ operation: 'StartWorkOrder', kind: 'lost' });
  await till.tap('start-button');
  await till.read('Nalog je možda otvoren');

  await till.killAndRestart();
  await till.tapText('Radni nalozi');
  await till.tapIn(menu, 'main-menu-card-feature-MainMenuItemFeature.UnfinishedDocuments');
  await till.tap(/^draft-/);
  await till.tap(/^option_picker_dialog_option_/);

  await till.tap('service-tab');
  await till.tap('add-line-button');
  await till.tap('USL-0001');
  await till.fill('quantity-field', '1,125');
  await till.tap('save-and-new-button');
  await till.tap('USL-0002');
  await trouble({ operation: 'AddWorkOrderService', kind: 'lost' });
  await till.tap('save-button');
  // The form stays open; behind it, the line is there already.
  await till.read('Promjena je možda već spremljena');
  await till.tapText('U redu');
  await till.goBack();
  await till.read('2. Radni sat servisera izvan radnog vremena');

  // He has the form open while a colleague writes a note.
  const [{ acKey } = { acKey: '' }] = await workOrders();
  await till.tap('line-1');
  const service = `{ acKey: "${acKey}", anNo: 1, acIdent: "USL-0001", quantity: 1.125, note: "Od kolege" }`;
  await askServer(`mutation { addWorkOrderService(data: ${service}) { anNo } }`);
  await till.fill('quantity-field', '3');
  await till.tap('save-button');
  await till.read('Od kolege');

  await till.tap('header-tab');
  await till.tap('end-button');
  await till.tap('confirm_yes');
  await trouble({ operation: 'EndWorkOrder', kind: 'lost' });
  await till.sign();
  await till.read('Početak');

  const after = await workOrders();
  expect(after).toHaveLength(before.length + 1);
  const { workOrder, workOrderPDF } = await askServer(`{
    workOrder(acKey: "${acKey}") { workMove { adFieldDA acNote } workServices { acIdent anQty acNote } }
    workOrderPDF(acKey: "${acKey}") { data }
  }`);
  expect(workOrder.workMove).toMatchObject({ adFieldDA: expect.any(String), acNote: 'Kotao ne grije' });
  expect(workOrder.workServices).toEqual([
    { acIdent: 'USL-0001', anQty: 3, acNote: 'Od kolege' },
    { acIdent: 'USL-0002', anQty: 1, acNote: '' },
  ]);
  expect(String.fromCharCode(...workOrderPDF.data.slice(0, 4))).toBe('%PDF');
});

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
  await scanWithTerminal(page, '010385910000001621PB24-7', 'EAN128');
  await fill('Opis kvara', 'Ne grije');
  await tap('gas-report-button');
  await fill('Tlak', '21,5');
  await page.getByLabel('Vuča').click();
  await tap(/^option_picker_dialog_option_dobra/);
  await trouble({ operation: 'setTHeMoveItemFieldValue', kind: 'error' });
  await tap('spremi');
  await tap('confirm_no');
  await page.getByText('Ostaje na ovom uređaju').waitFor();
  await tap('u_redu');
  await tap('gas-report-button');
  expect(await page.getByLabel('Tlak').inputValue()).toBe('21,5');
  await tap('spremi');
  await tap('save-button');

  await tap('images-tab');
  await tap('add-line-button');
  const choosing = page.waitForEvent('filechooser');
  await tap('image-source-camera');
  await (await choosing).setFiles({ name: 'kotao.png', mimeType: 'image/png', buffer: await page.screenshot() });
  await trouble({ operation: 'AddWorkOrderImage', kind: 'error', message: 'Disk je pun' });
  await fill('Opis', 'Zatečeno stanje');
  await tap('save-button');
  await page.getByText('Disk je pun').waitFor();
  await tap('u_redu');
  await tap('save-button');
  await page.getByTestId('line-1').getByRole('img', { includeHidden: true }).waitFor();

  const [{ acKey } = { acKey: '' }] = await workOrders('8000');
  const { workOrder, report } = await askServer(`{
    workOrder(acKey: "${acKey}") { workReceptions { acIdent acSerialNo anQty acNote } workImages { acName } }
    report: tHeMoveItemFieldValue(acKey: "${acKey}", anNo: 1, fieldName: "_workOrderItemGasConsumerReportData")
  }`);
  expect(workOrder).toEqual({
    workReceptions: [{ acIdent: 'UPB-0001', acSerialNo: 'PB24-7', anQty: 1, acNote: 'Ne grije' }],
    workImages: [{ acName: 'Zatečeno stanje' }],
  });
  expect(JSON.parse(report)).toMatchObject({ pressure: '21,5', 'flue.draught': 'dobra' });
});

/** The latest first. */
async function workOrders(type = '8100'): Promise<{ acKey: string }[]> {
  const types = `where: { acDocType: { eq: "${type}" } }, order: { acKey: DESC }, first: 500`;
  return (await askServer(`{ tHeMovePaged(${types}) { nodes { acKey } } }`)).tHeMovePaged.nodes;
}
