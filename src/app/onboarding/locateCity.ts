import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { isRecord } from '#core/data/guards.ts';

const placeNames = ['city', 'town', 'village', 'municipality', 'hamlet', 'county'];
const regionNames = ['state', 'region'];

/** "Torino, Piemonte" from what a reverse geocoder says; empty when it names no place. */
export function formatReversePlace(reply: unknown): string {
  const address = isRecord(reply) && isRecord(reply.address) ? reply.address : {};
  const first = (names: string[]) =>
    names.map((name) => address[name]).find((place) => place && typeof place === 'string');
  const place = first(placeNames);
  return place ? [place, first(regionNames)].filter(Boolean).join(', ') : '';
}

/** Builds without a geocoder cannot turn a position into a city. */
export const canLocateCity = Boolean(buildEnvironment.REVERSE_GEOCODING_URL);

/** The city where the device is; what goes wrong is told in the error's message. */
export async function locateCity(): Promise<string> {
  if (!navigator.geolocation) throw new Error('Geolocalizzazione non disponibile');
  const { coords } = await new Promise<GeolocationPosition>((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      resolve,
      () => reject(new Error('Non riesco a leggere la posizione. Inserisci la città manualmente.')),
      { enableHighAccuracy: false, timeout: 10_000, maximumAge: 600_000 },
    );
  });
  const query = new URLSearchParams({
    format: 'jsonv2',
    lat: String(coords.latitude),
    lon: String(coords.longitude),
    'accept-language': 'it',
  });
  let city: string;
  try {
    const address = `${buildEnvironment.REVERSE_GEOCODING_URL}/reverse?${query}`;
    const reply = await fetch(address, { signal: AbortSignal.timeout(10_000) });
    city = formatReversePlace(await reply.json());
  } catch (error) {
    console.warn('Reverse geocode failed:', error);
    throw new Error('Posizione letta, ma non riesco a convertirla in città.', { cause: error });
  }
  if (city) return city;
  throw new Error('Posizione letta, ma città non riconosciuta. Inseriscila manualmente.');
}
