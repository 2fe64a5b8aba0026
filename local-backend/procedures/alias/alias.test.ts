import { expect, it } from 'vitest';
import { createAliasAdapter } from '../../../src/backend/alias.adapter.ts';
import { openTestBackend } from '../../testing.ts';

it('tells anybody whom an alias names, unless they keep to themselves', async () => {
  const { clientFor, db } = await openTestBackend();
  const { resolvePublic } = createAliasAdapter(await clientFor());
  const found = { ok: true, alias: 'giulia.ferrero', context_type: 'worker' };
  expect(await resolvePublic({ alias: '@Giulia.Ferrero' })).toMatchObject(found);
  await expect(resolvePublic({ alias: 'nessuno' })).rejects.toMatchObject({ status: 404 });

  db.run("UPDATE worker SET is_public = 0 WHERE full_name = 'Giulia Ferrero'");
  await expect(resolvePublic({ alias: 'giulia.ferrero' })).rejects.toMatchObject({ status: 404 });
  const { resolvePublic: askAsMarco } = createAliasAdapter(await clientFor('marco'));
  expect(await askAsMarco({ alias: 'giulia.ferrero' })).toMatchObject(found);
});
