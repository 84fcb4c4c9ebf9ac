/*
 * Checks how a work order's header turns into what its fields show, what is sent at start, save
 * and end, and which changes count as unsaved. Most cases share one saved work order and lay
 * different edits over it, so an edit wins and the rest comes from the server's copy. The last
 * cases take mileages and lists of workers as plain values.
 */
import { expect, test } from 'vitest';
import { customer } from '../../documents/drafts/testing.ts';
import { loadedWorkOrder, ofType, state } from '../editor/testing.ts';
import { endInput, headerEntries, mileageProblem, startInput, unsavedEntries, updateInput } from './header.ts';
import { areSameWorkers, hasEnteredWork, withTicks, withWorkerToggled } from './workers.ts';

const here = { longitude: 15.97, latitude: 45.8 };
/**
 * A counts as having entered work through the second row alone; B's blank acIdent doesn't count.
 */
const work = [{ acWorker: 'A' }, { acWorker: ' A ', acIdent: 'RAD' }, { acWorker: 'B', acIdent: ' ' }, {}];
const saved = loadedWorkOrder(
  { acNote: ' Kvar ', acContactPrsn: 'Iva', anFieldNA: 12.5, anFieldNB: 0, adDateDoc1: '2026-03-05T23:00:00Z' },
  { workSpec: work },
);

test('fields show what is saved, until somebody types', () => {
  const entries = headerEntries({ loadedWorkOrder: saved, edited: { contact: 'Ana' } });
  // The mileage 12.5 is shown rounded as 13, and a saved 0 as an empty field.
  expect(entries).toMatchObject({ note: 'Kvar', contact: 'Ana', startingMileage: '13', endingMileage: '', otherAcWorkers: ['A', 'B'] });
});

test('a header is saved with what was typed, and with the rest as it came', () => {
  // The unchanged start mileage goes back as 12.5, not as the 13 that its field shows.
  const update = updateInput({ loadedWorkOrder: saved, edited: { contact: ' Ana ', endingMileage: '20' } }, ofType());
  expect(update).toMatchObject({
    acKey: '2681000000001',
    acNote: 'Kvar',
    acContactPrsn: 'Ana',
    anFieldNA: 12.5,
    anFieldNB: 20,
    documentType: 81,
  });
  expect(update.acDoc1Date).toBe('2026-03-05T23:00:00.000Z');
  // An emptied mileage is sent as 0, since leaving it out would keep the old number.
  expect(updateInput({ loadedWorkOrder: saved, edited: { startingMileage: '' } }, ofType()).anFieldNA).toBe(0);
  expect(endInput({ loadedWorkOrder: saved, edited: {} }, here, Uint8Array.of(37))).toMatchObject({
    signature: [37],
    startingMileage: 12.5,
    location: here,
  });
});

test('a start tells who gets the work and who pays', () => {
  const start = { type: ofType(), location: here, uID: 'u1' };
  const selectedCustomer = customer({ acSubject: 'K1', acPayer: 'K2', anRebate: 5 });
  const begun = startInput(state({ selectedCustomer, edited: { otherAcWorkers: ['A'] } }), start);
  expect(begun).toMatchObject({
    buyer: { acSubject: 'K1', anRebate: 5 },
    buyerPayer: 'K2',
    documentType: '8100',
    uID: 'u1',
    otherAcWorkers: ['A'],
  });
  expect(begun).toMatchObject({ startingMileage: 0, endingMileage: 0 });
  // A chosen buyer goes before the customer's own payer, so K3 replaces K2.
  expect(startInput(state({ selectedCustomer, selectedBuyer: customer({ acSubject: 'K3' }) }), start).buyerPayer).toBe('K3');
});

test('what the server has by now isn’t unsaved any more', () => {
  // Only the contact differs once texts are trimmed, workers sorted and days formatted.
  const edited = { note: 'Kvar', contact: 'Ana', otherAcWorkers: ['B', 'A'], adDateDoc1: '2026-03-05T23:00:00.000Z' };
  expect(unsavedEntries(edited, saved)).toEqual({ contact: 'Ana' });
});

// The end comes first, then the start. A start that isn't a number is not compared.
test.each([
  ['', '', false],
  ['0', '', false],
  ['2147483646', '', false],
  ['2147483647', '', true],
  ['-1', '', true],
  ['abc', '', true],
  ['99', '100', true],
  ['100', '100', false],
  ['5', 'abc', false],
])('%o kilometres after %o are refused: %o', (end, start, isRefused) => expect(!!mileageProblem(end, start)).toBe(isRefused));

// The columns are from, chosen, expected and present, which equals from unless given. Present
// workers keep their order and spelling, so 'b ' stays and B isn't added again.
test.each([
  ['ticked', ['A'], ['A', 'B'], ['A', 'B']],
  ['unticked', ['A', 'B'], ['A'], ['A']],
  ['ticked, while a colleague adds a helper', ['A'], ['A', 'B'], ['A', 'H', 'B'], ['A', 'H']],
  ['unticked, while a colleague adds a helper', ['A', 'B'], ['A'], ['A', 'H'], ['A', 'B', 'H']],
  ['ticked by both', ['A'], ['A', 'B'], ['A', 'b '], ['A', 'b ']],
  ['left alone, while a colleague takes them out', ['A', 'B'], ['A', 'B', 'C'], ['A', 'C'], ['A']],
])('a worker is %s', (_, from, chosen, expected, present = from) => expect(withTicks(present, { from, chosen })).toEqual(expected));

test('workers are ticked, and those who have entered work stay', () => {
  // Both spellings go, because removal ignores case.
  expect(withWorkerToggled(['A', 'b', 'B'], 'b')).toEqual(['A']);
  expect(withWorkerToggled(['A'], 'B')).toEqual(['A', 'B']);
  expect([hasEnteredWork(saved, 'A'), hasEnteredWork(saved, 'B'), hasEnteredWork(undefined, 'A')]).toEqual([true, false, false]);
  // Lengths match in the second pair, but B is missing from the first list: both directions must
  // be compared.
  expect([areSameWorkers(['A', 'B'], ['B', 'A']), areSameWorkers(['A', 'A'], ['A', 'B'])]).toEqual([true, false]);
});
