/*
 * Checks with which query variables a list of orders begins, depending on the type's settings, the
 * way the list was opened, the user and the filters already chosen. Each row of the table passes
 * through startVariables, and the result is compared as a whole with the usual variables, over
 * which the row lays its own. A separate test covers the label of the filter for goods.
 */
import { expect, test } from 'vitest';
import { listOf, startVariables } from '../documents/lists/testing.ts';
import type { DocumentType, User } from '../session/user.ts';
import type { OrderFilters } from './orderFilters.ts';
import { orders } from './orders.ts';

const order = { type: '0100', functionality: 'ORDERS', useDeadlineDateOnOverview: false } as const;
const shelfNote = { type: '3340', functionality: 'DELIVERY_NOTES', useDeadlineDateOnOverview: false } as const;
const ivan = { pantheonUser: { pantheonAnUserId: 7, pantheonAcUserId: 'IVAN', pantheonAcDelivery: 'KOMBI' } } as User;
/**
 * What a plain list asks for. The rows state only how they differ from it.
 */
const usual = {
  docTypes: ['0100'],
  useDeliveryDeadline: false,
  acStatusIn: [],
  showAnClerkAndAnNoteClerkIsOROperation: false,
  sortField: 'AC_KEY',
  sortDescending: true,
};

interface Case {
  settings?: Partial<DocumentType>;
  input?: Parameters<typeof listOf>[1];
  user?: Partial<User>;
  chosen?: Partial<OrderFilters>;
  asks: object;
}

/**
 * Everything that can narrow the list at once. The history row also joins these keys into the list
 * of filters to be ignored.
 */
const limiting = {
  filterByAcDelivery: true,
  filterOrdersByThisAcWarehouse: 'SKL-ZG',
  showOnlyDocumentsWhereAnClerkIsCurrentUser: true,
  showOnlyDocumentsWhereAnNoteClerkIsCurrentUser: true,
  showAnClerkAndAnNoteClerkIsOROperation: true,
};
/**
 * The delivery and both numbers come from ivan, the rest from the settings above.
 */
const limited = {
  acDelivery: 'KOMBI',
  filterOrdersByThisAcWarehouse: 'SKL-ZG',
  showOnlyDocumentsWhereAnClerkIs: 7,
  showOnlyDocumentsWhereAnNoteClerkIs: 7,
  showAnClerkAndAnNoteClerkIsOROperation: true,
};

// In the history row the delivery and the warehouse remain, because orderFilters reads those two
// straight from the settings; the limits by clerk pass through a check that heeds the ignored
// names.
test.each<[string, Case]>([
  ['all orders', { asks: {} }],
  ['what the settings limit', { settings: limiting, asks: limited }],
  [
    'no orders of others, when the ERP does not know them',
    { settings: { showOnlyDocumentsWhereAnClerkIsCurrentUser: true }, user: {}, asks: { showOnlyDocumentsWhereAnClerkIs: 0 } },
  ],
  [
    'what a history leaves of the limits',
    {
      settings: { ...limiting, historyViewIgnoredFilters: Object.keys(limiting).join(',') },
      input: { isHistory: true },
      asks: { acDelivery: 'KOMBI', filterOrdersByThisAcWarehouse: 'SKL-ZG', showAnClerkAndAnNoteClerkIsOROperation: undefined },
    },
  ],
  ['orders of some statuses', { settings: { acStatusIn: 'A,  , B ,' }, asks: { acStatusIn: ['A', 'B'] } }],
  [
    "a customer's last orders, whenever they came",
    {
      settings: { dateFilterType: 'TODAY' },
      input: { isHistory: true, consignee: { acSubject: 'K0012' } },
      asks: { acConsignee: 'K0012' },
    },
  ],
  [
    "the orders that the menu lists, of the type's days",
    { settings: { dateFilterType: 'UNTIL_TODAY' }, input: { isHistory: true }, asks: { toDate: expect.any(String) } },
  ],
  ['what is delivered to a customer', { input: { receiver: { acSubject: 'K0012' } }, asks: { acReceiver: 'K0012' } }],
  [
    'orders with the chosen goods, by the settings of the type that is to be made',
    {
      settings: limiting,
      input: { to: { ...shelfNote, showModifierCharacterPicker: true } as DocumentType },
      chosen: { scannedModifierChar: '2' },
      asks: { scannedModifierChar: '2' },
    },
  ],
])('the user sees %s', (_, { settings, input, user = ivan, chosen, asks }) => {
  // A row without a user gets ivan. The one with an empty user has no ERP number, which becomes 0.
  const variables = startVariables(orders, listOf({ ...order, ...settings }, input, user), chosen);
  // toEqual takes a key that is undefined for one that is absent, so a row can drop a usual
  // variable by setting it to undefined.
  expect(variables).toEqual({ ...usual, ...asks });
});

test('users are asked which goods they mean only for a document for which it matters', () => {
  // The listed type has the picker switched on in both calls, which shows that only the type of
  // the new document counts.
  const label = (input: Case['input']) =>
    orders.filters(listOf({ ...order, showModifierCharacterPicker: true }, input)).scannedModifierChar.label;
  expect(label({})).toBeUndefined();
  expect(label({ to: { ...shelfNote, showModifierCharacterPicker: true, modifierCharacterLabel: ' Polica ' } as DocumentType })).toBe(
    'Polica',
  );
});
