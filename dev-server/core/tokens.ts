import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { GraphQLError } from 'graphql';
import { refusal } from './domain.ts';
import type { ApplicationUser } from './rows.generated.ts';
import type { Store } from './store.ts';

const days60 = 60 * 24 * 60 * 60;

/** Signs a token that lives for 60 days, so that the app doesn't renew it at once. */
export function signToken(store: Store, claims: Record<string, unknown>, seconds = days60): string {
  const now = Math.floor(Date.now() / 1000);
  const parts = [
    { alg: 'HS256', typ: 'JWT' },
    { ...claims, iat: now, exp: now + seconds },
  ];
  const text = parts.map((part) => Buffer.from(JSON.stringify(part)).toString('base64url')).join('.');
  return `${text}.${signature(store, text)}`;
}

/** The claims of a token that this server signed and that hasn't expired. */
export function readToken(store: Store, token: string): Record<string, unknown> | undefined {
  const [, text = '', payload = '', signed = ''] = /^([\w-]+\.([\w-]+))\.([\w-]+)$/.exec(token) ?? [];
  const expected = Buffer.from(signature(store, text));
  const given = Buffer.from(signed);
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
  const claims = JSON.parse(Buffer.from(payload, 'base64url').toString());
  return claims.exp * 1000 > Date.now() ? claims : undefined;
}

const signature = (store: Store, text: string) => createHmac('sha256', secretOf(store)).update(text).digest('base64url');

/** Each company makes its own secret when it first needs one. */
function secretOf(store: Store): string {
  const known = store.row('ServerSecret', { name: 'token' });
  return (known ?? store.insert('ServerSecret', { name: 'token', value: randomBytes(32).toString('base64url') })).value;
}

export interface Caller {
  user?: ApplicationUser;
  /** Why there is no user. The app knows the words, and ends its session when it reads them. */
  refused?: GraphQLError;
}

/** The people who may ask for something, beside the company's own. */
export interface Access {
  /** Anybody, also without signing in. */
  open?: boolean;
  /** Portal accounts: customers' people, who have nothing here but their tickets. */
  forPortal?: boolean;
}

/** The reason why somebody doesn't get what they ask for; undefined when they do. */
export function refusalFor({ user, refused }: Caller, { open, forPortal }: Access): GraphQLError | undefined {
  if (open) return undefined;
  if (user?.accountKind === 'Portal' && !forPortal) return refusal('Nemate pravo na ovu radnju.');
  return refused;
}

export function callerOf(store: Store, request: Request): Caller {
  // The address of an image may carry the token itself: a page can't give it a header.
  const token =
    /^Bearer (.+)$/.exec(request.headers.get('authorization') ?? '')?.[1] ?? new URL(request.url).searchParams.get('access_token');
  const claims = token && readToken(store, token);
  const user = claims ? store.row('ApplicationUser', { id: String(claims.sub) }) : undefined;
  if (!user) return { refused: new GraphQLError('Pokušajte se ponovno prijaviti!', { extensions: { code: 'AUTH_NOT_AUTHENTICATED' } }) };
  if (user.isDeleted) return { refused: new GraphQLError('Ovaj korisnik nije aktivan!', { extensions: { code: 'AUTH_NOT_AUTHORIZED' } }) };
  return { user };
}
