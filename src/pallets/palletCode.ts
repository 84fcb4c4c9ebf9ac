import type { User } from '../session/user.ts';
import { startOfDay } from '../text/dates.ts';

// A pallet's short code is its user's own code and the time at which it was started: the day has as many slots as there are pairs of
// digits and letters, each a little longer than a minute. With another sign, it could be the code of a colleague.

const slots = 36 * 36;

/** In milliseconds. Once a year the day has an hour more, and its slots are longer. */
const dayLength = (now: Date) => startOfDay(now, 1).getTime() - startOfDay(now).getTime();

const inBase36 = (value: number) => value.toString(36).toUpperCase();

/** The code of a pallet that is started now. */
export function palletCode(user: Pick<User, 'pantheonUser'> | undefined, now: Date): string {
  const { encodedUserId, pantheonAnUserId } = user?.pantheonUser ?? {};
  const prefix = encodedUserId?.trim() || (pantheonAnUserId === undefined ? '' : inBase36(pantheonAnUserId));
  const slot = Math.floor(((now.getTime() - startOfDay(now).getTime()) * slots) / dayLength(now));
  return prefix + inBase36(slot).padStart(2, '0');
}

/** Milliseconds until the same user gets another code than this one. */
export function untilNextPalletCode(code: string, now: Date): number {
  const [slot] = /[0-9a-z]{2}$/i.exec(code.trim()) ?? [];
  if (!slot) return 0;
  const end = startOfDay(now).getTime() + Math.ceil(((Number.parseInt(slot, 36) + 1) * dayLength(now)) / slots);
  return Math.max(0, end - now.getTime());
}

/** A pallet's code made of the half seconds that have passed since the year began. */
export function palletCodeOfYear(now: Date): string {
  const start = new Date(now.getFullYear(), 0, 1).getTime();
  return inBase36(Math.floor((now.getTime() - start) / 500)).padStart(5, '0');
}
