import { push } from '../device/messages/push.ts';
import { setSignedInUsers } from '../device/messages/signedInUsers.ts';
import { dprint } from '../reports/log.ts';
import { alternativeAccount } from '../session/acting/acting.ts';
import { currentSession, useSession } from '../session/session.ts';
import { jwtUserId } from '../session/token.ts';
import { openMessage, showMessage } from './messages.ts';
import { getsNotifications, registerDevice } from './pushToken.ts';

let isListening = false;

/** From now on messages of the server reach the signed-in user. A message that opened the app waits for this. */
export function listenToPushes() {
  if (isListening) return;
  isListening = true;
  push.listen({
    renewed: (token) => currentSession() && registerDevice(token),
    arrived: showMessage,
    tapped: openMessage,
  });
  registerIfWanted();
  tellWho();
  useSession.subscribe(({ session }, { session: before }) => {
    if (session?.mark === before?.mark) return;
    tellWho();
    if (session) registerIfWanted();
  });
}

/** Messages that come while the app is closed show only to whom they are for. */
function tellWho() {
  const token = currentSession()?.token;
  const ids = token ? [jwtUserId(token), alternativeAccount()] : [];
  setSignedInUsers(ids.filter((id) => id !== undefined)).catch((error) => dprint('Push messages may show to the wrong user', error));
}

function registerIfWanted() {
  const session = currentSession();
  if (session && getsNotifications(session)) void registerDevice();
}
