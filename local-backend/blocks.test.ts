/*
 * Fills a test backend with a whole sample life, makes sure that one worker appears in every list
 * that a company can read here, then lets the company block him and expects him in none. What the
 * sample life lacks for some of the lists is added at the start of the test.
 */
import { expect, it } from 'vitest';
import { addReview, changeReview } from './domain/reviews.ts';
import { openTestBackend } from './testing.ts';
import { personIn } from './wholeLife/actor.fixtures.ts';
import { liveWholeLife } from './wholeLife/wholeLife.fixtures.ts';

// Outside the test, whose time is short: on a busy machine it takes a minute.
const backend = await openTestBackend();
const { db } = backend;
const { luca, chiara, things } = await liveWholeLife(backend);

// `othersThings.test.ts` tries what a command names; in lists people appear without being named.
it('leaves out of every list whoever is behind a block', async () => {
  const ferrero = personIn(backend, 'giulia', 'ferrerolegno');
  const { id: companyId } = ferrero;
  const post = { post_id: things.mentioning };
  await luca.act('manage_post_like', { ...post, liked: true });
  await luca.act('manage_radar_preferences', { action: 'update', participation: 'active' });

  const forno = personIn(backend, 'davide', 'fornovesuvio');
  // The review is about another company, so the one who reads it later is neither its author nor
  // its recipient.
  const review = { author: luca.party, recipient: forno.party, rating: 5, review_text: 'Bravi.' };
  const published = { status: 'approved', publication_selected: true } as const;
  backend.command((tools) => changeReview(tools, addReview(tools, review), published));

  const path = { opportunity_scope: 'career' };
  const ofChiara = { ...chiara.acting, include_list: true };
  const ofTeam = { companyId, action: 'list' };
  const formerSeat = { company_id: companyId, account_id: luca.accountId, role: 'viewer' };
  // Written straight into the table, so that the list of former colleagues has somebody to show.
  db.insert('company_former_member', { ...formerSeat, created_at: new Date().toISOString() });
  const byName = { action: 'search_users', query: 'luca' };
  // These are functions because each list is read twice, before the block and after it.
  const lists = {
    likes: () => ferrero.look('get_post_likes', post),
    connections: () => ferrero.call('get_public_context_connections', ofChiara),
    people: () => ferrero.act('search_public_identities', { ...path, query: 'luca' }),
    'future colleagues': () => ferrero.call('manage_company_members', { companyId, ...byName }),
    'former colleagues': () => ferrero.call('manage_company_members', ofTeam),
    requests: () => ferrero.call('manage_company_inbound_requests', { companyId, action: 'list' }),
    talents: () => ferrero.act('get_company_radar_data', path),
    reels: () => ferrero.act('get_ephemeral_content', { action: 'list', kind: 'reel', limit: 20 }),
    reviews: () =>
      ferrero.look('get_company_public_content', {
        ...{ context_type: 'company', context_id: forno.id, action: 'reviews', limit: 10 },
      }),
    jobs: () => ferrero.act('get_explore_jobs', { opportunity_scope: 'flash' }),
  };
  async function listsWithLuca(): Promise<string[]> {
    const found: string[] = [];
    for (const [name, read] of Object.entries(lists)) {
      const text = JSON.stringify(await read());
      // Searches the whole reply as text, so an id counts however deeply it is nested. A reply
      // that gave only his name would not be noticed.
      if (text.includes(luca.id) || text.includes(luca.accountId)) found.push(name);
    }
    return found;
  }
  // Without this first check, a list that never contained him would pass the last one for nothing.
  // The order agrees because the lists are read one after another in the order of their keys.
  expect(await listsWithLuca()).toEqual(Object.keys(lists));
  const target = { target_context_type: 'worker', target_context_id: luca.id };
  await ferrero.act('manage_context_block', { ...target, action: 'block' });
  expect(await listsWithLuca()).toEqual([]);
}, 120_000);
