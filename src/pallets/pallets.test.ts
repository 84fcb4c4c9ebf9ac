/*
 * Checks which goods are put on a pallet, when a document needs pallets or logistic labels, and
 * how a pallet is recognised by its code or label. The drafts are built in memory by small
 * helpers, in which each picked serial number carries its own pallet or none.
 */
import { expect, test } from 'vitest';
import type { Customer } from '../customers/customer.ts';
import type { Draft } from '../documents/drafts/draft.ts';
import type { Pallet } from '../documents/drafts/draftLine.ts';
import { article, draftLine, picked, withSerials } from '../documents/drafts/testing.ts';
import { isPalletCounted, isPalletUsed, needsSSCC, newPallet, palletWithLabel, usesPallets, withPackedSerials } from './pallets.ts';

const pallet: Pallet = { shortCode: 'Z0A', createdAt: '2026-03-05T08:00:00.000' };
const other: Pallet = { ...pallet, shortCode: 'Z0B' };

/**
 * Makes one line with a serial number for each argument; undefined stands for one that lies on no
 * pallet.
 */
const packed = (...pallets: (Pallet | undefined)[]) =>
  withSerials(draftLine(article()), ...pallets.map((relatedPallet, index) => picked(`A-${index}`, { relatedPallet })));

/**
 * Holds the three cases side by side: a line partly on another pallet, a line without serial
 * numbers, and one that is wholly loose.
 */
const draft: Draft = { pallet, items: [packed(other, undefined), draftLine(article()), packed(undefined)] };
const palletsOf = ({ items }: Draft) => items.map(({ serials }) => serials?.serials.map(({ relatedPallet }) => relatedPallet?.shortCode));

test('what lies on no pallet yet is packed on this one', () => {
  const all = withPackedSerials(draft) ?? expect.fail();
  expect(palletsOf(all)).toEqual([['Z0B', 'Z0A'], undefined, ['Z0A']]);
  // A second pass finds nothing loose and gives undefined, not an equal draft.
  expect(withPackedSerials(all)).toBeUndefined();
});

test('what comes back lies on no pallet, and needs none', () => {
  // Only a quantity above zero counts as loose, so this -1 stays without a pallet.
  const returned = withSerials(draftLine(article()), picked('A-1', { quantity: -1 }));
  expect(withPackedSerials({ pallet, items: [returned] })).toBeUndefined();
  const type = settings(null, null, true);
  // The type asks for pallets in both cases, but a document that negates its values uses none.
  expect([{}, { negateValues: true }].map((document) => usesPallets(document, type))).toEqual([true, false]);
});

test('a pallet is known by its label when something lies on it, and its goods when the label was scanned', () => {
  const labelled = { ...other, ssccCode: '385910000000000999' };
  const scans = [{ scanContent: '385910000000000992', scanDate: '2026-03-05T08:00:00.000' }];
  const document = { items: [packed(undefined, labelled), draftLine(article(), { scans })] };
  expect(palletWithLabel(document, '385910000000000999')).toBe(labelled);
  expect(palletWithLabel(document, '385910000000000992')).toBeUndefined();
  // The first label was only scanned and the second only belongs to a pallet with goods on it, so
  // just the first counts.
  expect(['385910000000000992', '385910000000000999'].map((sscc) => isPalletCounted(document, sscc))).toEqual([true, false]);
});

test('a pallet code is used when something lies on it, not when it was only begun', () => {
  expect(isPalletUsed(draft, ' z0b ')).toBe(true);
  // Z0A is the draft's current pallet, but no serial number refers to it yet.
  expect(isPalletUsed(draft, 'Z0A')).toBe(false);
});

/**
 * Pallet entry is off unless asked for, so the label cases depend on the field and its value
 * alone.
 */
const settings = (field: string | null, value: string | null, palletEntry = false) => ({
  palletEntry,
  subjectFieldForSSCCRequirementCheck: field,
  subjectFieldValueForSSCCRequirementCheck: value,
});

// Field names and values are compared without regard to case or outer blanks, so ' ACFIELDSA '
// with 'DA ' matches 'da'. The number 30 matches '30' because both are compared as text. Without a
// field or a wanted value, no label is needed.
test.each([
  [' ACFIELDSA ', 'DA ', true],
  ['acFieldSa', 'ne', false],
  ['acFieldSb', 'da', false],
  ['acFieldSa', null, false],
  [null, 'da', false],
  ['anDaysForPayment', '30', true],
])('with the setting %s: %s a logistic label is needed: %s', (field, value, expected) => {
  const customer = { acFieldSa: 'da', acFieldSb: null, anDaysForPayment: 30 };
  expect(needsSSCC(customer, settings(field, value))).toBe(expected);
});

test('a new pallet knows where it goes', () => {
  const customer = { acSubject: 'K00012', acPostNavigation: { acRegion: 'ISTRA' } } as Customer;
  // Without a user the code has no prefix, and noon alone gives 'I0'. The userId is then
  // undefined, which toEqual treats as absent.
  expect(newPallet(undefined, customer, '385601234500000012', new Date(2026, 2, 5, 12))).toEqual({
    shortCode: 'I0',
    ssccCode: '385601234500000012',
    createdAt: '2026-03-05T12:00:00.000',
    acRegion: 'ISTRA',
    acSubject: 'K00012',
  });
});
