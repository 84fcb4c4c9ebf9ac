import { type Device, device, deviceModelFromAndroidManufacturer } from '../device/device.ts';
import { appLinks } from '../device/installed/appLinks.ts';
import { keepApp } from '../device/installed/keptApp.ts';
import { sharedFiles } from '../device/sharing/sharedFiles.ts';
import { receiveShared } from '../files/shareInbox.ts';
import { catchErrors, reportError, startReports } from '../reports/reports.ts';
import { listenToKeyboardScanner } from '../scanning/keyboardScanner.ts';
import { listenToTerminalScanner, prepareTerminalScanner } from '../scanning/terminalScanner.ts';
import { chosenServer, goToServer } from '../server/environment.ts';
import { showFirstPage } from '../session/firstPage.ts';
import { provideLastSteps } from '../session/leaving.ts';
import { forget } from '../session/remembered.ts';
import { currentUser, followOtherTabs, restoreSession, userQuery } from '../session/session.ts';
import { followSessions } from '../session/unsavedWork.ts';
import { memory } from '../storage/small/memory.ts';
import { preferences } from '../storage/small/preferences.ts';
import { byKey, languageFor, preloadTexts, setFirstLanguage, setLanguage } from '../text/texts.ts';
import { listenToTyping } from '../ui/dialogs/keyAnswers.ts';
import { startLayers } from '../ui/layers.ts';
import { providePages } from '../ui/navigation.tsx';
import { followUser } from './appearance.ts';
import { firstPages, loadPage } from './firstPages.ts';

/** Prepares what the first page needs and shows it; everything else is loaded when it is first needed. */
export async function start(render: () => void) {
  catchErrors();
  providePages(loadPage);
  provideLastSteps(async () => (await import('./background.ts')).background);
  startLayers();
  listenToTyping();
  appLinks.start();
  listenToTerminalScanner();
  sharedFiles.listen(receiveShared);
  // Nearly everybody who is signed in sees this one first. Should it fail, asking for it again tells why.
  if (preferences.get('signIn')) void firstPages.home().catch(() => undefined);
  try {
    const { identifier = 'unknown', manufacturer } = await device.about().catch((): Device => ({}));
    const model = deviceModelFromAndroidManufacturer(manufacturer);
    prepareTerminalScanner(model);
    // On terminals of this maker the scanner would type what its service hands over.
    if (model !== 'Sunmi') listenToKeyboardScanner(isScanExpected);
    memory.set('AppDetails', { mobileOsType: 'android', mobileAppVersion: __APP_VERSION__, deviceIdentifier: identifier });
    goToServer(chosenServer());
    followUser();
    const language = languageFor(document.documentElement.lang);
    await (preferences.get('signIn') ? setLanguage(language) : setFirstLanguage(language));
    showOnSplash(byKey('checking_data'));
    render();
    if (import.meta.env.DEV) await clearLoginIfAsked();
    followSessions();
    followOtherTabs(showFirstPage);
    await restoreSession();
    if (await showFirstPage()) document.getElementById('splash')?.remove();
    else showStartFailure();
  } catch (error) {
    reportError(error);
    showStartFailure();
  }
  void startReports();
  keepApp(loadHomePage());
  if (import.meta.env.DEV) void import('../device/scanners/trialScanner.ts').then(({ showTrialScanner }) => showTrialScanner());
}

/** Loads what follows signing in while the user types. First the sign-in page gets its letters. Should it fail, asking for it again tells why. */
async function loadHomePage() {
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await Promise.allSettled([firstPages.home(), userQuery(), preloadTexts()]);
}

/** Developers begin signed out with "?clearLogin" in the address, once. */
async function clearLoginIfAsked() {
  if (!new URLSearchParams(location.search).has('clearLogin')) return;
  history.replaceState(history.state, '', location.pathname);
  await forget();
}

/** Users say whether they have a scanner that types. Codes to sign in with have a colon, unlike a password that some device types. */
function isScanExpected(code: string) {
  const user = currentUser();
  return user ? user.mobileSettings?.useKeyboardBarcodeScanner === true : code.includes(':');
}

const showOnSplash = (text: string) => document.querySelector('#splash p')?.replaceChildren(text);
