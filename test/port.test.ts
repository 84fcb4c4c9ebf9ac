import { expect, test } from 'vitest';
import { appears, openApp, signIn } from './app.ts';

test('a boat’s length that was just typed is there after the phone’s back key', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  await page.getByText('Računi', { exact: true }).click();
  const card = page.getByTestId('document-type-button-3500');
  await card.getByText('Račun za vez').click();
  await page.getByTestId('boat-length-field').fill('12,5');
  await page.goBack();
  await card.getByLabel('Nedovršeno').click();
  await appears(page, 'drafts-page');
  await page.getByTestId(/^draft-/).click();
  await expect.poll(() => page.getByTestId('boat-length-field').inputValue()).toBe('12,50');
});
