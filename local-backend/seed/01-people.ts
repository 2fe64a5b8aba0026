import { hashPassword } from '../core/signing.ts';
import { addMember, createCompany } from '../domain/spaces.ts';
import { companies, workers } from './people.ts';
import { defineSeed } from './world.ts';

export default defineSeed(async ({ as, backend, daysAgo }) => {
  const { auth, command, db } = backend;
  const password = hashPassword(process.env.DEMO_PASSWORD ?? 'quillorant-demo');

  for (const [index, worker] of workers.entries()) {
    const { login, name, alias, city, headline, mode } = worker;
    daysAgo(140 - index * 7, '09:20');
    const role = login === 'admin' ? 'admin' : undefined;
    auth.createAccount(`${login}@example.com`, password, true, role);
    const { context_id } = await as(login).call('create_initial_onboarding_profile', {
      type: 'worker',
      name,
      city,
      alias,
      imageUrl: null,
      initialIntent: 'home',
      professional_mode: mode,
    });
    db.update('worker', String(context_id), { headline });
  }

  for (const [index, { owner, team, ...space }] of companies.entries()) {
    daysAgo(60 - index * 5, '11:05');
    command((tools) => {
      const id = createCompany(tools, as(owner).accountId, space);
      for (const [login, role] of Object.entries(team)) {
        addMember(tools, id, as(login).accountId, role);
      }
    });
  }

  daysAgo(0, '08:00');
  auth.createAccount('nuovo@example.com', password, true);
});
