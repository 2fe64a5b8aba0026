/*
 * Tests place search through the client's own facade and adapter against a test backend, and the
 * nearest town by calling the domain function directly.
 */
import { expect, it } from 'vitest';
import {
  createLocationSearchAdapter,
  createLocationSearchFacade,
} from '../../src/backend/locationSearch.adapter.ts';
import { nearestPlace } from '../domain/places.ts';
import { openTestBackend } from '../testing.ts';

it('finds places by any part of their name, the larger first', async () => {
  const { auth, clientFor, db } = await openTestBackend();
  const { search } = createLocationSearchFacade(
    createLocationSearchAdapter(await clientFor('sara')),
  );
  const { id: accountId } = auth.byEmail('sara@example.com')!;
  const worker = db.get<{ id: string }>('SELECT id FROM worker WHERE account_id = ?', accountId)!;
  // The search acts in a context, so the scope needs the worker that belongs to the signed-in
  // account.
  const scope = { accountId, contextType: 'worker', contextId: worker.id } as const;
  const labels = async (query: string) =>
    (await search({ query, scope })).items.map(({ label }) => label);
  // Only the first two are compared, because other names may contain the same letters.
  expect((await labels('Mil')).slice(0, 2)).toEqual([
    'Milano (MI), Lombardia',
    'Milazzo (ME), Sicilia',
  ]);
  // Neither the small initial nor the missing accent may prevent the match.
  expect(await labels('forli')).toEqual(['Forlì (FC), Emilia-Romagna']);
  expect(await labels('Atlantide')).toEqual([]);
});

it('names the town at a position, and none at sea', () => {
  expect(nearestPlace(45.07, 7.68)).toMatchObject({ name: 'Torino', region: 'Piemonte' });
  // This point lies in the Tyrrhenian Sea, so the nearest town must not be given at any distance.
  expect(nearestPlace(40, 12)).toBeNull();
});
