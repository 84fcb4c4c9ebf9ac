import type { Place } from '../../../device/place/geocoder.ts';
import { preferences } from '../../../storage/small/preferences.ts';
import type { Customer } from '../../customer.ts';
import { codeOf } from '../record.ts';

type Placed = Pick<Customer, 'acSubject' | 'anLatitude' | 'anLongitude'>;

const textOf = ({ anLatitude, anLongitude }: Placed) => `${anLatitude},${anLongitude}`;

/** The customer's place, if anybody has saved it. */
export function savedPlace(customer: Placed): Place | undefined {
  const { anLatitude: latitude, anLongitude: longitude } = customer;
  if (latitude == null || longitude == null || preferences.get('outdatedPlaces')?.[codeOf(customer)] === textOf(customer)) return;
  return { latitude, longitude };
}

/**
 * Marks the saved place as outdated, after the address has changed: the server keeps it until somebody saves another, and nobody shall drive there.
 */
export const forgetPlace = (customer: Placed) =>
  preferences.set('outdatedPlaces', { ...preferences.get('outdatedPlaces'), [codeOf(customer)]: textOf(customer) });

/** With a point also where there is no fraction. */
const degrees = (value: number) => (Number.isInteger(value) ? value.toFixed(1) : String(value));

/** Shows a place in the maps that people have on their devices; `isOnTheWay` begins to lead there at once. */
export function mapsLink({ latitude, longitude }: Place, isOnTheWay = false): string {
  const link = `https://www.google.com/maps/dir/?api=1&destination=${degrees(latitude)},${degrees(longitude)}`;
  return isOnTheWay ? `${link}&dir_action=navigate&travelmode=driving` : link;
}
