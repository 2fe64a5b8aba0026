/*
 * Tests job search, saved jobs and saved searches through the client's own jobs adapter, against a
 * demo backend. openSearch gives each test a new backend with Sara and one known advert, the first
 * hit for 'falegname arredi'. Its person function signs somebody in and returns the adapter with
 * the fields that identify them. Tests write to the database directly to cancel a job, change a
 * role or erase a worker. A refused call is a rejected promise with a status.
 */
import { expect, it } from 'vitest';
import { createJobsAdapter } from '#features/jobs/adapter/jobs.adapter.ts';
import type { DiscoveryFilters } from '#features/jobs/discovery/discovery.records.ts';
import { hour } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';
import { careers } from '../../seed/jobs/careers.ts';
import { publicationOf } from '../../seed/jobs/demoJob.ts';

async function openSearch() {
  const backend = await openPeople();
  async function person(login: string, alias?: string) {
    const { client, acting, account } = await backend.person(login, alias);
    const jobs = createJobsAdapter(client);
    const me = { ...acting, expected_account_id: account.id };
    // The scope is 'career' unless a test gives another, because the filters are spread last.
    const find = (filters: Partial<DiscoveryFilters> & { limit?: number; job_id?: string }) =>
      jobs.explore({ ...me, opportunity_scope: 'career', ...filters });
    const searches = () => jobs.manageSavedSearches({ ...me, action: 'list', search_type: 'jobs' });
    return { jobs, me, find, searches };
  }
  const sara = await person('sara');
  // This advert belongs to ferrerolegno, so that company does not meet it in its own search.
  const joiner = (await sara.find({ search: 'falegname arredi' })).jobs[0]!;
  return { ...backend, person, sara, joiner };
}

it('finds parts of words without accents, kinds and companies, reads no operators, and follows an edit', async () => {
  const { sara, joiner, db } = await openSearch();
  const titles = async (search: string) =>
    (await sara.find({ search })).jobs.map(({ title }) => title);
  // Case and accents do not count, and a word may be cut short: COMUNITA finds comunità, and energ
  // finds energetica.
  expect(await titles('COMUNITA energ')).toEqual(['Consulente per una comunità energetica']);
  expect(await titles('ux designer')).toEqual(['UX designer per il sito di una biblioteca']);
  // None of the three words stands in this title, so they must match other things known about the
  // job.
  expect(await titles('lavoro junior marketing')).toEqual([
    'Stage in comunicazione e social media',
  ]);
  // One word comes from the company's name and the other from the job.
  expect(await titles('ferrero falegname')).toEqual([joiner.title]);
  expect(await titles('falegnami')).toEqual([joiner.title]);
  const near = async (location: string) =>
    (await sara.find({ location, search: 'falegname' })).jobs.map(({ title }) => title);
  expect([await near('Piemonte'), await near('Puglia')]).toEqual([[joiner.title], []]);
  // These hold signs that a full-text query could read as operators, and a NUL character. Each
  // must give an empty list, not an error and not a wider match.
  for (const odd of ['"falegname OR', 'fale* NOT(x)', 'abc\0def'])
    expect(await titles(odd)).toEqual([]);
  // The test updates only the row, so whatever the search reads must follow the edit by itself.
  db.update('job_request', joiner.id, { search_text: 'ebanista' });
  expect(await titles('ebanista')).toEqual([joiner.title]);
});

it('pages along a work path, and finds one’s own job only by its id', async () => {
  const { sara, person, joiner, db } = await openSearch();
  const asked = { ...sara.me, opportunity_scope: 'career', work_path: 'career', limit: 2 } as const;
  const { next_cursor: cursor } = await sara.jobs.explore(asked);
  const second = await sara.jobs.getWorkHub({ ...asked, cursor });
  // With pages of two, the second page is entries 2 and 3 of the whole list. The cursor from
  // explore is valid in getWorkHub too.
  expect(second.jobs).toEqual((await sara.find({ work_path: 'career' })).jobs.slice(2, 4));
  // A cursor belongs to the filters it was made with, so another work path refuses it.
  await expect(
    sara.jobs.explore({ ...asked, work_path: 'internship', cursor }),
  ).rejects.toMatchObject({ status: 400 });

  const company = await person('giulia', 'ferrerolegno');
  expect((await company.find({})).jobs.map(({ id }) => id)).not.toContain(joiner.id);
  expect((await company.find({ job_id: joiner.id })).jobs).toHaveLength(1);
  // A cancelled job is no longer open, and then its id leads nowhere either.
  db.update('job_request', joiner.id, { status: 'cancellata' });
  await expect(sara.find({ job_id: joiner.id })).rejects.toMatchObject({ status: 404 });
});

