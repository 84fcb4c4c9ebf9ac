import { push } from '../device/messages/push.ts';
import { dprint } from '../reports/log.ts';
import { byItself, handledMutation } from '../server/handled.ts';
import { send } from '../server/transport.ts';
import { currentSession, type Session } from '../session/session.ts';
import { jwtUserId } from '../session/token.ts';
import { documentTypes, hasPacket } from '../session/user.ts';
import { preferences } from '../storage/small/preferences.ts';
import { DeleteTokenMutation, RegisterTokenMutation } from './push.generated.ts';

/** Notifications are for those who work with incoming documents, and for customers who wait for answers of the support. */
export const getsNotifications = ({ isTicketOnly, user }: Pick<Session, 'isTicketOnly' | 'user'>) =>
  isTicketOnly ||
  (hasPacket(user, 'DMS_NOTIFICATIONS') &&
    documentTypes(user).some(({ functionality }) =>
      ['TMN_DOCUMENTS_DIRECT', 'TMN_DOCUMENTS_CLASSIFICATION_QUEUE'].includes(functionality),
    ));

/**
 * Makes this device one of the signed-in user's, with a token that the push service just renewed or by asking for it. Everything else works
 * without notifications, so nobody is told of a failure.
 */
export async function registerDevice(renewedToken?: string) {
  try {
    const session = currentSession();
    const token = renewedToken ?? (await push.askForToken());
    // The token may take minutes to come: a user who signed in since then asks for their own.
    if (!token || !session || currentSession()?.mark !== session.mark) return;
    const userId = jwtUserId(session.token);
    const oldFirebaseToken = preferences.get('fcmToken');
    // The user's record doesn't tell: who has acted for somebody else comes back with the one from before, which still has this device.
    if (token === oldFirebaseToken && userId === preferences.get('fcmUser')) return;
    const answer = await handledMutation(RegisterTokenMutation, { oldFirebaseToken, newFirebaseToken: token }, byItself);
    if (!answer.registerFirebaseNotificationTokenForUser) return;
    preferences.set('fcmToken', token);
    preferences.set('fcmUser', userId);
  } catch (error) {
    dprint('failed getting firebase token', error);
  }
}

/** Ends the messages to this device when the user signs out, if the server can be reached. Nobody waits for it. */
export async function unregisterDevice() {
  const FirebaseToken = preferences.get('fcmToken');
  preferences.set('fcmUser', undefined);
  if (!FirebaseToken) return;
  void send(DeleteTokenMutation, { FirebaseToken }, { keepAlive: true }).catch((error) => dprint('deleteToken failed', error));
}
