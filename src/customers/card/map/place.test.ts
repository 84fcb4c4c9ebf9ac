/*
 * Checks when a customer's saved place counts for the present address, and how the link to it is
 * written. Each row runs its steps, which write or clear the note in the preferences, and then
 * reads the place of a customer with the row's changes.
 */
import { expect, test } from 'vitest';
import { mapsLink, savedPlace, tieToAddress, untie } from './place.ts';

/**
 * The whole number 45 must come out as 45.0 in the link.
 */
const place = { latitude: 45, longitude: 13.6381 };
const customer = { acSubject: 'K1', anLatitude: 45, anLongitude: 13.6381, acAddress: 'Ilica 119', acPost: null, acPostNavigation: null };
const moved = { acAddress: 'Ilica 119 A' };
const changeAddress = () => tieToAddress(customer);
const savePlace = () => untie('K1');

test.each([
  ['is there', [], {}, place],
  ['is there when the new address was refused', [changeAddress], {}, place],
  ['is gone after they have moved', [changeAddress], moved, undefined],
  [
    'is there after they have moved, once another one was saved',
    [changeAddress],
    { ...moved, anLongitude: 14 },
    { ...place, longitude: 14 },
  ],
  ['is there after they have moved, once the same one was saved again', [changeAddress, savePlace], moved, place],
  ["isn't there without both coordinates", [], { anLongitude: null }, undefined],
])("a customer's place %s", (_, steps, changes, expected) => {
  // The note outlives a row, so each one starts by clearing it.
  savePlace();
  for (const step of steps) step();
  expect(savedPlace({ ...customer, ...changes })).toEqual(expected);
  // Notes are kept by code: K2 has the same point and the new address, but no note of K1 touches
  // it.
  expect(savedPlace({ ...customer, ...moved, acSubject: 'K2' })).toEqual(place);
});

test('directions lead to the place', () => {
  const link = 'https://www.google.com/maps/dir/?api=1&destination=45.0,13.6381';
  expect([mapsLink(place), mapsLink(place, true)]).toEqual([link, `${link}&dir_action=navigate&travelmode=driving`]);
});
