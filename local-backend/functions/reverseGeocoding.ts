/*
 * Turns a latitude and longitude into the nearest town with its province and region.
 */
import { exact, having, text } from '#core/data/exact.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { nearestPlace } from '../domain/places.ts';

/**
 * Coordinates come as text, and the pattern lets through only what `Number` reads as a plain
 * decimal: `-7.5` passes, while `.5`, `+7` and `1e3` do not.
 */
const position = having({
  lat: text(1, 30, /^-?\d+(\.\d+)?$/),
  lon: text(1, 30, /^-?\d+(\.\d+)?$/),
});

/** The town at a position, as public geocoders tell it. */
export default defineFunction({
  name: 'geocoding/reverse',
  actor: 'anyone',
  accepts: position,
  check: exact({ address: exact({ city: text(1), county: text(2), state: text(1) }) }),
  handler({ payload }) {
    const place =
      nearestPlace(Number(payload.lat), Number(payload.lon)) ?? refuse(404, 'place_unknown');
    return { address: { city: place.name, county: place.province, state: place.region } };
  },
});
