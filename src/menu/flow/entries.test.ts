import { expect, test } from 'vitest';
import type { DocumentTypeLink } from '../../session/user.ts';
import { aLink, aType, aUser, readOnly } from '../testing.ts';
import { featuresOfEntry, flowGroups, leadsToNew } from './entries.ts';

const types = [aType(1, 'ORDERS'), aType(30, 'INVOICES'), aType(33, 'DELIVERY_NOTES', readOnly), aType(34, 'APPROVALS')];
const own = ['Order: 1 > 1', 'Invoice: 30 > 30', 'DeliveryNote: 33 > 33'];

test.each<[string, DocumentTypeLink[], string[]]>([
  ['each type leads to itself, in the order of the types', [], own],
  [
    'a link stands in the group of the first type to which it leads',
    [aLink([1], [30, 33])],
    [own[0], 'Invoice: 30 > 30, 1 > 30 33', own[2]] as string[],
  ],
  [
    'picking has its own group, even when it leads nowhere',
    [aLink([1, 33], [], { functionality: 'PICKING' })],
    [...own, 'Picking: 1 33 > '],
  ],
  [
    'documents of which the others are never made are left out',
    [aLink([1, 33], [30], { functionality: 'PICKING' })],
    [...own, 'Picking: 1 > 30'],
  ],
  [
    'a link without a start, without an end or to a type without a group is left out',
    [aLink([], [30]), aLink([1], []), aLink([99], [30]), aLink([1], [34])],
    own,
  ],
])('%s', (_, documentTypeLinks, groups) => {
  const codes = (list: { type: string | null }[]) => list.map(({ type }) => type).join(' ');
  const drawn = flowGroups(aUser(types, { documentTypeLinks })).map(
    ({ group, entries }) => `${group}: ${entries.map(({ from, to }) => `${codes(from)} > ${codes(to)}`).join(', ')}`,
  );
  expect(drawn).toEqual(groups);
});

test('a feature knows all types that offer it', () => {
  const [, invoice, deliveryNote] = types;
  if (!invoice || !deliveryNote) throw new Error('No types');
  const features = featuresOfEntry({ group: 'Invoice', from: [], to: [invoice, deliveryNote] });
  expect(features.get('List')).toEqual([invoice, deliveryNote]);
  expect(features.get('UnfinishedDocuments')).toEqual([invoice]);
});

test('some documents are never begun with nothing, but made from others', () => {
  const [order, approval] = [aType(1, 'ORDERS'), aType(34, 'APPROVALS')];
  expect(leadsToNew({ group: 'Picking', from: [approval], to: [approval] })).toBe(false);
  expect(leadsToNew({ group: 'Picking', from: [order], to: [approval] })).toBe(true);
});
