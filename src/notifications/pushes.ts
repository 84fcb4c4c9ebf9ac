import { push } from '../device/push.ts';
import { currentSession, useSession } from '../session/session.ts';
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
  useSession.subscribe(({ session }, { session: before }) => {
    if (session && session.mark !== before?.mark) registerIfWanted();
  });
}

function registerIfWanted() {
  const session = currentSession();
  if (session && getsNotifications(session)) void registerDevice();
}
