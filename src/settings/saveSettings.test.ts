import { beforeEach, expect, test } from 'vitest';
import { http } from '../server/transport.ts';
import { changeSettings, currentUser, reloadUser, signIn, unsentSettings } from '../session/session.ts';
import { sendSettings } from './saveSettings.ts';

const onServer = { useDarkTheme: false, useListViewOnPickers: true, useOnlyShortcuts: false, language: 'it', mobileMenuV3: true };
const sent: unknown[] = [];
/** Runs while the server takes the settings. */
let meanwhile = () => {};

beforeEach(async () => {
  sent.length = 0;
  http.send = async (_, request) => {
    const { operationName, variables } = JSON.parse(String(request?.body));
    if (operationName === 'User') {
      return Response.json({ data: { user: { id: 'ana', isDeleted: false, useNewDocumentFlow: false, mobileSettings: onServer } } });
    }
    sent.push(variables.settings);
    meanwhile();
    return Response.json({ data: { updateMobileSettings: null } });
  };
  await signIn('token');
});

test('a changed setting holds at once, and over what the server says, until the server has it', async () => {
  changeSettings({ useDarkTheme: true, language: null });
  expect(currentUser()?.mobileSettings).toMatchObject({ useDarkTheme: true, language: null });
  await reloadUser();
  expect(currentUser()?.mobileSettings).toMatchObject({ useDarkTheme: true, language: null });

  await sendSettings();
  expect(sent).toEqual([{ useDarkTheme: true, useListViewOnPickers: true, useOnlyShortcuts: false }]);
  await sendSettings();
  expect(sent).toHaveLength(1);
  await reloadUser();
  expect(currentUser()?.mobileSettings?.language).toBe('it');
});

test('what the user changes while others are being saved is saved next', async () => {
  changeSettings({ useDarkTheme: true, bluetoothPrinterPrintSpeed: 2 });
  meanwhile = () => changeSettings({ bluetoothPrinterPrintSpeed: 3 });
  await sendSettings();
  meanwhile = () => {};
  expect(unsentSettings()).toEqual({ bluetoothPrinterPrintSpeed: 3 });
  await sendSettings();
  expect(sent.at(-1)).toMatchObject({ useDarkTheme: true, bluetoothPrinterPrintSpeed: 3 });
});
