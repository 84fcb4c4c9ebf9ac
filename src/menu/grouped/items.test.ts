import { expect, test } from 'vitest';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { aPair, aType, aUser, readOnly } from '../testing.ts';
import { menuGroups } from './groups.ts';
import { itemTitle, toItem } from './items.ts';

const [order, deliveryNote] = [aType(1, 'ORDERS'), aType(33, 'DELIVERY_NOTES')];
const fromBoth = [aPair(1, 30), aPair(33, 30)];

test.each<[string, Partial<DocumentType>, DocumentTypePair[], string | undefined]>([
  ['a new document', {}, [], 'newDocument'],
  ['nowhere without the right to create', readOnly, [], undefined],
  ['a new document, also when it can be made from others', {}, fromBoth, 'newDocument'],
  ['the only documents from which it can be made', readOnly, [aPair(1, 30)], 'list 1 > 30'],
  ['nowhere when the user has to choose from which', readOnly, fromBoth, undefined],
  ['all of them, when the company takes them together', { groupAllDocumentTypesAtThisPoint: true }, fromBoth, 'list 1 33 > 30'],
  ['nowhere when such documents come into being elsewhere', { functionality: 'WORK_FLOW_TASKS' }, [], undefined],
])('a card leads to %s', (_, settings, documentTypePairs, place) => {
  const types = [order, deliveryNote, aType(30, 'INVOICES', settings)];
  const items = menuGroups(aUser(types, { documentTypePairs })).flatMap((group) => group.items);
  const item = items.find(({ type }) => type.id === 30);
  const destination = item && toItem(item);
  const ways =
    destination && 'types' in destination.input ? [...destination.input.types.map(({ id }) => id), '>', destination.input.to?.id] : [];
  expect(destination && [destination.page, ...ways].join(' ')).toBe(place);
});

test.each<[Partial<DocumentType>, boolean | null, string]>([
  [{}, null, 'Račun (30)'],
  [{}, false, 'Račun'],
  [{}, true, '30'],
  [{ documentNote: 'Gotovina', printDocumentTitleOverride: 'Invoice' }, true, 'Gotovina'],
  [{ acName: ' ' }, true, 'invoices'],
])('the card of a type with %j and the setting %s is titled %s', (names, useDocumentTypeCodesInTitles, title) => {
  expect(itemTitle(aType(30, 'INVOICES', { acName: 'Račun ', ...names }), { useDocumentTypeCodesInTitles })).toBe(title);
});
