import { expect, test } from 'vitest';
import type { DocumentType, DocumentTypePair, User } from '../../session/user.ts';
import { aPair, aType, aUser, readOnly, tenant } from '../testing.ts';
import { menuGroups } from './groups.ts';

/** `Invoice: 30 < 1 33` is the card of type 30 in the group of invoices, made from types 1 and 33. */
const drawn = (user: User) =>
  menuGroups(user).map(({ group, items }) => {
    const cards = items.map(({ type, sources }) =>
      [type.type, ...(sources.length ? ['<'] : []), ...sources.map((source) => source.type.type)].join(' '),
    );
    return `${group}: ${cards.join(', ')}`;
  });

const order = aType(1, 'ORDERS');
const invoice = aType(30, 'INVOICES');
const deliveryNote = aType(33, 'DELIVERY_NOTES');

test.each<[string, DocumentType[], DocumentTypePair[], string[]]>([
  [
    'groups have their own order, types that of their codes',
    [aType(9, 'ORDERS'), aType(10, 'ORDERS'), invoice],
    [],
    ['Invoice: 30', 'Order: 10, 9'],
  ],
  ['without any right there is no card', [aType(1, 'ORDERS', { ...readOnly, read: false })], [], []],
  ['some kinds are only reached from others', [aType(1, 'APPROVALS'), aType(2, 'DELIVERY_NOTES_CONTROL')], [], []],
  [
    'the ways to a type stand on one card, in place of its own',
    [order, invoice, deliveryNote],
    [aPair(1, 30), aPair(33, 30)],
    ['Invoice: 30 < 1 33', 'DeliveryNote: 33', 'Order: 1'],
  ],
  [
    'a copied type stays the start of other ways',
    [order, invoice, deliveryNote],
    [aPair(30, 33), aPair(1, 30)],
    ['Invoice: 30 < 1', 'DeliveryNote: 33 < 30', 'Order: 1'],
  ],
  [
    'picking has a group of its own, beside that of the type',
    [order, deliveryNote],
    [aPair(1, 33, 'PICKING')],
    ['DeliveryNote: 33', 'Order: 1', 'Picking: 33 < 1'],
  ],
  [
    'a type that is only made from others has no card of its own',
    [order, aType(33, 'DELIVERY_NOTES', readOnly)],
    [aPair(1, 33, 'PICKING')],
    ['Order: 1', 'Picking: 33 < 1'],
  ],
  [
    'a way that leads nowhere, or is of a newer kind, is left out',
    [order, invoice],
    [aPair(1, 99), aPair(99, 30), aPair(1, 30, 'MERGE' as 'COPY')],
    ['Invoice: 30', 'Order: 1'],
  ],
  [
    'a way on which no document is ever made is left out',
    [order, aType(70, 'WOEX', readOnly)],
    [aPair(1, 70), aPair(70, 1, 'PICKING')],
    ['Order: 1', 'Production: 70'],
  ],
])('%s', (_, types, documentTypePairs, groups) => {
  expect(drawn(aUser(types, { documentTypePairs }))).toEqual(groups);
});

test('the analysis comes last, for those who may see it', () => {
  expect(drawn(aUser([aType(1, 'WOEX')], tenant))).toEqual(['Production: 1', 'Analysis: ']);
  expect(drawn(aUser(null, tenant))).toEqual(['Analysis: ']);
  expect(drawn(aUser([], { ...tenant, userRoles: [] }))).toEqual([]);
});
