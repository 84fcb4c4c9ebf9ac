import { beforeEach, expect, test } from 'vitest';
import { http } from '../server/transport.ts';
import { changeSettings, currentUser, reloadUser, signIn, unsentSettings } from '../session/session.ts';
import { sendSettings } from './saveSettings.ts';

const onServer = { useDarkTheme: false, useListViewOnPickers: true, useOnlyShortcuts: false, language: 'it', mobileMenuV3: true };
const sent: unknown[] = [];
/** What happens between a question and its answer, once. */
let meanwhile: { User?: () => unknown; SaveMobileSettings?: () => unknown } = {};

beforeEach(async () => {
  sent.length = 0;
  http.send = async (_, request) => {
    const { operationName, variables } = JSON.parse(String(request?.body));
    const happens = meanwhile[operationName as keyof typeof meanwhile];
    meanwhile = {};
    if (operationName === 'User') {
      await happens?.();
      return Response.json({ data: { user: { id: 'ana', isDeleted: false, useNewDocumentFlow: false, mobileSettings: onServer } } });
    }
    sent.push(variables.settings);
    await happens?.();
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
  meanwhile.SaveMobileSettings = () => changeSettings({ bluetoothPrinterPrintSpeed: 3 });
  await sendSettings();
  expect(unsentSettings()).toEqual({ bluetoothPrinterPrintSpeed: 3 });
  await sendSettings();
  expect(sent.at(-1)).toMatchObject({ useDarkTheme: true, bluetoothPrinterPrintSpeed: 3 });
});

test('an answer about the user that was on its way takes back nothing that they have changed and saved since', async () => {
  meanwhile.User = () => {
    changeSettings({ useDarkTheme: true });
    return sendSettings();
  };
  await reloadUser();
  expect([unsentSettings(), currentUser()?.mobileSettings]).toEqual([undefined, { ...onServer, useDarkTheme: true }]);
});
