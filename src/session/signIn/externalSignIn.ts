import { goInOrRegister } from '../../portal/signIn/signIn.ts';
import { useServer } from '../../server/environment.ts';
import { handledMutation } from '../../server/handled.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { showFirstPage } from '../firstPage.ts';
import { fetchUser, signIn } from '../session.ts';
import { isTicketOnlyToken, jwtEmail } from '../token.ts';
import { userLabel } from '../user.ts';
import { appRedirectUri, authLink, goToProvider, type Provider, takeAwaited } from './externalAuth.ts';
import { ExchangeExternalAuthTicketMutation, StartExternalLoginMutation } from './signIn.generated.ts';
import { goIn, tellSignInFailure } from './signIn.ts';

export async function signInWithProvider(provider: Provider) {
  const variables = { provider, appRedirectUri: appRedirectUri() };
  const { startExternalLogin } = await handledMutation(StartExternalLoginMutation, variables);
  await goToProvider(startExternalLogin?.url, { purpose: 'signIn' });
}

/** The sign-in page takes every link that could sign somebody in; false for all others. */
export async function signInWithLink(text: string): Promise<boolean> {
  const link = authLink(text);
  if (link) await follow(link).catch(tellSignInFailure);
  return link !== undefined;
}

async function follow({ kind, value }: NonNullable<ReturnType<typeof authLink>>) {
  if (kind === 'loginToken') return signInWithToken(value);
  if (takeAwaited('signIn')) return exchange(value);
  await showError(byKey('sign_in_was_not_started_here'));
}

/** Anybody can write such a link, so it first tells as which user it would sign in, and where. The token can't send the app to another server. */
async function signInWithToken(token: string) {
  const server = useServer.getState();
  const user = isTicketOnlyToken(token) ? undefined : await withOverlay(() => fetchUser(token, server));
  const name = user ? userLabel(user) : isTicketOnlyToken(token) && jwtEmail(token);
  if (!name) return;
  if (!(await confirm(byKey('sign_in_by_link_confirm', name, server.basePath)))) return;
  if (await signIn(token, { user, server })) await showFirstPage({ afterSignIn: true });
}

/** The server knows by the ticket who came back from the provider. One person may have several accounts. */
async function exchange(ticket: string, selectedUserId?: string): Promise<void> {
  const { exchangeExternalAuthTicket: answer } = await handledMutation(ExchangeExternalAuthTicketMutation, { ticket, selectedUserId });
  if (answer?.token) return goIn(answer.token);
  if (answer?.portalRegistrationTicket) {
    const { portalRegistrationTicket: registrationTicket, portalRegistrationEmail: email } = answer;
    return goInOrRegister({ token: null, registrationTicket, email, displayName: answer.portalRegistrationDisplayName });
  }
  if (!answer?.accountChoices.length) return showError(byKey('no_account_for_identity'));
  const account = await showOptionPicker(byKey('choose_account'), answer.accountChoices, ({ companyName, userName }) =>
    concat([companyName, userName], ' - '),
  );
  if (account) await exchange(ticket, account.userId);
}
