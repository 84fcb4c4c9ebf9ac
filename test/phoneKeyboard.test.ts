import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { appears, openApp, reads, signIn } from './app.ts';
import { scanWithTerminal } from './scanners.ts';

/** Begins a bill. A phone's keyboard sends text, and a key only for its own button. */
async function openBill(viewport: { width: number; height: number }) {
  const page = await openApp({ viewport, hasTouch: true, isMobile: true });
  await signIn(page, 'maja');
  await page.getByText('Novi dokument').tap();
  await page.getByText('3100', { exact: true }).last().tap();
  await appears(page, 'customer-button');
  return page;
}

/** As a finger does it: not quite at the same place. */
async function tapTwice(page: Page, field: Locator) {
  const finger = await page.context().newCDPSession(page);
  const { x, y } = (await field.boundingBox()) ?? expect.fail();
  const start = Date.now() / 1000;
  const touch = (type: 'touchStart' | 'touchEnd', tap: number) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchStart' ? [{ x: x + 20 + tap * 15, y: y + 20 }] : [],
      timestamp: start + tap * 0.3,
    });
  await Promise.all([0, 1].flatMap((tap) => [touch('touchStart', tap), touch('touchEnd', tap)]));
}

test('a new number replaces the old one, a second touch corrects it, and the keyboard saves the line', async () => {
  const page = await openBill({ width: 360, height: 740 });
  await scanWithTerminal(page, '3859100004008');
  await page.getByTestId('new-item-card-1').tap();
  const quantity = page.getByTestId('quantity-text-field');
  const price = page.getByTestId('price-text-field');
  const selected = () => page.evaluate(() => getSelection()?.toString());
  await price.tap();
  await expect.poll(selected).toBe('12,51');
  await page.keyboard.insertText('15');

  await quantity.tap();
  await expect.poll(selected).toBe('1,00');
  await page.keyboard.insertText('2');
  await scanWithTerminal(page, '3859100004008');
  await expect.poll(selected).toBe('3,00');
  await page.keyboard.insertText('5');

  await price.tap();
  await expect.poll(selected).toBe('15');
  await price.tap({ position: { x: 2, y: 20 } });
  await expect.poll(selected).toBe('');
  await page.keyboard.insertText('1');
  await tapTwice(page, quantity);
  await page.keyboard.insertText('6');
  await page.keyboard.press('Enter');
  await reads(page, 'new-item-card-1', /6,00.*115,00/s);
});

test('beside the keyboard of a phone that is held sideways people see what they type', async () => {
  const page = await openBill({ width: 740, height: 360 });
  const note = page.getByTestId('note-field');
  await note.tap();
  await page.setViewportSize({ width: 740, height: 130 });
  for (const word of ['Ostaviti', ' kod', ' portira']) await page.keyboard.insertText(word);
  expect(await note.inputValue()).toBe('Ostaviti kod portira');
  await page.getByTestId('items-icon-button').tap();
  await note.waitFor({ state: 'hidden' });
});
