/*
 * Draws a Leaflet map with one pin into a plain div. An effect loads the library, builds the map
 * and keeps it in a ref, which the parent's center call and the resize observer read later. New
 * coordinates or a change of isStill remove the map and build another; if loading or drawing
 * fails, a text appears below.
 */
import type { Map as LeafletMap } from 'leaflet';
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import type { Place } from '../../../device/place/geocoder.ts';
import { reportError } from '../../../reports/reports.ts';
import { byKey } from '../../../text/texts.ts';
import css from './MapView.module.css';

export interface MapController {
  /** Back to the place, whatever the user looks at. */
  center: () => void;
}

interface MapViewProps {
  place: Place;
  /** Only a picture: it can't be moved. */
  isStill?: boolean;
  ref?: Ref<MapController>;
}

const zoom = 15;
const tiles = 'https://tile.openstreetmap.org/{z}/{x}/{y}.png';
/** The makers of these maps want to be named. The link leaves the app where it is. */
const attribution = '© <a href="https://www.openstreetmap.org/copyright" target="_blank" rel="noopener">OpenStreetMap</a>';
const pin =
  '<svg viewBox="0 0 24 24" width="30" height="30"><path d="M12 2a7 7 0 0 0-7 7c0 5.3 7 13 7 13s7-7.7 7-13a7 7 0 0 0-7-7m0 9.5a2.5 2.5 0 1 1 0-5 2.5 2.5 0 0 1 0 5"/></svg>';

/** A map with a pin at the place. Its program is loaded with the first one. */
export function MapView({ place: { latitude, longitude }, isStill, ref }: MapViewProps) {
  const element = useRef<HTMLDivElement>(null);
  const map = useRef<LeafletMap>(undefined);
  const [isMissing, setMissing] = useState(false);
  // The ref is read at the moment of the call, so centering does nothing while the library is
  // still loading.
  useImperativeHandle(ref, () => ({ center: () => map.current?.setView([latitude, longitude], zoom) }), [latitude, longitude]);

  useEffect(() => {
    let isGone = false;
    const draw = async () => {
      const [{ default: leaflet }] = await Promise.all([import('leaflet'), import('leaflet/dist/leaflet.css')]);
      // The cleanup may have run during the import. A map drawn after it would never be removed,
      // and after a change of place it would occupy the element that the next map needs.
      if (isGone || !element.current) return;
      const still = {
        dragging: false,
        touchZoom: false,
        scrollWheelZoom: false,
        doubleClickZoom: false,
        boxZoom: false,
        keyboard: false,
        zoomControl: false,
      };
      // The spread comes last to win over Leaflet's defaults, and adds nothing unless isStill is
      // true.
      const drawn = leaflet.map(element.current, { center: [latitude, longitude], zoom, ...(isStill && still) });
      map.current = drawn;
      drawn.attributionControl.setPrefix(false);
      leaflet.tileLayer(tiles, { maxZoom: 19, attribution }).addTo(drawn);
      const icon = leaflet.divIcon({ html: pin, className: css.pin, iconSize: [30, 30] });
      leaflet.marker([latitude, longitude], { icon, interactive: false, keyboard: false }).addTo(drawn);
    };
    draw().catch((error) => {
      reportError(error);
      setMissing(true);
    });
    // Leaflet remembers the size of its container, so a resize has to be told to it. The first
    // calls may come before there is a map.
    const observer = new ResizeObserver(() => map.current?.invalidateSize());
    if (element.current) observer.observe(element.current);
    // The flag stops a map that is still loading, and remove takes away one already drawn.
    return () => {
      isGone = true;
      observer.disconnect();
      map.current?.remove();
      map.current = undefined;
    };
  }, [latitude, longitude, isStill]);

  return (
    <div className={css.place}>
      <div ref={element} className={css.map} />
      {isMissing && <p>{byKey('part_of_app_not_loaded')}</p>}
    </div>
  );
}
