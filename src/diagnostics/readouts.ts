/*
 * Collects what the app holds into flat records of names and texts, ready to be shown. Strings in
 * memory pass through scrub first, while the claims of a token are decoded and flattened by
 * textOf.
 */
import { push, pushProject } from '../device/messages/push.ts';
import { scrub } from '../reports/scrub.ts';
import { currentSession } from '../session/session.ts';
import { decodeJwtPayload } from '../session/token.ts';
import { memory } from '../storage/small/memory.ts';
import { preferences } from '../storage/small/preferences.ts';
import { byKey } from '../text/texts.ts';

/** Values that the app holds, by their names. */
export type Readout = Record<string, string>;

/** Why notifications don't come. */
export async function pushReadout(): Promise<Readout> {
  // The members are evaluated from top to bottom: the permission is read before the user is asked
  // for it, and the token is requested after that. If no token comes, the stored one is shown.
  return {
    platform: 'android',
    ...(pushProject && { 'firebase projectId': `${pushProject.projectId}`, 'firebase senderId': `${pushProject.messagingSenderId}` }),
    'android notification permission': globalThis.Notification?.permission ?? '<null>',
    'firebase authorization': globalThis.Notification ? await Notification.requestPermission() : '<null>',
    fcmToken: (await push.askForToken()) ?? preferences.get('fcmToken') ?? '<null>',
    localMessagingBackgroundHandler: '<null>',
  };
}

/** Secrets are named, but never shown. */
export const memoryReadout = () => scrub(memory.allStrings()) as Readout;

/**
 * Without a session there is no token, and the readout is empty.
 */
export const tokenReadout = (): Readout => claimsIn(currentSession()?.token);

export const claimsIn = (token: string | undefined): Readout =>
  Object.fromEntries(Object.entries(decodeJwtPayload(token) ?? {}).map(([name, value]) => [name, textOf(value)]));

/**
 * Calls itself for nested values and leaves strings unquoted: { a: ['x', null] } becomes {a: [x,
 * null]}. Arrays are handled first because typeof calls them objects too, and so it does null.
 */
function textOf(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(textOf).join(', ')}]`;
  if (typeof value !== 'object' || value === null) return String(value);
  const members = Object.entries(value).map(([name, member]) => `${name}: ${textOf(member)}`);
  return `{${members.join(', ')}}`;
}

export const versionReadout = (): Readout => ({ [byKey('version')]: preferences.get('user-info-version-hash') ?? ' - ' });
