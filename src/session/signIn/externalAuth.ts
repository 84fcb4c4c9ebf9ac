import { goOutside } from '../../device/browser.ts';
import { appLinks } from '../../device/installed/appLinks.ts';
import { type Preferences, preferences } from '../../storage/small/preferences.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';

/** The providers with whom people can sign in instead of a password. */
export const providerNames = { MICROSOFT: 'Microsoft', GOOGLE: 'Google', APPLE: 'Apple' };
export type Provider = keyof typeof providerNames;

interface AuthLink {
  kind: 'loginToken' | 'externalAuthTicket';
  value: string;
}

/** The token or ticket for signing in that a link into the app brings, if any. Scheme and host are the platform's business. */
export function authLink(text: string): AuthLink | undefined {
  const [, path = '', query = ''] = /^[a-z][a-z\d+.-]*:\/\/[^/?#]*([^?#]*)\??([^#]*)/i.exec(text) ?? [];
  const places = path.split('/').filter(Boolean);
  const parameters = new URLSearchParams(query);
  const token = places[0] === 'login' && parameters.get('token');
  if (token) return { kind: 'loginToken', value: token };
  const ticket = places.includes('external-auth') && parameters.get('ticket');
  if (ticket) return { kind: 'externalAuthTicket', value: ticket };
}

type AwaitedTicket = Preferences['awaitedTicket'];

/** Long enough to find a password and a second device. */
const patience = 30 * 60_000;

/** The address by which the page of a sign-in provider leads back into the app. */
export const appRedirectUri = () => appLinks.addressOf('external-auth');

/** Goes to the page of a sign-in provider. From now on the app waits for the ticket that it sends back, also after a restart. */
export async function goToProvider(address: string | null | undefined, purpose: Omit<AwaitedTicket, 'since'>) {
  if (!address) return showError(byKey('provider_not_available'));
  preferences.set('awaitedTicket', { ...purpose, since: Date.now() });
  goOutside(address);
}

/** Did somebody ask for a ticket here, and for this? Others may have sent it to open their own account on this device. */
export function takeAwaited(purpose: AwaitedTicket['purpose']): AwaitedTicket | undefined {
  const awaited = preferences.get('awaitedTicket');
  if (awaited?.purpose !== purpose) return;
  preferences.set('awaitedTicket', undefined);
  if (Date.now() - awaited.since < patience) return awaited;
}
