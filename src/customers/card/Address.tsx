import { geocoder, type Place } from '../../device/place/geocoder.ts';
import { dprint } from '../../reports/log.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { pressable } from '../../ui/pressable.ts';
import { SettingsTitleAndSubtitle, SettingsTitleAndSubtitleButton } from '../../ui/rows/settings.tsx';
import { oneLineAddress } from '../address.ts';
import type { Customer } from '../customer.ts';
import css from './card.module.css';
import { MapView } from './map/MapView.tsx';
import { savedPlace } from './map/place.ts';

interface PlaceProps {
  customer: Customer;
  /** Shows a place on the large map; with the address for which it was found, if nobody has saved it yet. */
  onShow: (place: Place, guessedFrom?: string) => unknown;
}

interface AddressProps extends PlaceProps {
  /** The customer is known as the server has them, and so is their place. */
  isWhole: boolean;
}

/** The customer's address. As long as nobody has saved where that is, a tap finds it. */
export function Address({ customer, isWhole, onShow }: AddressProps) {
  const address = oneLineAddress(customer);
  const row = { title: address || ' - ', subtitle: byKey('address'), 'data-testid': 'customer_address' };
  if (!isWhole || savedPlace(customer)) return <SettingsTitleAndSubtitle {...row} />;
  const find = async () => {
    const isHere = stayingHere();
    try {
      const [place] = await withOverlay(() => geocoder.find(address));
      if (!isHere()) return;
      if (place) await onShow(place, address);
      else await showError(byKey('notFoundGeolocationByGeocoding'));
    } catch (error) {
      dprint('Address not looked up', error);
      if (isHere()) await showError(byKey('errorFetchingGeolocationByGeocoding'));
    }
  };
  return <SettingsTitleAndSubtitleButton {...row} onClick={find} />;
}

/** A small map, which opens the large one. */
export function LocationPreview({ customer, onShow }: PlaceProps) {
  const place = savedPlace(customer);
  if (!place) return null;
  return (
    <div className={css.preview} data-testid="customer_location" title={byKey('map')} {...pressable(() => onShow(place))}>
      <MapView place={place} isStill />
    </div>
  );
}
