import { expect, test } from 'vitest';
import { askServer, openApp, signIn, trouble } from './app.ts';
import { scan, scanWithTerminal, typeFast } from './scanners.ts';

interface Line {
  anNo: number;
  anQty: number;
  anQtyDispDoc: number;
  acIdentNavigation: { tHeSetItemExtItemSubj: { acCode: string }[]; tHeStock: { anStock: number; anReserved: number }[] };
}

const linesOf = async (acKey: string): Promise<Line[]> =>
  (
    await askServer(
      `{ tHeOrderItem(where: { acKey: { eq: "${acKey}" } }, order: { acIdent: ASC }) { anNo anQty anQtyDispDoc acIdentNavigation {
        tHeSetItemExtItemSubj { acCode } tHeStock(where: { acWarehouse: { eq: "SKL-ZG" } }) { anStock anReserved } } } }`,
    )
  ).tHeOrderItem;

/** A customer's order of a few articles, all of which are there: of the first one, three or more. */
async function smallOrder(): Promise<{ acKey: string; codes: string[] }> {
  const { tHeOrder } = await askServer('{ tHeOrder(where: { acDocType: { eq: "0100" } }) { acKey } }');
  for (const { acKey } of tHeOrder.reverse()) {
    const lines = await linesOf(acKey);
    const isThere = ({ anQty, anQtyDispDoc, acIdentNavigation: { tHeStock, tHeSetItemExtItemSubj: codes } }: Line) =>
      anQtyDispDoc === 0 && codes.length > 0 && tHeStock.some(({ anStock, anReserved }) => anStock - anReserved >= anQty);
    if (lines.length > 1 && lines.length < 4 && (lines[0]?.anQty ?? 0) > 3 && lines.every(isThere))
      return { acKey, codes: lines.map((line) => line.acIdentNavigation.tHeSetItemExtItemSubj[0]?.acCode ?? '') };
  }
  throw new Error('The sample company has no such order');
}

test('what is picked after an answer was lost goes into the next document, and what is scanned while that is sent is refused', async () => {
  const { acKey, codes } = await smallOrder();
  const [code = '', otherCode = ''] = codes;
  const page = await openApp();
  const tapText = (text: string) => page.getByText(text, { exact: true }).last().click();
  /** The short message about a scan may still have a button of that name. */
  const agree = () => page.getByRole('dialog').getByText('U redu', { exact: true }).click();
  const isPicked = (quantity: number) => page.getByTestId('picked_quantity').getByText(`${quantity},00`, { exact: true }).waitFor();
  const tapConclude = () => page.getByLabel('Zaključi', { exact: true }).click();
  const conclude = async () => {
    await tapConclude();
    await page.getByTestId('confirm_yes').click();
  };
  const leavePapers = async () => {
    await page.getByTestId('continue_without_signing').click();
    await page.getByTestId('back_button').filter({ visible: true }).click();
  };
  await signIn(page, 'skladiste');
  await page.getByTestId('document-group-button-picking').click();
  await tapText('Narudžba kupca');
  await page.getByTestId('picker-search-field').fill(acKey);
  await page.getByTestId(new RegExp(`^document-.*${acKey.slice(-7)}`)).click();
  await trouble({ operation: 'CheckIfDocumentIsReserved', kind: 'slow', milliseconds: 2000 });
  await page.getByText(/^Komisioniraj: .*3300/).click();
  await scanWithTerminal(page, code);
  await page.getByText(`Kod ${code} ide u novi dokument`).waitFor();
  await isPicked(1);
  await page.getByTestId('picked_quantity').click();
  await page.getByRole('dialog').waitFor();
  await scan(page, code);
  await page.getByText('Prvo odgovorite na pitanje, pa skenirajte ponovno').waitFor();
  await tapText('Spremi');
  await isPicked(1);
  await page.getByLabel('Potvrdi', { exact: true }).first().click();
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'lost' });
  await conclude();
  await page.getByText(/Poslužitelj nije potvrdio spremanje/).waitFor();
  await agree();

  await page.getByLabel('Natrag').last().click();
  await page.getByText('Potvrđeno').click();
  await scanWithTerminal(page, code);
  await isPicked(2);
  await typeFast(page, '2');
  await isPicked(3);
  await tapConclude();
  await page.getByText(/Ono što ste uzeli nakon toga ostaje/).waitFor();
  await agree();
  await leavePapers();

  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'slow' });
  await conclude();
  await scanWithTerminal(page, otherCode);
  await page.getByText(`Kod ${otherCode} nije preuzet`).waitFor();
  await page.goBack();
  await leavePapers();
  await page.getByText(/^Komisioniraj: .*3300/).waitFor();
  const dispatched = (await linesOf(acKey)).map(({ anQtyDispDoc }) => anQtyDispDoc);
  expect(dispatched).toEqual([3, ...codes.slice(1).map(() => 0)]);
});

test('of an article that is taken in place of another each scanned piece counts, also where the order has packages first', async () => {
  const { tHeOrder } = await askServer('{ tHeOrder(where: { acDocType: { eq: "0110" }, acStatus: { eq: "1" } }) { acKey acDelivery } }');
  const { acKey } = tHeOrder.find(({ acDelivery }: { acDelivery: string | null }) => acDelivery?.trim());
  const page = await openApp();
  await signIn(page, 'demo');
  await page.getByTestId('document-group-button-picking').click();
  await page.getByText('Terenska narudžba', { exact: true }).last().click();
  await page.getByTestId('picker-search-field').fill(acKey);
  await page.getByTestId(new RegExp(`^document-.*${acKey.slice(-7)}`)).click();
  await page.getByText(/^Komisioniraj: .*3300/).click();
  await page
    .getByTestId(/^[A-Z]{3}-\d{4}-\d+$/)
    .first()
    .click();
  await page.getByLabel('Preskoči').click();
  await page.getByText('Odaberi zamjenski artikl').click();
  await page.getByText('Skenirajte zamjenski artikl ili odaberite').waitFor();
  await trouble({ operation: 'THeSetItemExtItemSubjByBarcodeParametrized', kind: 'slow', milliseconds: 500 });
  // A carton of 100, and a piece of the same screws.
  for (const code of ['3859200000245', '3859100000246']) await scanWithTerminal(page, code);
  await expect.poll(() => page.getByTestId('quantity-text-field').inputValue()).toBe('101,00');
});
