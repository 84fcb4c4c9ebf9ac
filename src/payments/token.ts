import { failureText } from '../server/failure.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import { documentTypes, type User } from '../session/user.ts';
import { memory } from '../storage/small/memory.ts';
import { byKey } from '../text/texts.ts';
import { GetSoftPOS7PayIdTokenQuery } from './cardPayment.generated.ts';

/** In milliseconds: a payment takes its time. */
const reserve = 300_000;

/** The token by which the card terminal knows its merchant; or why there is none. */
export async function cardToken(): Promise<{ idToken: string } | { refusal: string }> {
  const kept = memory.get('cardToken');
  if (kept && Date.parse(kept.expiresAtUtc) > Date.now() + reserve) return kept;
  try {
    const answer = await handledQuery(GetSoftPOS7PayIdTokenQuery, {}, unnoticed);
    const { idToken, expiresAtUtc } = answer.softPOS7PayToken ?? {};
    if (!idToken || !expiresAtUtc) return { refusal: byKey('card_token_missing') };
    const token = { idToken, expiresAtUtc };
    memory.set('cardToken', token);
    return token;
  } catch (failure) {
    return { refusal: failureText(failure) };
  }
}

/** Forgets the token that the card terminal doesn't take any more. */
export const dropCardToken = () => memory.set('cardToken', undefined);

const takesCards = (user: User | undefined) =>
  documentTypes(user).some(({ cardPaymentProvider }) => cardPaymentProvider === 'SOFT_POS7_PAY_ERSTE');

/** Fetches the token ahead, so that the customer doesn't wait for it. A failure is told when somebody pays. */
export async function prepareCardPayments(): Promise<void> {
  if (takesCards(currentUser())) await cardToken();
}
