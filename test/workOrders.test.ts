/*
 * Follows a technician's work orders through lost answers, a killed browser, a colleague's change
 * and a cellar without a connection. The tests share one till and run in their order: each goes on
 * with the device as the one before has left it, and the later ones begin with a reload. What the
 * technician does goes through the screen, while the outcome is mostly read from the server
 * directly, so that a line saved twice or an order started twice would show up there.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { askServer, trouble } from './app.ts';
import { openTill } from './till.ts';

let till: Awaited<ReturnType<typeof openTill>>;

beforeAll(async () => {
  till = await openTill('servis');
});

afterAll(() => till?.close());

const menu = 'document-type-button-8100';

test('a technician’s work order is started once and ended once, though the server’s answers get lost and the device gives up', async () => {
  // Compared with the list at the end: exactly one order more may be there, although the answer to
  // the start gets lost and the order is then opened again from the draft.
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
  // The draft on the disk is what leads back to the order after the restart.
  await till.tap(/^draft-/);

  await till.tap('service-tab');
  await till.tap('add-line-button');
  await till.tap('USL-0001');
  await till.fill('quantity-field', '1,125');
  // While the server takes its time, the back key doesn't ask whether to leave the line unsaved.
  await trouble({ operation: 'AddWorkOrderService', kind: 'slow', milliseconds: 1500 });
  await till.tap('save-and-new-button');
  await till.goBack();
  await till.tap('USL-0002');
  // Counted after the next article could be tapped, when the back key has had its effect.
  expect(await till.count('confirm_yes')).toBe(0);
  await trouble({ operation: 'AddWorkOrderService', kind: 'lost' });
  await till.tap('save-button');
  // The form stays open; behind it, the line is there already, and isn't added a second time.
  await till.read('Promjena je možda već spremljena');
  await till.tapText('U redu');
  await till.fill('quantity-field', '2');
  await till.tap('save-button');
  await till.read('2. Radni sat servisera izvan radnog vremena');

  // The technician has the form open while a colleague writes a note.
  const [{ acKey } = { acKey: '' }] = await workOrders();
  // The form is opened before the colleague writes, so it still holds the line without the note.
  await till.tap('line-1');
  // With number 1 this changes the line that is there. The technician then changes only the
  // quantity, so both have to survive: 3 from the form and the note from the colleague.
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
    { acIdent: 'USL-0002', anQty: 2, acNote: '' },
  ]);
  // The file comes as a list of bytes, and a PDF begins with these four.
  expect(String.fromCharCode(...workOrderPDF.data.slice(0, 4))).toBe('%PDF');
});

/**
 * The reload leads away from whatever the test before has left open. Afterwards the new order is
 * open, and it is the first that workOrders returns.
 */
async function startWorkOrder() {
  await till.reload();
  await till.tapText('Radni nalozi');
  await till.tapIn(menu, 'main-menu-card-right-side-icon');
  await till.tap('recipient-button');
  await till.tap(/^customer-K/);
  await till.tap('start-button');
}

