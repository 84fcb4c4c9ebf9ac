import { expect, test } from 'vitest';
import { askServer, openApp, signIn, trouble } from './app.ts';

const upload = 'POST /api/TMnFiles/Upload';

test('whatever gets lost on the way, a document is created, has each of its files and is confirmed once', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  await page.evaluate(() => {
    const dataTransfer = new DataTransfer();
    for (const name of ['račun.pdf', 'otpremnica.pdf', 'primka.pdf']) dataTransfer.items.add(new File([`%PDF ${name}`], name));
    document.body.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
  });
  await page.getByText('Ulazni računi').last().click();
  await page.getByTestId('one_document').click();
  await page.getByTestId('document-tab').click();
  await page.getByLabel('Napomena', { exact: true }).fill('Tri papira');
  await page.getByLabel('Broj računa').fill('125/1/1');

  await trouble({ operation: 'addTMnDocument', kind: 'lost' });
  await page.getByTestId('save_changes').click();
  await page.getByText('Poslužitelj trenutno nije dostupan').waitFor();
  await page.keyboard.press('Escape');

  await trouble({ operation: upload, kind: 'lost' });
  await trouble({ operation: upload, kind: 'error', status: 413 });
  await page.getByTestId('save_changes').click();
  await page.getByText('Neke datoteke nisu spremljene').waitFor();
  const files = page.getByTestId('archive-file');
  await files.filter({ hasText: 'Datoteka je prevelika' }).filter({ hasText: 'otpremnica.pdf' }).waitFor();
  expect(await files.filter({ hasText: 'Spremljena' }).count()).toBe(1);

  await page.getByTestId('document-tab').click();
  await page.getByTestId('save_changes').click();
  await expect.poll(() => files.filter({ hasText: 'Spremljena' }).count()).toBe(3);
  // The message comes up just where the next tap goes.
  await page.getByText('Dokument je spremljen').waitFor();
  await page.getByTestId('confirm_document').click();
  await page.getByRole('dialog').getByRole('textbox').fill('U redu je');
  await trouble({ operation: 'confirmTMnDocuments', kind: 'lost' });
  await page.getByTestId('potvrdi').click();
  await page.getByText('Poslužitelj trenutno nije dostupan').waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('potvrdi').click();
  await page.getByTestId('archive-document').waitFor({ state: 'detached' });

  const { tMnDocumentsWithStatus: found } = await askServer(
    `{ tMnDocumentsWithStatus(documentTypeId: ${await typeId('9000')}, search: "Tri papira") { nodes { document { anQid tMnDocumentChatLogs { acMessage } } } } }`,
  );
  expect(found.nodes).toHaveLength(1);
  const said = found.nodes[0].document.tMnDocumentChatLogs.map(({ acMessage }: { acMessage: string }) => acMessage);
  expect(said).toEqual(['Potvrđeno: U redu je']);
  const { allTMnDocumentFiles: saved } = await askServer(
    `{ allTMnDocumentFiles(documentTypeId: ${await typeId('9000')}, anQId: ${found.nodes[0].document.anQid}) { acFileName } }`,
  );
  expect(saved.map(({ acFileName }: { acFileName: string }) => acFileName).sort()).toEqual(['otpremnica.pdf', 'primka.pdf', 'račun.pdf']);
});

async function typeId(type: string): Promise<number> {
  const { user } = await askServer(`{ user { documentTypes(where: { type: { eq: "${type}" } }) { id } } }`);
  return user.documentTypes[0].id;
}
