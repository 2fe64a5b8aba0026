/*
 * Turns typed text of 3 to 160 characters into at most five place labels, for any role in the
 * context.
 */
import { exact, list, oneOf, text } from '#core/data/exact.ts';
import { defineFunction } from '../core/procedure.ts';
import { actingMembers } from '../domain/contexts.ts';
import { searchPlaces } from '../domain/places.ts';

const search = exact({ ...actingMembers, query: text(3, 160) });

export default defineFunction({
  name: 'location-search',
  actor: 'context',
  accepts: search,
  anyRole: true,
  check: exact({ success: oneOf(true), items: list(exact({ label: text(1, 200) }), 5) }),
  // The 5 given to the search must not exceed the 5 in `check`. A label reads like `Milano (MI),
  // Lombardia`.
  handler: ({ payload }) => ({
    success: true,
    items: searchPlaces(payload.query, 5).map(({ name, province, region }) => ({
      label: `${name} (${province}), ${region}`,
    })),
  }),
});
