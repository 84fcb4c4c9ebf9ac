import { useEffect } from 'react';
import { unregisterDevice } from '../notifications/pushToken.ts';
import { betweenTries } from '../offline/lostAnswers/tries.ts';
import { clearLastPallet } from '../pallets/palletsOnDevice.ts';
import { dprint } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { byItself, handledQuery } from '../server/handled.ts';
import type { BackgroundStep } from '../session/leaving.ts';
import { UserInfoVersionHashQuery } from '../session/session.generated.ts';
import { currentSession, currentUser, refreshToken, refreshTokenIfAging, reloadUser } from '../session/session.ts';
import { documentTypes } from '../session/user.ts';
import { saveSettings, sendSettings } from '../settings/saveSettings.ts';
import { backUpDocuments, countDocumentsInCloudOnly } from '../storage/backups/cloudBackup.ts';
import { localData, useLocalData } from '../storage/localData.ts';
import { preferences } from '../storage/small/preferences.ts';
import { loadAhead } from '../ui/navigation.tsx';

/** The work that the app does by itself for the signed-in user, in this order. A domain with such work adds its steps here. */
export const background = {
  /** The home page has appeared. */
  start: [
    { id: 'unprinted', run: offerUnprinted },
    { id: 'token', run: refreshTokenIfAging },
    { id: 'user', run: reloadChangedUser },
    // After the user, who may have changed others elsewhere: the server takes all of them at once.
    { id: 'settings', run: sendSettings },
    { id: 'tasks', run: startTasks },
    { id: 'documents', run: sendDocuments },
    { id: 'eInvoices', run: finishEInvoices },
    { id: 'numbers', run: rememberNumbers },
    { id: 'port', run: rememberPort },
    { id: 'ahead', run: loadForLater },
  ],
  /** The user has just signed in, perhaps on another device than before. */
  signIn: [{ id: 'cloudBackup', run: async () => dprint('Documents in the cloud only:', await countDocumentsInCloudOnly()) }],
  /** The user comes back to the app. */
  resume: [
    { id: 'unprinted', run: offerUnprinted },
    { id: 'token', run: refreshTokenIfAging },
    { id: 'user', run: () => reloadUser(byItself) },
    { id: 'settings', run: sendSettings },
    { id: 'tasks', run: startTasks },
    { id: 'documents', run: sendDocuments },
    { id: 'eInvoices', run: finishEInvoices },
  ],
  /** The connection is back, or may be. */
  connected: [
    { id: 'documents', run: sendDocuments },
    { id: 'eInvoices', run: finishEInvoices },
    { id: 'ahead', run: loadForLater },
  ],
  /** The user's data on this device are others now, and documents may wait among them. */
  replaced: [
    { id: 'documents', run: sendDocuments },
    { id: 'eInvoices', run: finishEInvoices },
  ],
  /** The user turns to something else, perhaps for good. */
  hide: [
    { id: 'settings', run: sendSettings },
    { id: 'cloudBackup', run: () => backUpDocuments() },
  ],
  /** The user goes on as somebody else, or signs out. They are waiting, so all of it is done at once. */
  leave: [
    { id: 'pallet', run: forgetPallet },
    { id: 'settings', run: saveSettings },
    { id: 'cloudBackup', run: () => backUpDocuments() },
  ],
  /** The user signs out, and gets no more messages here. */
  signOut: [{ id: 'notifications', run: unregisterDevice }],
  /** The user asks for everything new. */
  refresh: [
    { id: 'token', run: refreshToken },
    // In milliseconds. While the server is silent, the user looks at the veil for this long, and for as long as the token takes.
    { id: 'user', run: () => reloadUser({ patience: 30_000 }) },
    // Support may use them to repair the documents that are sent next.
    { id: 'tasks', run: doTasks },
    { id: 'documents', run: sendDocuments },
    { id: 'eInvoices', run: finishEInvoices },
    { id: 'codebooks', run: bringCodebooks },
  ],
} satisfies Record<string, BackgroundStep[]>;

