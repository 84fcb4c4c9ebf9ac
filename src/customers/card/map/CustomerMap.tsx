/*
 * Shows a place on a map, with buttons that open it in the maps outside the app. When the place
 * was only guessed from an address, a strip names that address, and whoever may save gets a button
 * that keeps the point for the customer. A refusal, a customer who can't be loaded or a changed
 * address ends the saving before anything is sent.
 */
import CenterIcon from '@mui/icons-material/MyLocation';
import Button from '@mui/material/Button';
import { useRef } from 'react';
import { openOutside } from '../../../device/browser.ts';
import type { Place } from '../../../device/place/geocoder.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialButton } from '../../../ui/buttons.tsx';
import { confirm, showError, showToast } from '../../../ui/dialogs/messages.tsx';
import { PageFrame } from '../../../ui/frames/PageFrame.tsx';
import { oneLineAddress } from '../../address.ts';
import { UpdateSubjectGeolocationMutation } from '../card.generated.ts';
import { changeCustomer } from '../editing/changeCustomer.ts';
import { latestCustomer } from '../useCustomer.ts';
import css from './CustomerMap.module.css';
import { type MapController, MapView } from './MapView.tsx';
import { mapsLink, untie } from './place.ts';

interface CustomerMapProps {
  /** The customer's code. */
  code: string;
  place: Place;
  /** The address for which the place was found; nobody has saved it yet. */
  guessedFrom?: string;
  /**
   * Without it a guess is still shown, but not the button that saves it.
   */
  canSave: boolean;
  onSaved: () => unknown;
}

/** A customer's place on the map, and the way there. */
export function CustomerMap({ code, place, guessedFrom, canSave, onSaved }: CustomerMapProps) {
  const map = useRef<MapController>(null);
  const save = async () => {
    if (!(await confirm(byKey('doYouWantToSaveGuessedLocation')))) return;
    const latest = await latestCustomer(code);
    if (!latest) return;
    // The guess holds only for the address it was made from. If that was changed meanwhile, saving
    // would put the customer at a point found for the old one.
    if (oneLineAddress(latest) !== guessedFrom) return void (await showError(byKey('address_has_changed')));
    const found = { anLatitude: place.latitude, anLongitude: place.longitude };
    const isDone = await changeCustomer(code, UpdateSubjectGeolocationMutation, { acSubject: code, ...found }, () => (customer) => ({
      ...customer,
      ...found,
    }));
    if (!isDone) return;
    // A note may still tie this very point to an earlier address, and savedPlace would go on
    // hiding it. This has to follow a successful save: dropped sooner, the note would be missing
    // after a failed one, and the outdated place would show again.
    untie(code);
    showToast(byKey('succesfully_saved'));
    onSaved();
  };
  const openMaps = (isOnTheWay: boolean) => openOutside(mapsLink(place, isOnTheWay)) || showError(byKey('could_not_open_map'));
  return (
    <PageFrame
      wide
      data-testid="customer_map"
      title={byKey('map')}
      actions={
        <div className={css.ways}>
          <Button onClick={() => openMaps(false)}>{byKey('Prikaži na mapi')}</Button>
          <Button variant="contained" onClick={() => openMaps(true)}>
            {byKey('Navigacija')}
          </Button>
        </div>
      }
      strip={guessedFrom && <p className={css.guess}>{byKey('guessedGeolocationByGeocoding', guessedFrom)}</p>}
      bottom={
        <>
          {guessedFrom && canSave && <BigMaterialButton text={byKey('guessedLocationIsCorrectSaveIt')} color="success" onClick={save} />}
          <BigMaterialButton text={byKey('center_map')} icon={<CenterIcon />} onClick={() => map.current?.center()} />
        </>
      }
    >
      <div className={css.map}>
        <MapView ref={map} place={place} />
      </div>
    </PageFrame>
  );
}
