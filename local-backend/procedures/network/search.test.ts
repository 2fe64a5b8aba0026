/*
 * These tests check what one person can find out about others: by the identity search, by
 * `openSearch` beneath it, by the list of their own network and by the profile picture endpoints.
 * Each test opens a world of its own with `openPeople`, changes rows or relations in it and asks
 * again as a named person. An expectation therefore rests on the changes made above it in the same
 * test, and moving a step changes what the later ones should see.
 */
import { expect, it } from 'vitest';
import { openSearch } from '../../domain/findable.ts';
import { block } from '../../domain/network.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

it('finds profiles by any of their words, those to get to know first', async () => {
  const world = await openPeople();
  const [sara, marco, chiara] = await Promise.all([
    world.person('sara'),
    world.person('marco'),
    world.person('chiara'),
  ]);
  const search = (query: string, more = {}) =>
    sara.act('search_public_identities', { query, opportunity_scope: 'career', ...more });
  // Workers come before companies, which fixes the order of the expected lists. A worker's row has
  // `full_name`, a company's has `name`.
  const names = async (query: string) => {
    const { workers, companies } = await search(query);
    return [...workers, ...companies].map((row) => row.full_name ?? row.name);
  };
  expect(await names('@marco.bell')).toEqual(['Marco Bellandi']);
  expect(await names('torino LEGNO')).toEqual(['Giulia Ferrero', 'Ferrero Legno']);
  // A percent sign is no wildcard: it finds nobody instead of everybody.
  expect(await names('%')).toEqual([]);
  // Any form of a word, a region for its towns, but no other word that begins alike.
  expect(await names('cuoco')).toContain('Sara Conti');
  expect(await names('campania ristorazione')).toContain('Forno Vesuvio');
  expect(await names('marco')).toEqual(['Marco Bellandi']);

  const inSector = async (industry: string) =>
    (await search('', { industry })).companies.map((row: { name: string }) => row.name);
  expect(await inSector('ristorazione')).toEqual(['Forno Vesuvio']);
  expect(await inSector('edilizia')).toEqual(['Sole di Ponente']);
  expect(await inSector('altro')).toContain('Casa Adige');

  // Connecting the two sends Chiara to the end of the results below, behind those whom Sara has
  // yet to meet.
  world.befriend(sara, chiara);
  // An empty query and the category `all` filter nothing. Eleven workers stay under the limit of
  // twelve, so the loop runs out and reports no more.
  const { workers, counts, has_more } = await search('', { limit: 12, category: 'all' });
  // One of the twelve shows the profile to connections only.
  expect([counts.workers, has_more]).toEqual([11, { workers: false, companies: false }]);
  expect(workers.at(-1).full_name).toBe('Chiara Lombardi');
  // The same word found Marco above, so only the block can explain the empty list.
  world.command((tools) => block(tools, marco.party, sara.party));
  expect(await names('marco')).toEqual([]);
});

it('finds a worker by sector and skill, but never by what the searcher may not see', async () => {
  const { person, db } = await openPeople();
  const [luca, sara] = [await person('luca'), await person('sara')];
  // The filters are spread last, so a test can replace the `career` scope with `flash`.
  const finds = async (filters: object) => {
    const found = await luca.act('search_public_identities', {
      opportunity_scope: 'career',
      ...filters,
    });
    return JSON.stringify(found.workers).includes('Sara Conti');
  };
  db.update('worker_profile', sara.party.id, { technical_skills: [{ name: 'Tiramisù' }] });
  expect([await finds({ category: 'ristorazione' }), await finds({ category: 'altro' })]).toEqual([
    true,
    false,
  ]);
  expect(await finds({ query: 'tiramisu' })).toBe(true);
  // The flash offer counts in the flash scope only: the same words and category find nothing in a
  // career search.
  const flash_profile = { categories: ['Pasta fresca per eventi'], location: 'Modena' };
  db.update('worker_profile', sara.party.id, { flash_profile, available_for_flash: true });
  for (const offered of [{ query: 'modena pasta' }, { category: 'eventi' }]) {
    expect(await finds({ ...offered, opportunity_scope: 'flash' })).toBe(true);
    expect(await finds(offered)).toBe(false);
  }
  // The skill is still stored, but Luca may no longer see its section, so the word that found Sara
  // before must not reveal it.
  db.update('worker', sara.party.id, { visibility: { technical_skills: 'followers' } });
  expect(await finds({ query: 'tiramisu' })).toBe(false);
  db.update('worker', sara.party.id, { is_public: false });
  expect(await finds({ query: 'sara' })).toBe(false);
});

it('asks what may be seen only of those who have all of the words, however many there are', async () => {
  const { command, person } = await openPeople();
  const { party } = await person('sara');
  // This asks `openSearch` directly, without the check of words that the procedure adds, so it
  // shows the bare candidates.
  const found = (...words: string[]) =>
    command(({ db }) => [...openSearch(db, party.id, words)({ type: 'worker' })]);
  // The index knows none that are so short.
  expect(found('gi', 'ul', 'fe', 'rr').map(({ name }) => name)).toContain('Giulia Ferrero');
  // One word that the name lacks is enough to drop it, though the other three fit.
  expect(found('gi', 'ul', 'fe', 'qq')).toEqual([]);
});

it("finds a name in one's own network without its accents", async () => {
  const { person, befriend, db } = await openPeople();
  const [luca, sara] = [await person('luca'), await person('sara')];
  befriend(luca, sara);
  db.update('worker', sara.party.id, { full_name: 'Èva Niccolò' });
  for (const search of ['eva', 'ÈVA', 'niccolo']) {
    const { items } = await luca.act('get_network_commands', { action: 'list', search });
    // The search term stands in the comparison so that a failure tells which spelling was not
    // found.
    expect([search, items.length]).toEqual([search, 1]);
  }
});

it('hands out profile pictures, and to strangers only those of public profiles', async () => {
  const { person, clientFor, db, fetch } = await openPeople();
  const sara = await person('sara');
  const { id } = db.get<{ id: string }>(
    'SELECT profile_image_asset_id AS id FROM worker WHERE id = ?',
    sara.party.id,
  )!;
  const body = { ...sara.acting, action: 'get_profile_url', id };
  // Without a name the client is a stranger and takes the public path. A granted address is also
  // fetched, so 200 means that the picture itself arrives.
  const ask = async (name?: string, change = {}) => {
    const path = `worker-profile-assets${name ? '' : '/public'}`;
    const client = await clientFor(name);
    const { data, error } = await client.functions.invoke(path, { body: { ...body, ...change } });
    return error ? error.context.status : (await fetch(data.signed_url)).status;
  };
  expect([await ask('marco'), await ask()]).toEqual([200, 200]);
  expect(await ask('marco', { action: 'get_url' })).toBe(403);
  expect(await ask('marco', { id: crypto.randomUUID() })).toBe(404);
  // Once no profile is public, both askers get the same 404 as for an unknown id.
  db.run('UPDATE worker SET is_public = 0');
  expect([await ask('marco'), await ask()]).toEqual([404, 404]);
});