/** Asks about bills that another tab, or the app before it ended, has left unprinted. The other steps don't wait for the answer. */
async function offerUnprinted() {
  const { leftUnprinted } = await import('../offline/unprintedBills.ts');
  const places = await leftUnprinted(localData().db);
  if (!places.length) return;
  const unprinted = await import('../documents/concluding/unprinted.ts');
  void unprinted.offerUnprinted(places).catch(reportError);
}

/** Does the tasks that the company has given this device. */
export async function doTasks() {
  const tasks = await import('../tasks/deviceTasks.tsx');
  await tasks.doTasks();
}

/** A message may lie there unread for hours, so nothing waits for it. */
async function startTasks() {
  void doTasks().catch((error) => dprint('tasks failed in the background', error));
}

/** Sends the documents that were finished without a connection. */
async function sendDocuments() {
  const { sendWaiting } = await import('../offline/queue.ts');
  await sendWaiting();
}

/** Goes on with e-invoices whose issue was interrupted. */
async function finishEInvoices() {
  const { recoverInvoices } = await import('../einvoices/issuing/recover.ts');
  await recoverInvoices();
}

/** Downloads the codebooks for work without a connection. */
async function bringCodebooks() {
  const { refreshCodebooks } = await import('../offline/codebooks/download.ts');
  await refreshCodebooks();
}

/** Remembers the last numbers of documents, so that a bill can be begun without a connection, also by users without codebooks. */
async function rememberNumbers() {
  const { learnNumbers } = await import('../offline/documentNumbers.ts');
  await learnNumbers();
}

/** Remembers what a port's clerk chooses from, so that an invoice can be begun without a connection. */
async function rememberPort() {
  if (!documentTypes(currentUser()).some(({ functionality }) => functionality === 'QOJ_INVOICE')) return;
  const { learnOffers } = await import('../berths/learnOffers.ts');
  await learnOffers();
}

/** What people open next comes at once when it was loaded while nothing else was to be done: a document, and then its papers. */
async function loadForLater() {
  await new Promise<void>((resolve) => requestIdleCallback(() => resolve()));
  if (documentTypes(currentUser()).length) loadAhead('documentEditor');
  const papers = await import('../pdf/preparePapers.ts');
  await papers.preparePapers();
}

/** Loads the user again if something about them has changed. One short text of the server tells it, which is much less to load. */
async function reloadChangedUser() {
  const { userInfoVersionHash } = await handledQuery(UserInfoVersionHashQuery, {}, byItself);
  if (!userInfoVersionHash || userInfoVersionHash === preferences.get('user-info-version-hash')) return;
  if (await reloadUser(byItself)) preferences.set('user-info-version-hash', userInfoVersionHash);
}

/** Forgets the pallet on which the user worked last: next time they begin with another one. */
async function forgetPallet() {
  const { data } = useLocalData.getState();
  if (data) await clearLastPallet(data.db);
}

/** Nobody asked for it, so nobody is told when a step fails: the next time tries again. What was begun for one user isn't done for another. */
async function doQuietly(steps: readonly BackgroundStep[]) {
  const mark = currentSession()?.mark;
  for (const { id, run } of steps) {
    if (currentSession()?.mark !== mark) return;
    await run().catch((error) => dprint(`${id} failed in the background`, error));
  }
}

/** The home page keeps the session fresh for as long as it is there, also below other pages. */
export function useBackgroundWork({ afterSignIn = false }) {
  const data = useLocalData((state) => state.data);
  useEffect(
    () => data?.condition.subscribe((now, before) => void (now.replacements > before.replacements && doQuietly(background.replaced))),
    [data],
  );
  useEffect(() => {
    // The menu comes first, on a cheap terminal all the more.
    const timer = setTimeout(() => void doQuietly([...background.start, ...(afterSignIn ? background.signIn : [])]), 1000);
    const turned = () => void doQuietly(document.hidden ? background.hide : background.resume);
    document.addEventListener('visibilitychange', turned);
    const send = () => void doQuietly(background.connected);
    window.addEventListener('online', send);
    const tries = setInterval(() => document.hidden || send(), betweenTries);
    return () => {
      clearTimeout(timer);
      clearInterval(tries);
      window.removeEventListener('online', send);
      document.removeEventListener('visibilitychange', turned);
    };
  }, [afterSignIn]);
}
