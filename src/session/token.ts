import { isRecord } from '../text/records/isRecord.ts';

/** The claims in an access token. Only the server judges whether it is valid. */
type Payload = Record<string, unknown>;

const refreshBefore = 29 * 24 * 60 * 60 * 1000;
const roleClaim = 'http://schemas.microsoft.com/ws/2008/06/identity/claims/role';

export function decodeJwtPayload(token: string | undefined): Payload | undefined {
  try {
    const [, payload] = token?.split('.') ?? [];
    if (!payload) return;
    const bytes = Uint8Array.from(atob(payload.replaceAll('-', '+').replaceAll('_', '/')), (letter) => letter.charCodeAt(0));
    const value = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes));
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** When a token ends, in milliseconds since 1970. */
export function jwtExpiry(token: string): number | undefined {
  const seconds = decodeJwtPayload(token)?.exp;
  return typeof seconds === 'number' ? Math.trunc(seconds) * 1000 : undefined;
}

export function jwtNeedsRefresh(token: string, now = Date.now()): boolean {
  const expiry = jwtExpiry(token);
  return expiry !== undefined && expiry - now < refreshBefore;
}

/** Whether a text is the code on a card that signs its owner in for good. */
export const isOPLToken = (text: string) => /^opl:[^:]{36}$/.test(text);

function jwtRoles(payload: Payload): string[] {
  const roles = payload[roleClaim] ?? payload.role;
  if (typeof roles === 'string') return [roles];
  return Array.isArray(roles) ? roles.filter((role) => typeof role === 'string') : [];
}

/** Whether a token is that of an account of the support portal, which sees its tickets and nothing else. */
export function isTicketOnlyToken(token: string): boolean {
  const payload = decodeJwtPayload(token);
  if (!payload) return false;
  const roles = jwtRoles(payload);
  return payload.AccountKind === 'Portal' || (roles.length > 0 && roles.every((role) => role === 'Portal'));
}

/** The id of the token's user. Some servers write the claim under its long name. */
export function jwtUserId(token: string | undefined): string | undefined {
  const payload = decodeJwtPayload(token);
  const userId = payload?.nameid ?? payload?.['http://schemas.xmlsoap.org/ws/2005/05/identity/claims/nameidentifier'];
  return typeof userId === 'string' ? userId : undefined;
}

export function jwtEmail(token: string | undefined): string | undefined {
  const email = decodeJwtPayload(token)?.email;
  return typeof email === 'string' ? email.trim() || undefined : undefined;
}

/** The server that this user belongs to, when the token names one. */
export function jwtUserDomain(token: string | undefined): string | undefined {
  const domain = decodeJwtPayload(token)?.UserDomain;
  return typeof domain === 'string' && domain.trim() ? domain : undefined;
}
