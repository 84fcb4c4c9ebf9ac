import { expect, test } from 'vitest';
import { forgetPlace, mapsLink, savedPlace } from './place.ts';

test('a customer with a new address has no place until another one is saved', () => {
  const customer = { acSubject: 'K1', anLatitude: 45, anLongitude: 13.6381 };
  expect(savedPlace(customer)).toEqual({ latitude: 45, longitude: 13.6381 });
  forgetPlace(customer);
  expect([savedPlace(customer), savedPlace({ ...customer, acSubject: 'K2' })]).toEqual([undefined, { latitude: 45, longitude: 13.6381 }]);
  expect(savedPlace({ ...customer, anLongitude: 14 })).toEqual({ latitude: 45, longitude: 14 });
  expect(savedPlace({ ...customer, anLongitude: null })).toBeUndefined();
});

test('directions lead to the place', () => {
  const place = { latitude: 45, longitude: 13.6381 };
  const link = 'https://www.google.com/maps/dir/?api=1&destination=45.0,13.6381';
  expect([mapsLink(place), mapsLink(place, true)]).toEqual([link, `${link}&dir_action=navigate&travelmode=driving`]);
});
