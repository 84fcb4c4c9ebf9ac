import { goIn } from '../../session/signIn/signIn.ts';
import { preferences } from '../../storage/small/preferences.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';

/** So long is a code that was sent by e-mail good, more or less. */
const patience = 15 * 60_000;

/** Somebody has asked for a code and reads their mail meanwhile. The phone may end the app for that. */
export function begunEmailSignIn() {
  const begun = preferences.get('emailSignIn');
  return begun && Date.now() - begun.since < patience ? begun : undefined;
}

/** Opens the way in for customers. Leaving its page gives the sign-in up. */
export async function signInWithEmail() {
  await open('emailSignIn');
  preferences.set('emailSignIn', undefined);
}

interface Entrance {
  token: string | null | undefined;
  registrationTicket: string | null | undefined;
  email?: string | null;
  displayName?: string | null;
}

/** Signs in a user who has an account; a new one reads the terms first. */
export async function goInOrRegister({ token, registrationTicket, email, displayName }: Entrance) {
  if (token) return goIn(token);
  if (registrationTicket) return open('portalConsent', { registrationTicket, name: email?.trim() || displayName?.trim() || '' });
  await showError(byKey('unknown_error_occurred'));
}
