import { expect, test } from 'vitest';
import { moves } from '../../moves/moves.ts';
import { orders } from '../../orders/orders.ts';
import type { DocumentType, DocumentTypePair, User } from '../../session/user.ts';
import { woexDocuments } from '../../woex/woexDocuments.ts';
import { isForNobody } from './listing.ts';
import { listOf, startVariables } from './testing.ts';

const all: Partial<DocumentType> = { showAllDocumentsNotOnlyAnUserIns: true };
const own = { filterByUserOnAcReceiver: true } as DocumentTypePair;

test.each<[string, (user: Partial<User>) => object, boolean]>([
  ['goods moves', (user) => startVariables(moves, listOf({}, {}, user)), true],
  ["everybody's goods moves", (user) => startVariables(moves, listOf(all, {}, user)), false],
  ['goods moves for the user', (user) => startVariables(moves, listOf(all, { pair: own }, user)), true],
  [
    'goods moves of own customers',
    (user) => startVariables(moves, listOf({ ...all, showOnlyDocumentsWhereAnClerkIsOnReceiverOrIssuer: true }, {}, user)),
    true,
  ],
  ['production documents', (user) => startVariables(woexDocuments, listOf({}, {}, user)), true],
  ['orders', (user) => startVariables(orders, listOf({}, {}, user)), false],
  ['own orders', (user) => startVariables(orders, listOf({ showOnlyDocumentsWhereAnClerkIsCurrentUser: true }, {}, user)), true],
])('a list of %s for a user whom the ERP does not know', (_, asked, isEmpty) => {
  const known = { pantheonUser: { pantheonAnUserId: 7, pantheonAcUserId: 'IVAN' } } as User;
  expect([{} as User, known].map((user) => isForNobody(asked(user), user))).toEqual([isEmpty, false]);
});
