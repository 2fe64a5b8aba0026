/*
 * Tests the alias procedures through the client's own adapter, once without a login and once
 * signed in. The cases turn on who asks: a hidden worker is found only by accounts, and a taken
 * alias is free only to its owner.
 */
import { expect, it } from 'vitest';
import { createAliasAdapter } from '../../../src/backend/alias.adapter.ts';
import { openTestBackend } from '../../testing.ts';

it('tells anybody whom an alias names, unless they keep to themselves', async () => {
  const { clientFor, db } = await openTestBackend();
  const { resolvePublic } = createAliasAdapter(await clientFor());
  const found = { ok: true, alias: 'giulia.ferrero', context_type: 'worker' };
  // The leading @ and the capitals don't matter, and the answer gives the alias in its stored
  // form.
  expect(await resolvePublic({ alias: '@Giulia.Ferrero' })).toMatchObject(found);
  await expect(resolvePublic({ alias: 'nessuno' })).rejects.toMatchObject({ status: 404 });

  // Hides the worker from the public. To somebody without an account the alias then looks as if it
  // didn't exist, while the signed-in caller below still resolves it.
  db.run("UPDATE worker SET is_public = 0 WHERE full_name = 'Giulia Ferrero'");
  await expect(resolvePublic({ alias: 'giulia.ferrero' })).rejects.toMatchObject({ status: 404 });
  const { resolvePublic: askAsMarco } = createAliasAdapter(await clientFor('marco'));
  expect(await askAsMarco({ alias: 'giulia.ferrero' })).toMatchObject(found);
});

it('says whether an alias is free, and lets its owner keep it', async () => {
  const { clientFor } = await openTestBackend();
  const { checkAvailability, getWorkerStatus, resolvePublic } = createAliasAdapter(
    await clientFor('giulia'),
  );
  const alias = 'giulia.ferrero';
  const { context_id } = (await resolvePublic({ alias })) as { context_id: string };
  const taken = { available: false, valid: true, errorType: 'taken' };
  expect(await checkAvailability({ alias: 'nuova.idea' })).toMatchObject({ available: true });
  // Two dots in a row break the form of an alias, which is reported as invalid and not as taken.
  expect(await checkAvailability({ alias: 'doppio..punto' })).toMatchObject({ valid: false });
  expect(await checkAvailability({ alias })).toMatchObject(taken);
  const own = { workerProfileId: context_id };
  expect(await checkAvailability({ alias, exclude: own })).toMatchObject({ available: true });
  expect(await getWorkerStatus({ context_id })).toMatchObject({ alias });
  const { checkAvailability: askAsMarco } = createAliasAdapter(await clientFor('marco'));
  // Naming somebody else's profile as the exception has no effect: the exclusion counts only for a
  // context that the caller owns.
  expect(await askAsMarco({ alias, exclude: own })).toMatchObject(taken);
});
