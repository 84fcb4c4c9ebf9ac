import { dprint } from '../reports/log.ts';
import { shortPatience } from '../server/silence.ts';
import { send } from '../server/transport.ts';
import { turns } from '../server/turns.ts';
import type { MobileSettingsUpdateDtoInput } from '../server/types.generated.ts';
import { currentSession, noteSavedSettings, unsentSettings } from '../session/session.ts';
import type { OwnSettings } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { SaveMobileSettingsMutation } from './settings.generated.ts';

/** Sends the settings that the user changed to the server, and tells the user when that failed. */
export async function saveSettings() {
  try {
    await sendSettings();
  } catch (error) {
    dprint('Saving the settings failed', error);
    showToast(byKey('settings_save_error'));
  }
}

const inTurn = turns();

/**
 * Brings the settings that the user changed on this device to the server, if there are any. What can't be sent waits for the next time. One
 * request follows the other, so that an older one never wins.
 */
export const sendSettings = (): Promise<void> => inTurn(sendChanged);

async function sendChanged() {
  const changes = unsentSettings();
  const { user, mark } = currentSession() ?? {};
  if (!changes || !mark || !user?.mobileSettings) return;
  const settings = settingsToSend(user.mobileSettings);
  await send(SaveMobileSettingsMutation, { settings }, { keepAlive: true, patience: shortPatience });
  await noteSavedSettings(changes, mark);
}

/** All settings that the server takes from the user: this doesn't compile while one is missing. The others are the server's own to set. */
const ownSettings: Record<keyof OwnSettings, true> = {
  bluetoothPrinterAddress: true,
  bluetoothPrinterName: true,
  bluetoothPrinterType: true,
  bluetoothPrinterPaperWidth: true,
  useDarkTheme: true,
  useListViewOnPickers: true,
  useTabletMode: true,
  useOnlyShortcuts: true,
  useDocumentTypeCodesInTitles: true,
  bluetoothPrinterBoldMode: true,
  bluetoothPrinterPrintSpeed: true,
  useWiderColumns: true,
  a4PrinterURL: true,
  language: true,
  thermalPrinterPrintVerticalPDF417: true,
};

/** The server takes all of them at once: one that is left out has no value from then on. */
function settingsToSend(settings: OwnSettings): MobileSettingsUpdateDtoInput {
  const names = Object.keys(ownSettings) as (keyof OwnSettings)[];
  const given = names.map((name) => [name, settings[name]]).filter(([, value]) => value != null);
  return Object.fromEntries(given);
}
