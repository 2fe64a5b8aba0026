/*
 * Runs the Radar, block and consent procedures together against prepared people, through the same
 * calls a client makes. The first test takes one hidden follow through asking, refusing, sharing
 * and starting anew; the second covers who may follow and what a block does; the third covers the
 * consent record. Refusals come back as bare status numbers, so a step can be compared with 409 or
 * 404. Steps within a test build on each other and cannot be reordered.
 */
import { expect, it } from 'vitest';
import { everyKey, radarMatchingKeys } from '#features/network/consent/radarConsent.records.ts';
import { setLifecycleState } from '../../domain/companies/lifecycle.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

const towards = ({ party }: Person) => ({
  target_context_type: party.type,
  target_context_id: party.id,
});
/**
 * Uses call and not act, because this procedure takes the acting context under follower names. The
 * party is read from the person passed in, which lets a test pair one account with another's
 * context.
 */
const follow = (by: Person, target: Person, action: string) =>
  by.call('manage_follow_radar', {
    action,
    follower_context_type: by.party.type,
    follower_context_id: by.party.id,
    ...towards(target),
  });

// A follow from the company to the worker already stands when the test begins, and its company is
// hidden.
it('gives nothing of a hidden follower away until they agree themselves', async () => {
  const { person, command, hints } = await openPeople();
  const [giulia, company] = [await person('giulia'), await person('elena', 'casa-adige')];
  const read = async (search = '') =>
    JSON.stringify(await giulia.act('get_radar_network', { view: 'inbound', search }));
  const list = (search = '') =>
    giulia.act('manage_radar_visibility', { action: 'list', view: 'inbound', search });
  expect(await read()).not.toMatch(new RegExp(`Adige|${company.party.id}`));
  // Without a search the entry does appear, under its private label. Searching for the right name
  // must not bring it up, or a guess would be confirmed.
  expect(await read('adige')).not.toContain('radar_id');
  expect((await list('adige')).private_entries).toEqual([]);

  const { radar_id } = (await list()).private_entries[0];
  const step = (who: Person, action: string) =>
    who.act('manage_radar_visibility', { action, radar_id });
  // Nothing has been asked yet, so the status is null and not 'pending'.
  expect(await step(company, 'approve')).toBe(409);
  // A paused company disappears from both lists and returns when active again. The hints are
  // emptied in each round, so each change has to reach the worker by itself.
  for (const state of ['paused', 'active'] as const) {
    hints.length = 0;
    command((tools) => setLifecycleState(tools, company.party.id, state));
    expect((await list()).private_entries).toHaveLength(state === 'active' ? 1 : 0);
    expect((await read()).includes(radar_id)).toBe(state === 'active');
    expect(hints.map(({ key }) => key)).toContain(giulia.party.id);
  }
  await step(giulia, 'request');
  // The worker is the target of the follow, and approving is up to the follower. The next line
  // tries it from the right company with a member whose role may not act, which gives 403 instead.
  expect(await step(giulia, 'approve')).toBe(404);
  expect(await step(await person('tommaso', 'casa-adige'), 'approve')).toBe(403);
  const inbox = { action: 'list', limit: 30, include_archived: false };
  const asked = async () => JSON.stringify(await company.act('manage_notification_inbox', inbox));
  expect(await asked()).toContain('Richiesta di visibilità');
  await step(company, 'reject');
  expect(await asked()).not.toContain('Richiesta di visibilità');
  hints.length = 0;
  // Turning visible after a rejection refreshes the worker's screen but does not undo the refusal:
  // the name stays out until the company shares it in so many words.
  await company.act('manage_radar_preferences', { action: 'update', identity_mode: 'visible' });
  expect(hints.map(({ key }) => key)).toContain(giulia.party.id);
  expect(await read()).not.toMatch(new RegExp(`Adige|${company.party.id}`));
  await step(company, 'share_after_reject');
  expect(await read('adige')).toContain('Casa Adige');

  await company.act('manage_radar_preferences', { action: 'update', identity_mode: 'anonymous' });
  // Following again creates a new row with a new id and no request status, so the approval given
  // before does not carry over.
  for (const action of ['remove', 'add']) await follow(company, giulia, action);
  const anew = (await list()).private_entries[0].radar_id;
  // The reply is not checked here, but the inbox is. If an older request were still 'pending', the
  // command would succeed without a new notice, and this would fail.
  const ask = async () => {
    await giulia.act('manage_radar_visibility', { action: 'request', radar_id: anew });
    expect(await asked()).toContain('Richiesta di visibilità');
  };
  await ask();
  // Asked once before the loop: turning visible takes the request away, and going back to
  // anonymous must not bring it back. The ask after the loop shows that a new request can start
  // from there.
  for (const identity_mode of ['visible', 'anonymous']) {
    await company.act('manage_radar_preferences', { action: 'update', identity_mode });
    expect(await asked()).not.toContain('Richiesta di visibilità');
  }
  await ask();
  await follow(company, giulia, 'remove');
  expect(await asked()).not.toContain('Richiesta di visibilità');
});

