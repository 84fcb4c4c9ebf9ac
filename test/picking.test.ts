import { expect, test } from 'vitest';
import { askServer, openApp, signIn, trouble } from './app.ts';
import { scanWithTerminal, typeFast } from './scanners.ts';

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

/** A customer's order of a few articles, all of which are there. */
async function smallOrder(): Promise<{ acKey: string; lines: Line[] }> {
  const { tHeOrder } = await askServer('{ tHeOrder(where: { acDocType: { eq: "0100" } }) { acKey } }');
  for (const { acKey } of tHeOrder.reverse()) {
    const lines = await linesOf(acKey);
    const isThere = ({ anQty, anQtyDispDoc, acIdentNavigation: { tHeStock, tHeSetItemExtItemSubj: codes } }: Line) =>
      anQtyDispDoc === 0 && codes.length > 0 && tHeStock.some(({ anStock, anReserved }) => anStock - anReserved >= anQty);
    if (lines.length > 1 && lines.length < 4 && lines.every(isThere)) return { acKey, lines };
  }
  throw new Error('The sample company has no such order');
}

test('an order is picked by scanning; when the answer gets lost, the order tells that the goods have gone out', async () => {
  const { acKey, lines } = await smallOrder();
  const page = await openApp();
  const tapText = (text: string) => page.getByText(text, { exact: true }).last().click();
  await signIn(page, 'demo');
  await page.getByTestId('document-group-button-picking').click();
  await tapText('Narudžba kupca');
  await page.getByTestId('picker-search-field').fill(acKey);
  await page.getByTestId(new RegExp(`^document-.*${acKey.slice(-7)}`)).click();
  await page.getByText(/^Komisioniraj .*3300/).click();

  await page.locator('nav').getByText('Komisioniranje').click();
  for (const { anQty, acIdentNavigation } of lines) {
    const isPicked = (quantity: number) => page.getByTestId('picked_quantity').getByText(`${quantity},00`, { exact: true }).waitFor();
    await isPicked(0);
    await scanWithTerminal(page, acIdentNavigation.tHeSetItemExtItemSubj[0]?.acCode ?? '');
    if (anQty > 1) {
      await isPicked(1);
      await typeFast(page, String(anQty));
      await isPicked(anQty);
      await page.getByTestId('multiply').click();
    }
    await page.getByTestId('confirm_yes').click();
  }

  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'lost' });
  await tapText('Zaključi');
  await page.getByText(/Poslužitelj nije odgovorio/).waitFor();
  await tapText('U redu');
  await tapText('Zaključi');
  await page.getByText(/Dokument je ipak spremljen/).waitFor();
  const left = await linesOf(acKey);
  expect(left.map(({ anQty, anQtyDispDoc }) => anQty - anQtyDispDoc)).toEqual(lines.map(() => 0));
});
