/*
 * Creates the demo accounts, gives the workers their profiles and founds the companies with their
 * teams. Workers come first, because the companies name their owner and members by login. The
 * clock is set back before each sign-up, so the records carry staggered dates. Pictures are added
 * once the worker or company has an id, since that id is part of the name under which they are
 * kept.
 */
import { readFileSync } from 'node:fs';
import { hashPassword } from '../core/signing.ts';
import { newId, type Tools } from '../core/tools.ts';
import { addMember, createCompany } from '../domain/spaces.ts';
import { companies, demoAccountId, workers } from './people.ts';
import { defineSeed } from './world.ts';

/** Stores a drawn picture as if its owner had sent it, and uses it for the worker or company. */
function addPicture({ media }: Tools, accountId: string, owner: string, name: string): string {
  const { id } = media.store({
    accountId,
    purpose: 'profile',
    requestId: newId(),
    bytes: readFileSync(new URL(`pictures/${name}.png`, import.meta.url)),
    types: ['image/png'],
    maxBytes: 1024 * 1024,
  });
  media.keep(owner, [id]);
  return id;
}

export default defineSeed(async ({ as, backend, daysAgo }) => {
  const { auth, command } = backend;
  // Hashed once, as the accounts share one password.
  const password = await hashPassword(process.env.DEMO_PASSWORD ?? 'quillorant-demo');

  // Seven days lie between sign-ups: the first worker joins 140 days ago, the second 133, the
  // third 126.
  for (const [index, { login, name, alias, city, headline, mode }] of workers.entries()) {
    daysAgo(140 - index * 7, '09:20');
    const role = login === 'admin' ? 'admin' : undefined;
    const accountId = demoAccountId(login);
    auth.createAccount(`${login}@example.com`, password, true, { role, id: accountId });
    const { context_id: id } = await as(login).call<{ context_id: string }>(
      'create_initial_onboarding_profile',
      {
        type: 'worker',
        name,
        city,
        alias,
        imageUrl: null,
        initialIntent: 'home',
        professional_mode: mode,
      },
    );
    command((tools) =>
      tools.db.update('worker', id, {
        headline,
        profile_image_asset_id: addPicture(tools, accountId, `worker-image:${id}`, login),
        cover_asset_id: addPicture(tools, accountId, `worker-cover:${id}`, `${login}.cover`),
      }),
    );
  }

  for (const [index, { owner, team, ...space }] of companies.entries()) {
    daysAgo(60 - index * 5, '11:05');
    // The company, its pictures and its team are written in one command. `id` is known only after
    // `createCompany`, so the pictures follow as an update.
    command((tools) => {
      const { accountId } = as(owner);
      const id = createCompany(tools, accountId, space);
      tools.db.update('company', id, {
        logo_asset_id: addPicture(tools, accountId, `company-logo:${id}`, space.alias),
        cover_asset_id: addPicture(tools, accountId, `company-cover:${id}`, `${space.alias}.cover`),
      });
      for (const [login, role] of Object.entries(team)) {
        addMember(tools, id, as(login).accountId, role);
      }
    });
  }

  daysAgo(0, '08:00');
  // Gets an account but, unlike the workers above, no onboarding profile.
  auth.createAccount('nuovo@example.com', password, true, { id: demoAccountId('nuovo') });
});
