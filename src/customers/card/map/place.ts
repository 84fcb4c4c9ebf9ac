import type { Place } from '../../../device/place/geocoder.ts';
import { preferences } from '../../../storage/small/preferences.ts';
import { oneLineAddress } from '../../address.ts';
import type { Customer } from '../../customer.ts';
import { codeOf } from '../record.ts';

type Placed = Pick<Customer, 'acSubject' | 'anLatitude' | 'anLongitude' | 'acAddress' | 'acPost' | 'acPostNavigation'>;

const textOf = ({ anLatitude, anLongitude }: Placed) => `${anLatitude},${anLongitude}`;

/** The customer's place, if anybody has saved it for the present address. */
export function savedPlace(customer: Placed): Place | undefined {
  const { anLatitude: latitude, anLongitude: longitude } = customer;
  if (latitude == null || longitude == null) return;
  const [place, address] = preferences.get('outdatedPlaces')?.[codeOf(customer)]?.split('\n') ?? [];
  return place === textOf(customer) && address !== oneLineAddress(customer) ? undefined : { latitude, longitude };
}

/**
 * Notes to which address the customer's place belongs, before another one is saved: the server keeps the place until somebody saves a new one, and
 * nobody shall drive there.
 */
export function tieToAddress(customer: Placed) {
  if (savedPlace(customer)) note(codeOf(customer), `${textOf(customer)}\n${oneLineAddress(customer)}`);
}

/** A place that the user has just saved belongs to the present address, also when it is the same point as before. */
export const untie = (code: string) => note(code, undefined);

const note = (code: string, place: string | undefined) =>
  preferences.set('outdatedPlaces', { ...preferences.get('outdatedPlaces'), [code]: place });

/** With a point also where there is no fraction. */
const degrees = (value: number) => (Number.isInteger(value) ? value.toFixed(1) : String(value));

/** Shows a place in the maps that people have on their devices; `isOnTheWay` begins to lead there at once. */
export function mapsLink({ latitude, longitude }: Place, isOnTheWay = false): string {
  const link = `https://www.google.com/maps/dir/?api=1&destination=${degrees(latitude)},${degrees(longitude)}`;
  return isOnTheWay ? `${link}&dir_action=navigate&travelmode=driving` : link;
}
