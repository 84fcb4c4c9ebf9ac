import { useEffect } from 'react';
import { useAppLinks } from '../device/installed/appLinks.ts';
import { createFrom } from '../documents/editor/opening/createFrom.ts';
import { documentFromScan } from '../documents/scannedDocument.ts';
import { useSharedFiles } from '../files/sharedFiles.ts';
import { provideTasks } from '../notifications/messages.ts';
import { listenToPushes } from '../notifications/pushes.ts';
import { refuseScan, useScans } from '../scanning/scans.ts';
import { takeAuthLink } from '../session/account/connectedAccounts.tsx';
import { currentUser } from '../session/session.ts';
import { byKey } from '../text/texts.ts';
import { doTasks } from './background.ts';

provideTasks(doTasks);

/** Takes printed codes, files, links and notifications that come from outside, for as long as the home page is there. */
export function useIncoming() {
  useDocumentScans();
  useSharedFiles();
  useAppLinks((link) => isShareInboxLink(link) || takeAuthLink(link));
  useEffect(listenToPushes, []);
}

/** Wherever the menu is, a printed code makes a new document from the one that it names. */
export const useDocumentScans = () => useScans(createFromCode);

function createFromCode(code: string) {
  const asked = documentFromScan(code, currentUser(), new Date());
  if ('refusal' in asked) refuseScan(byKey(asked.refusal));
  else void createFrom(asked);
}

/** The system opens the app with it after something was shared; the files come on their own. */
const isShareInboxLink = (link: string) => /^vamophone:\/\/share-inbox([/?#]|$)/i.test(link);