it('follows only as oneself, and a block ends it and hides the lists', async () => {
  const { person, befriend } = await openPeople();
  const [sara, marco, luca] = [await person('sara'), await person('marco'), await person('luca')];
  // The first person's account with another person's context: being signed in is not enough to act
  // for someone else. The line after it fails on the role within a company.
  expect(await follow({ ...sara, party: luca.party }, marco, 'add')).toBe(403);
  expect(await follow(await person('irina', 'ferrerolegno'), marco, 'add')).toBe(403);
  expect(await follow(sara, marco, 'add')).toMatchObject({ is_in_radar: true });
  befriend(luca, marco);
  const seenBySara = () => sara.call('get_public_context_connections', luca.acting);
  expect(await seenBySara()).toMatchObject({ connectionCount: 1 });

  await marco.act('manage_context_block', { action: 'block', ...towards(sara) });
  // Unblocking from the other side does not lift a block one has not set, so the two are still
  // apart in the checks that follow.
  await sara.act('manage_context_block', { action: 'unblock', ...towards(marco) });
  expect(await follow(sara, marco, 'add')).toBe(404);
  // The blocker also drops out of a third person's list, and out of its count; a count of 1 beside
  // an empty list would give the hidden connection away.
  expect(await seenBySara()).toMatchObject({ connectionCount: 0 });
  expect(await sara.call('get_public_context_connections', marco.acting)).toBe(404);
  await marco.act('manage_context_block', { action: 'unblock', ...towards(sara) });
  // Lifting the block makes the profile reachable again but does not restore the follow that the
  // block ended.
  expect(await follow(sara, marco, 'status')).toMatchObject({ is_in_radar: false });
});

it('records each change of the consent, and keeps what an update leaves out', async () => {
  const { person } = await openPeople();
  const paola = await person('admin');
  const update = (change: object) =>
    paola.act('manage_radar_preferences', { action: 'update', ...change });
  const first = await paola.act('manage_radar_preferences', { action: 'get' });
  expect(first.preference).toMatchObject({ participation: 'off', configured: false });
  // Refused because active participation needs the identity permission, which has not been given.
  // The next one fails because a worker may not set an identity mode.
  expect(await update({ participation: 'active' })).toBe(400);
  expect(await update({ identity_mode: 'anonymous' })).toBe(400);

  const matching_permissions = { ...everyKey(radarMatchingKeys, false), identity: true };
  const asRead = { expected_preference_revision: first.preference_revision };
  await update({ ...asRead, participation: 'active', matching_permissions });
  // The update just before raised the revision, so what was read at the start is out of date. The
  // one after it sends no expected revision and passes.
  expect(await update({ ...asRead, participation: 'paused' })).toBe(409);
  const { preference, consent_history } = await update({ participation: 'off' });
  expect(preference).toMatchObject({ matching_permissions, withdrawn_at: expect.any(String) });
  // Exactly two entries, newest first: the three refused updates left nothing in the history.
  expect(consent_history).toMatchObject([{ event_type: 'withdrawn' }, { event_type: 'activated' }]);
});
