import { beforeEach, expect, test, vi } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import type { Destination } from '../destinations.ts';
import { aLink, aType } from '../testing.ts';
import { openEntry, openFeature } from './taps.ts';

const happened: string[] = [];
/** Which of the offered types the user picks; without a number they close the question. */
let picks: number | undefined;

vi.mock('../../ui/dialogs/optionPicker.tsx', () => ({
  showOptionPicker: async (question: string, types: DocumentType[]) => {
    happened.push(question);
    return picks === undefined ? undefined : types[picks];
  },
}));
vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: async (text: string) => void happened.push(text) }));
vi.mock('../destinations.ts', async (original) => ({
  ...(await original<object>()),
  goTo: async ({ page, input }: Destination) => {
    const types = 'types' in input ? input.types : 'type' in input ? [input.type] : [];
    const way = 'to' in input && input.to ? ` > ${input.to.id}` : 'using' in input && input.using ? ` ${input.using}` : '';
    happened.push(`${page} ${types.map(({ id }) => id)}${way}`);
  },
}));

beforeEach(() => {
  happened.length = 0;
  picks = 1;
});

const [order, fieldOrder, invoice, deliveryNote] = [
  aType(1, 'ORDERS'),
  aType(2, 'ORDERS'),
  aType(30, 'INVOICES'),
  aType(33, 'DELIVERY_NOTES'),
];
const together = { useLinkSettings: true, groupAllDocumentTypesAtThisPoint: true, groupAllCreatingDocumentTypesAtThisPoint: true };
const impossible = 'invalid_settings_not_possible_to_combine_different_document_types';

test.each([
  { from: [order], to: [order], opens: ['newDocument 1'] },
  { from: [order], to: [invoice], opens: ['list 1 > 30'] },
  { from: [order, deliveryNote], to: [invoice, order], opens: ['pick_start_document_type', 'pick_end_document_type', 'list 33 > 1'] },
  { from: [order, deliveryNote], to: [invoice], closes: true, opens: ['pick_start_document_type'] },
  { from: [order, fieldOrder], to: [invoice, deliveryNote], settings: together, opens: ['list 1,2 > 30'] },
  { from: [order, deliveryNote], to: [invoice], settings: together, opens: [impossible] },
  { from: [order], to: [invoice, order], settings: together, opens: [impossible] },
  {
    from: [order, fieldOrder],
    to: [invoice],
    settings: { ...together, useLinkSettings: false },
    opens: ['pick_start_document_type', 'list 2 > 30'],
  },
])('a card from $from.length to $to.length types leads to $opens', async ({ from, to, settings, closes, opens }) => {
  if (closes) picks = undefined;
  await openEntry({ group: 'Invoice', from, to, link: aLink([], [], settings) });
  expect(happened).toEqual(opens);
});

test.each([
  { feature: 'List' as const, types: [invoice], opens: ['list 30'] },
  { feature: 'List' as const, types: [invoice, deliveryNote], opens: ['list 30,33'] },
  { feature: 'List' as const, types: [invoice, order], opens: ['select_document_type', 'list 1'] },
  { feature: 'Warehouse' as const, types: [invoice, deliveryNote], opens: ['select_document_type', 'warehouse 33'] },
  { feature: 'UnfinishedDocuments' as const, types: [deliveryNote], opens: ['drafts 33 PICKING'] },
])('the button $feature of $types.length types leads to $opens', async ({ feature, types, opens }) => {
  await openFeature(feature, types, {
    group: 'Invoice',
    from: [],
    to: types,
    link: aLink([], [], { ...together, functionality: 'PICKING' }),
  });
  expect(happened).toEqual(opens);
});