it('saves once, keeps one revision for both marks, and lists only open jobs', async () => {
  const { person, joiner, db } = await openSearch();
  const { jobs, me } = await person('irina');
  const { write_access } = await jobs.getSavedJobs(me);
  // Each call makes a new mutation_id, so a replay needs the very same object sent twice, as is
  // done with save.
  const mark = (expected_revision: number, job_id = joiner.id) => ({
    ...me,
    job_id,
    expected_revision,
    expected_write_version: write_access.version,
    mutation_id: newId(),
  });
  const save = { ...mark(0), saved: true };
  await jobs.setSavedJob(save);
  // The repeat is recognised and leaves the revision at 1.
  expect(await jobs.setSavedJob(save)).toMatchObject({ already_applied: true, revision: 1 });
  const interest = { interested: true, source: 'modal' } as const;
  // Saving has raised the revision to 1 and interest shares it, so an expected 0 is out of date.
  await expect(jobs.setJobInterest({ ...mark(0), ...interest })).rejects.toMatchObject({
    status: 409,
  });
  await jobs.setJobInterest({ ...mark(1), ...interest });
  // The save and the interest make revision 2. The unknown id 'none' is left out of the map and
  // causes no error.
  expect((await jobs.getJobInterests({ ...me, job_ids: [joiner.id, 'none'] })).map).toEqual({
    [joiner.id]: { hasInterested: true, isSaved: true, revision: 2, interestCount: 1 },
  });
  expect((await jobs.getSavedJobs(me)).jobs).toMatchObject([{ saved_revision: 2 }]);

  const other = (await jobs.explore({ ...me, opportunity_scope: 'flash' })).jobs[0]!;
  // The second job has a revision of its own, which starts from 0 whatever the first one has
  // reached.
  await jobs.setSavedJob({ ...mark(0, other.id), saved: true });
  const first = await jobs.getSavedJobs({ ...me, limit: 1 });
  const last = await jobs.getSavedJobs({ ...me, limit: 1, cursor: first.next_cursor });
  expect([first.has_more, last.has_more]).toEqual([true, false]);
  expect(first.jobs[0]!.id).not.toBe(last.jobs[0]!.id);
  db.update('job_request', joiner.id, { status: 'cancellata' });
  // The cancelled job drops out of the list although its mark was never taken away.
  expect((await jobs.getSavedJobs(me)).jobs).toMatchObject([{ id: other.id }]);
});

it('shows a read-only role no figures and takes no command from it', async () => {
  const { person, db } = await openSearch();
  const { jobs, me, find } = await person('marco', 'ferrerolegno');
  // With the role he has in the demo world Marco does see a figure, which gives the null below its
  // meaning.
  expect((await jobs.getCompanyHub(me)).stats.open_jobs).toBeGreaterThan(0);
  // The role changes while his session goes on, so the next calls must read it anew.
  db.run(`UPDATE company_member SET role = 'viewer' WHERE account_id = ?`, me.expected_account_id);
  const { stats, write_access } = await jobs.getCompanyHub(me);
  // null says that the figure is withheld; 0 would say that there are no open jobs.
  expect(stats.open_jobs).toBeNull();
  // The write version is the current one, so the refusal is due to the role and not to an outdated
  // version.
  const save = jobs.setSavedJob({
    ...me,
    job_id: (await find({})).jobs[0]!.id,
    saved: true,
    expected_revision: 0,
    expected_write_version: write_access.version,
    mutation_id: newId(),
  });
  await expect(save).rejects.toMatchObject({ status: 403 });
});

