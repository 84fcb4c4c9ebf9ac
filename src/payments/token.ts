import { dprint } from '../reports/log.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import { documentTypes, type User } from '../session/user.ts';
import { GetSoftPOS7PayIdTokenQuery } from './cardPayment.generated.ts';

interface Token {
  expiresAtUtc: string;
  idToken: string;
}

/** One for the app, whoever is signed in. It is never stored. */
let kept: Token | undefined;

/** In milliseconds: a payment takes its time. */
const reserve = 300_000;

/** By which the card terminal knows that we are its merchant; nothing when the server has none. */
export async function cardToken(now = Date.now()): Promise<string | undefined> {
  if (kept && Date.parse(kept.expiresAtUtc) > now + reserve) return kept.idToken;
  kept = undefined;
  const { softPOS7PayToken: token } = await handledQuery(GetSoftPOS7PayIdTokenQuery, {}, { ...unnoticed, fetchPolicy: 'network-only' });
  if (token?.idToken) kept = { expiresAtUtc: token.expiresAtUtc, idToken: token.idToken };
  return kept?.idToken;
}

/** The terminal doesn't take it any more. */
export function dropCardToken() {
  kept = undefined;
}

export const takesCards = (user: User | undefined) =>
  documentTypes(user).some(({ cardPaymentProvider }) => cardPaymentProvider === 'SOFT_POS7_PAY_ERSTE');

/** Fetches the token ahead, so that the customer doesn't wait for it. Nobody waits for this; what fails now is told when he pays. */
export async function prepareCardPayments(): Promise<void> {
  if (takesCards(currentUser())) await cardToken().catch((failure) => dprint('No token for card payments yet', failure));
}
