import { expect, test } from 'vitest';
import { appears, askServer, openApp, signIn, trouble } from './app.ts';

test('a shipyard’s technician records two works in a row: each is there once, with its own picture', async () => {
  const page = await openApp();
  await signIn(page, 'servis');
  const tap = (testId: string | RegExp) => page.getByTestId(testId).last().click();
  const fill = (testId: string, text: string) => page.getByTestId(testId).last().fill(text);
  await page.getByText('Radni nalozi').click();
  await page.getByTestId('document-type-button-8300').getByTestId('main-menu-card-right-side-icon').click();
  await tap(/^job-\d/);
  await tap('add-work');

  const record = async (note: string) => {
    await fill('hours-field', '26');
    await fill('note-field', note);
    await tap('work-images');
    const choosing = page.waitForEvent('filechooser');
    await tap('add-photo');
    await (await choosing).setFiles({ name: `${note}.png`, mimeType: 'image/png', buffer: await page.screenshot() });
    await page.getByText(`${note}.jpg`).waitFor();
    await page.goBack();
  };
  await record('Trup opran');
  await trouble({ operation: 'SelvardAddWork', kind: 'lost' });
  await tap('spremi-i-dodaj');
  await appears(page, 'hours-field');
  await expect.poll(() => page.getByTestId('hours-field').last().inputValue()).toBe('');
  await record('Motor podmazan');
  await tap('save-button');
  // The form closes when the server has the work.
  await page.getByTestId('hours-field').waitFor({ state: 'detached' });
  await page.getByText('Motor podmazan').waitFor();

  const { works, files } = await askServer(`{
    works: selvardWorkOrderItemWorks(where: { note: { in: ["Trup opran", "Motor podmazan"] } }) { id note }
    files: savedFiles(where: { name: { in: ["Trup opran.jpg", "Motor podmazan.jpg"] } }) { name workOrderItemWorkId }
  }`);
  expect(works.map(({ note }: { note: string }) => note).sort()).toEqual(['Motor podmazan', 'Trup opran']);
  for (const { id, note } of works) expect(files).toContainEqual({ name: `${note}.jpg`, workOrderItemWorkId: id });
  expect(files).toHaveLength(2);
});
