import { expect, test } from 'vitest';
import { openApp, signIn } from './app.ts';
import { switchPrinterOn } from './printers.ts';

test('a ticket comes out of a Bluetooth printer whole, also after a lost link and after a restart', async () => {
  const page = await openApp();
  const printer = await switchPrinterOn(page);
  await signIn(page, 'maja');
  await page.getByTestId('settings_button').click();
  await page.getByTestId('settings_selected_printer').click();
  await page.getByText('Bluetooth Low Energy').click();
  await page.getByTestId('settings_selected_printer').getByText('POS-58').waitFor();
  for (let speed = 1; speed < 6; speed++) await page.getByLabel('Brzina ispisa +1').click();

  printer.loseLinkAfter(600);
  await page.getByTestId('settings_test_print').click();
  await page.getByTestId('print_again').waitFor();
  expect(printer.tearOff()).toContain('ĐŠŽĆČ');
  await page.getByTestId('print_again').click();
  await expect.poll(printer.paper).toMatch(/ĐŠŽĆČ.*58mm.*\n\n\n$/s);

  const whole = printer.tearOff();
  await printer.reload();
  await page.getByTestId('settings_button').click();
  await page.getByTestId('settings_test_print').click();
  await page.getByTestId('choose_printer').click();
  await expect.poll(printer.paper).toBe(whole);
});