it('saves a search once, alerts at most every six hours, and forgets an erased worker', async () => {
  const { person, db, clock, clientFor, runTasks } = await openSearch();
  const { jobs, me, searches } = await person('irina');
  // Both expected revisions are 0 because Irina has no saved search yet.
  const create = {
    ...me,
    action: 'create',
    search_type: 'jobs',
    name: 'Legno',
    filters: {
      opportunity_scope: 'career',
      category: 'all',
      keyword: 'falegname',
      location: '',
      career_access: 'all',
    },
    notify_in_app: true,
    notify_email: false,
    expected_inventory_revision: 0,
    expected_revision: 0,
    expected_write_version: (await searches()).write_access.version,
    mutation_id: newId(),
  } as const;
  const { search_id } = await jobs.manageSavedSearches(create);
  expect(await jobs.manageSavedSearches(create)).toMatchObject({ search_id, replayed: true });
  // A new mutation_id makes this a new command, which still expects the inventory at revision 0
  // after the first create, and it is refused.
  await expect(jobs.manageSavedSearches({ ...create, mutation_id: newId() })).rejects.toMatchObject(
    { status: 409 },
  );
  expect((await searches()).searches).toMatchObject([{ alerts_consented_at: expect.any(String) }]);

  // Each advert comes a second later and has its own publication_id, so it counts as new. The
  // client is opened anew each time, since the jumps of six hours can outlast a session.
  async function publish() {
    clock.advance(1000);
    const marco = await clientFor('marco');
    const payload = { ...publicationOf(db, clock.ms(), careers[0]!), publication_id: newId() };
    expect((await marco.rpc('create_job_request', { payload })).status).toBe(200);
  }
  // Publishing alone writes no alert; the tasks do, so they are run before each look.
  function alerts() {
    runTasks();
    return db.all('SELECT message FROM notification WHERE entity_id = ? ORDER BY rowid', search_id);
  }
  // Adverts that were there before the search was saved raise no alert.
  expect(alerts()).toEqual([]);
  await publish();
  expect(alerts()).toEqual([{ message: 'Un nuovo annuncio per la ricerca «Legno», in Esplora.' }]);
  await publish();
  await publish();
  // Two more adverts within the six hours add no second alert.
  expect(alerts()).toHaveLength(1);
  clock.advance(6 * hour);
  // Whoever was away finds one alert, not one for every six hours.
  expect(alerts()).toEqual([{ message: '3 nuovi annunci per la ricerca «Legno», in Esplora.' }]);
  // The unread alert was brought up from 1 advert to 3 instead of gaining a neighbour. Once it is
  // read, the next advert gets a new row that counts from 1 again.
  db.run('UPDATE notification SET is_read = 1 WHERE entity_id = ?', search_id);
  await publish();
  clock.advance(6 * hour);
  expect(alerts()[1]).toEqual({ message: 'Un nuovo annuncio per la ricerca «Legno», in Esplora.' });

  // Her session is over by now.
  const later = await person('irina');
  // Reads both revisions just before the update, since the last update has made the earlier ones
  // out of date, and returns how many alerts of the search are not archived.
  async function openAlertsAfter(edit: object) {
    const { inventory_revision, searches: found } = await later.searches();
    await later.jobs.manageSavedSearches({
      ...{ ...create, ...edit, action: 'update', search_id, mutation_id: newId() },
      expected_inventory_revision: inventory_revision,
      expected_revision: found[0]!.revision,
    });
    const sql = 'SELECT 1 FROM notification WHERE entity_id = ? AND archived_at IS NULL';
    return db.all(sql, search_id).length;
  }
  // A new name leaves both alerts in place, as the search still finds the same jobs.
  expect(await openAlertsAfter({ name: 'Bosco' })).toBe(2);
  const filters = { ...create.filters, keyword: 'ebanista' };
  // New filters archive the alerts, which spoke of what the old keyword found.
  expect(await openAlertsAfter({ filters })).toBe(0);

  // Only the link to the account is cleared here, so the removal of the saved search must follow
  // from that.
  db.run('UPDATE worker SET account_id = NULL WHERE id = ?', me.context_id);
  expect(db.all('SELECT 1 FROM job_saved_search WHERE id = ?', search_id)).toEqual([]);
});
