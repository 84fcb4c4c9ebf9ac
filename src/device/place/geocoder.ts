/** In degrees. */
export interface Place {
  latitude: number;
  longitude: number;
}

/**
 * Finds where an address is; the likeliest place comes first. A browser has no service for that, so OpenStreetMap's search answers: it wants to
 * be asked rarely, only when a user does so. The shell puts the platform's own here.
 */
export const geocoder: { find: (address: string) => Promise<Place[]> } = { find: askOpenStreetMap };

/** In milliseconds. */
const patience = 15_000;

async function askOpenStreetMap(address: string): Promise<Place[]> {
  if (!address.trim()) return [];
  const question = new URLSearchParams({ q: address, format: 'jsonv2', limit: '1', 'accept-language': 'hr' });
  const answer = await fetch(`https://nominatim.openstreetmap.org/search?${question}`, { signal: AbortSignal.timeout(patience) });
  if (!answer.ok) throw new Error(`The address search answered ${answer.status}`);
  const found: { lat: string; lon: string }[] = await answer.json();
  return found.map(({ lat, lon }) => ({ latitude: Number(lat), longitude: Number(lon) }));
}