test('a technician enters a journey, the same for a helper, and by a scan the very piece that was built in', async () => {
  await startWorkOrder();
  await till.tap('specification-tab');
  await till.tap('add-line-button');
  await till.fill('picker-search-field', 'put');
  await till.tap('PUT-0001');
  await till.chooseDay('2026-03-05');
  // An end before the start is taken as the next day, and empty minutes as zero: 7:30 to 6 becomes
  // 6:00 on 6 March, which the question shows.
  const times = { 'start-hours': '7', 'start-minutes': '30', 'end-hours': '6', 'end-minutes': '' };
  for (const [field, text] of Object.entries(times)) await till.fill(field, text);
  // Nobody has worked until the next morning.
  await till.tap('save-button');
  await till.read('5. 3. 7:30 – 6. 3. 6:00');
  await till.tap('confirm_no');
  // Who has said yes isn't asked the same again after a failure.
  await trouble({ operation: 'AddWorkOrderSpec', kind: 'error', message: 'Baza je zauzeta' });
  await till.tap('save-button');
  await till.tap('confirm_yes');
  await till.read('Baza je zauzeta');
  await till.tapText('U redu');
  await trouble({ operation: 'AddWorkOrderSpec', kind: 'error', message: 'Još je zauzeta' });
  await till.tap('save-button');
  await till.read('Još je zauzeta');
  await till.tapText('U redu');
  // From 7:30 to 9:00 is an hour and a half on the same day, so this save raises no question.
  await till.fill('end-hours', '9');
  await till.fill('kilometres-field', '34,5');
  await till.tap('save-and-new-button');
  // The new form has kept article, day and times, and only the helper is chosen. The kilometres
  // aren't kept: the server's second line has 1.5 hours but a mileage of 0.
  await till.tap('worker-Šime Lovrić');
  await till.tap('save-button');
  await till.read('2. Šime Lovrić');

  await till.tap('material-tab');
  await till.scan('3859100001359');
  // The scan names only the article; which piece it was is chosen from its serial numbers. The
  // quantity of 1 is there without being entered.
  await till.tap(/^option_picker_dialog_option_SN000135002S/);
  await till.tap('save-button');
  // The form shows the number too.
  await till.read(/^1\. /);
  await till.read('SN000135002S');

  const [{ acKey } = { acKey: '' }] = await workOrders();
  const { workOrder } = await askServer(`{
    workOrder(acKey: "${acKey}") { workSpec { acIdent acWorker anWork anMileage } workMaterial { acIdent acSerialNo anQty } }
  }`);
  expect(workOrder).toEqual({
    workSpec: [
      { acIdent: 'PUT-0001', acWorker: 'Luka Jurić', anWork: 1.5, anMileage: 34.5 },
      { acIdent: 'PUT-0001', acWorker: 'Šime Lovrić', anWork: 1.5, anMileage: 0 },
    ],
    workMaterial: [{ acIdent: 'ALE-0002', acSerialNo: 'SN000135002S', anQty: 1 }],
  });
});

test('what a technician couldn’t save in a cellar is named on the first page, also there, and can be gone on with', async () => {
  // The test before has just saved a line.
  await till.hasWritten();
  await startWorkOrder();
  await till.tap('service-tab');
  await till.tap('add-line-button');
  await till.tap('USL-0001');
  await till.fill('quantity-field', '3,5');
  await till.connect(false);
  await till.tap('save-button');
  await till.read('Provjerite internetsku vezu');
  // What isn't on the disk yet would be lost with the browser.
  await till.hasWritten();
  await till.killAndRestart();
  await till.read('Dokumenti koje još treba zaključiti: 1');
  // The restart has opened a new browser context, which is connected again, so the connection has
  // to be taken away once more.
  await till.connect(false);
  await till.read('Dokumenti koje još treba zaključiti: 1');
  await till.connect(true);
  const openAgain = async () => {
    await till.tap('documents-to-conclude');
    await till.tap(/^option_picker_dialog_option_/);
    await till.read('Želite li nastaviti s tim?');
  };
  await openAgain();
  // Who closes the question leaves the work order with it.
  await till.goBack();
  await openAgain();
  // The line that failed in the cellar is back in its form: it can be saved without entering 3,5
  // again.
  await till.tap('confirm_yes');
  await till.tap('save-button');
  await till.tap('service-tab');
  await till.read('3,50 SAT');
});

/** The latest first. */
async function workOrders(): Promise<{ acKey: string }[]> {
  // At most 500 come back. The first test compares two lengths, so it needs fewer orders than that
  // on the server, or the new one wouldn't make the list longer.
  const types = 'where: { acDocType: { eq: "8100" } }, order: { acKey: DESC }, first: 500';
  return (await askServer(`{ tHeMovePaged(${types}) { nodes { acKey } } }`)).tHeMovePaged.nodes;
}
