/*
 * Checks that searches for people, contacts, talents, colleagues and jobs treat different typings
 * of an accented or apostrophed name as equal. Names and cities are written straight into the
 * database and the company publishes a job; then each search in `searches` runs with every
 * spelling, and its JSON is scanned for the stored name. A query with another surname shows that
 * the searches still tell names apart.
 */
import { expect, it } from 'vitest';
import { openPeople } from './domain/posts/people.fixtures.ts';
import { careers } from './seed/jobs/careers.ts';
import { publicationOf } from './seed/jobs/demoJob.ts';

it('finds names and places in every search, however their accents and apostrophes are typed', async () => {
  const { befriend, clock, db, person } = await openPeople();
  const [luca, sara] = [await person('luca'), await person('sara')];
  const company = await person('giulia', 'ferrerolegno');
  befriend(luca, sara);
  await sara.act('manage_radar_preferences', { action: 'update', participation: 'active' });
  // The stored texts mix the curly ’ with the straight ', so folding only what is typed would not
  // be enough to match them.
  db.update('worker', sara.party.id, { full_name: 'Niccolò D’Amico', city: "L'Aquila, Abruzzo" });
  db.update('company', company.party.id, { name: "Falegnameria D'Amico" });
  const [joiner] = careers;
  const { location: _elsewhere, ...job } = publicationOf(db, clock.ms(), joiner!)!;
  const published = await company.act('create_job_request', { ...job, location: 'L’Aquila' });
  expect(published).toHaveProperty('job.id');

  const path = { opportunity_scope: 'career' };
  const searches: Record<string, (query: string) => Promise<unknown>> = {
    people: (query) => luca.act('search_public_identities', { ...path, query }),
    network: (search) => luca.act('get_context_network', { search }),
    talents: (search) => company.act('get_company_radar_data', { ...path, search }),
    colleagues: (query) =>
      company.call('manage_company_members', {
        ...{ companyId: company.party.id, action: 'search_users', query },
      }),
  };
  const byName = [
    'Niccolò D’Amico',
    "d'amico",
    'D`AMICO',
    "D' Amico",
    'amico niccolo',
    "NICCOLO' ",
  ];
  for (const [name, search] of Object.entries(searches)) {
    for (const typed of byName) {
      // Search and spelling stand in both arrays so that a failure shows which search missed which
      // typing.
      expect([name, typed, JSON.stringify(await search(typed))]).toEqual([
        ...[name, typed, expect.stringContaining('Niccolò D’Amico')],
      ]);
    }
    // The first name fits and the surname does not, so a search content with one matching word
    // would fail here.
    expect(JSON.stringify(await search("niccolo d'amato"))).not.toContain('Niccolò');
  }

  const jobs = async (filters: object) =>
    JSON.stringify(await luca.act('get_explore_jobs', { ...path, ...filters }));
  for (const typed of ['L’Aquila', "l'aquila", ' AQUILA', 'l´aquila']) {
    expect(await jobs({ location: typed })).toContain(published.job.id);
    expect(await jobs({ search: typed })).toContain(published.job.id);
    expect(JSON.stringify(await searches.people!(typed))).toContain('Niccolò D’Amico');
  }
  expect(await jobs({ search: 'D’Amico' })).toContain(published.job.id);
  expect(await jobs({ search: 'D’Amato' })).not.toContain(published.job.id);
});
