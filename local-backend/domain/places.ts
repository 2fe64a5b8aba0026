/*
 * Loads the towns from a CSV when the module is first imported, adds to each its region, and
 * answers from memory: which region an address names, which towns match a query, which one lies
 * nearest to a position. The file's order, most populous first, carries through to search results
 * and decides between towns of the same name.
 */
import { readFileSync } from 'node:fs';
import { plain } from '#core/data/plain.ts';

interface Place {
  name: string;
  /** Its two letters. */
  province: string;
  region: string;
  latitude: number;
  longitude: number;
}

const provinces: Record<string, string> = {
  Piemonte: 'TO VC NO CN AT AL BI VB',
  "Valle d'Aosta": 'AO',
  Lombardia: 'VA CO SO MI BG BS PV CR MN LC LO MB',
  'Trentino-Alto Adige': 'BZ TN',
  Veneto: 'VR VI BL TV VE PD RO',
  'Friuli-Venezia Giulia': 'UD GO TS PN',
  Liguria: 'IM SV GE SP',
  'Emilia-Romagna': 'PC PR RE MO BO FE RA FC RN',
  Toscana: 'MS LU PT FI LI PI AR SI GR PO',
  Umbria: 'PG TR',
  Marche: 'PU AN MC AP FM',
  Lazio: 'VT RI RM LT FR',
  Abruzzo: 'AQ TE PE CH',
  Molise: 'CB IS',
  Campania: 'CE BN NA AV SA',
  Puglia: 'FG BA TA BR LE BT',
  Basilicata: 'PZ MT',
  Calabria: 'CS CZ RC KR VV',
  Sicilia: 'TP PA ME AG CL EN CT RG SR',
  Sardegna: 'SS NU CA OR SU',
};
/**
 * Turns the table round: 'PG TR' under Umbria becomes PG → Umbria and TR → Umbria.
 */
const regionOfProvince = new Map(
  Object.entries(provinces).flatMap(([region, codes]) =>
    codes.split(' ').map((code) => [code, region] as const),
  ),
);

/** Provincial capitals and larger towns, the most populous first. From GeoNames (CC BY 4.0). */
const places: readonly Place[] = readFileSync(new URL('places.csv', import.meta.url), 'utf8')
  .trimEnd()
  .split('\n')
  .map((line) => {
    // A plain split without quoting, so a name in the file must not contain a comma.
    const [name, province, latitude, longitude] = line.split(',') as [
      string,
      string,
      string,
      string,
    ];
    const region = regionOfProvince.get(province)!;
    return { name, province, region, latitude: Number(latitude), longitude: Number(longitude) };
  });

/**
 * A Map keeps the last value set for a key, so going through the list backwards lets the most
 * populous of several towns with one name win.
 */
const regions = new Map(places.toReversed().map(({ name, region }) => [plain(name), region]));

/** That of the first town which an address names, so that a region finds what lies in it. */
export const regionOf = (address: string | null | undefined) =>
  plain(address ?? '')
    .split(/[,(]/)
    .map((part) => regions.get(part.trim()))
    .find((region) => region !== undefined) ?? '';

export function searchPlaces(query: string, limit: number): Place[] {
  const wanted = plain(query.trim());
  // Names that begin with the query come first, then those that hold it anywhere in name or
  // region. Both filters return the same objects, so the Set drops a town found twice. An empty
  // query matches everything and gives the first `limit` towns.
  const starts = places.filter(({ name }) => plain(name).startsWith(wanted));
  const holds = places.filter((place) => labelOf(place).includes(wanted));
  return [...new Set([...starts, ...holds])].slice(0, limit);
}

const labelOf = ({ name, region }: Place) => plain(`${name}, ${region}`);

/** The place nearest to a position, if one lies within 40 km. */
export function nearestPlace(latitude: number, longitude: number): Place | null {
  // A degree of longitude shrinks with the cosine of the latitude: about 111 km at the equator, 78
  // km at 45°.
  const eastward = Math.cos((latitude * Math.PI) / 180);
  const distance = (place: Place) =>
    111 * Math.hypot(place.latitude - latitude, (place.longitude - longitude) * eastward);
  const nearest = places.reduce((best, place) => (distance(place) < distance(best) ? place : best));
  return distance(nearest) < 40 ? nearest : null;
}
