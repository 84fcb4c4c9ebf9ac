/*
 * Tables check the two pure decisions of rights.ts without a server or a page: which rights
 * lineRights gives on a tab, and when canUnlockWorkOrder allows reopening. The rows of the first
 * vary one started work order of clerk 5.
 */
import { expect, test } from 'vitest';
import type { User } from '../../session/user.ts';
import { canUnlockWorkOrder, lineRights } from './rights.ts';
import { loadedHeader } from './testing.ts';
import type { LineTab, WorkOrderHeader } from './workOrder.ts';

const ended = '2026-03-05T10:00:00Z';
const started = { adTimeIns: '2026-03-05T08:00:00Z', anClerk: 5 };
/**
 * Unless a row passes null for the setting, the type limits helpers to their own work. A null user
 * id matches a null clerk, because canOnlyEditSpec turns both into undefined.
 */
const viewer = (anUserId: number | null, showOnlyWOWhereCurrentUserSpecExists: boolean | null = true) => ({
  type: { showOnlyWOWhereCurrentUserSpecExists },
  user: { pantheonUser: { pantheonAnUserId: anUserId } } as User,
});

test.each<[string, LineTab, Partial<WorkOrderHeader>, ReturnType<typeof viewer>, string]>([
  ['their own work order', 'service', started, viewer(5), 'add change delete'],
  ['a colleague’s', 'service', started, viewer(7), ''],
  ['a colleague’s, where everybody may', 'service', started, viewer(7, null), 'add change delete'],
  ['a colleague’s, their own work', 'specification', started, viewer(7), 'add change delete'],
  ['a colleague’s, what was claimed', 'reclamations', started, viewer(7), 'change delete'],
  ['nobody’s, as nobody', 'service', { ...started, anClerk: null }, viewer(null), 'add change delete'],
  ['one that the ERP has taken over', 'material', { ...started, acVerifyStatus: '5' }, viewer(5), 'change delete'],
  ['one that has ended', 'specification', { ...started, adFieldDA: ended }, viewer(5), ''],
])('on %s (%s) the user may: %o', (_, tab, header, who, expected) => {
  const rights = Object.entries(lineRights(tab, loadedHeader(header), who));
  // The words follow the order in which lineRights returns its fields, so a row must say "add
  // change delete"; '' means no right at all.
  expect(rights.flatMap(([right, isGiven]) => (isGiven ? right : [])).join(' ')).toBe(expected);
});

// Only the type's setting is trimmed: ' a ' matches 'a'. Case counts in the comparison ('a'
// against 'A' fails), but not in the refusal of P.
test.each<[string | null, string | null, boolean, boolean]>([
  ['a', 'a', true, true],
  [' a ', 'a', true, true],
  ['a', 'A', true, false],
  ['a', 'a', false, false],
  ['p', 'p', true, false],
  ['P', 'P', true, false],
  ['AB', 'AB', true, false],
  ['', '', true, false],
  [null, null, true, false],
])('from %o a work order in %o (ended: %o) is unlocked: %o', (unlockable, status, isEnded, expected) =>
  expect(canUnlockWorkOrder({ unlockable, status, isEnded })).toBe(expected),
);
