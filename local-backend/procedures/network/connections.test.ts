/*
 * Drives connections between people and companies through the real procedures, reading the status
 * before each command as a client would. The tests cover the whole course of a request, repeated
 * and outdated commands, companies that pause or close, and the erasure of an account. Several
 * also look at the notification table or the hints, since a change must clear what it has settled
 * and reach those it concerns. Blocking, closing and erasing are run directly on the domain
 * functions.
 */
import { expect, it } from 'vitest';
import { closeCompany, setLifecycleState } from '../../domain/companies/lifecycle.ts';
import { eraseData } from '../../domain/erasure.ts';
import { block } from '../../domain/network.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

const targetOf = ({ party }: Person) => ({
  target_context_type: party.type,
  target_context_id: party.id,
});
/**
 * The status as the first person sees it; the same pair can look different from the other side.
 */
const look = (one: Person, other: Person) =>
  one.act('get_network_commands', { action: 'status', ...targetOf(other) });

/**
 * Looks first, so that revision and rights are current. A request names the other party, while
 * every other action names the connection it found. `change` is spread last and can therefore
 * replace any of these with an old or wrong value.
 */
async function command(one: Person, other: Person, action: string, change: object = {}) {
  const { revision, connection_id, write_access } = await look(one, other);
  return one.act('manage_network_command', {
    action,
    ...(action === 'request' ? targetOf(other) : { connection_id }),
    expected_revision: revision,
    expected_write_version: write_access.version,
    mutation_id: crypto.randomUUID(),
    ...change,
  });
}

it('leads two people from a request to a connection and apart again', async () => {
  const world = await openPeople();
  const [sara, marco] = [await world.person('sara'), await world.person('marco')];
  const seen = async () => [(await look(sara, marco)).status, (await look(marco, sara)).status];

  expect(await seen()).toEqual(['none', 'none']);
  // Each row gives who acts, what they do, and the status afterwards as seen by the first person
  // and then by the second.
  const steps = [
    [sara, 'request', ['pending_outgoing', 'pending_incoming']],
    [sara, 'cancel', ['none', 'none']],
    [marco, 'request', ['pending_incoming', 'pending_outgoing']],
    [sara, 'reject', ['none', 'none']],
    [sara, 'request', ['pending_outgoing', 'pending_incoming']],
    [marco, 'accept', ['accepted', 'accepted']],
    [marco, 'remove', ['none', 'none']],
  ] as const;
  for (const [index, [who, action, after]] of steps.entries()) {
    const other = who === sara ? marco : sara;
    // The pair's revision rises by one with each step and does not start over after a
    // cancellation, refusal or removal: the seventh step returns 7.
    expect(await command(who, other, action)).toMatchObject({ ok: true, revision: index + 1 });
    // The action stands on both sides only so that a failure shows which step it was.
    expect([action, ...(await seen())]).toEqual([action, ...after]);
  }
  // Seven steps leave four notifications: three requests and one acceptance. Cancelling, refusing
  // and removing notify nobody.
  const told = world.db.all<{ type: string; archived_at: string | null }>(
    'SELECT type, archived_at FROM notification ORDER BY rowid',
  );
  // Once it has been answered or withdrawn, a request waits in nobody's inbox; nor is its answer news
  // after the two have parted.
  expect(told.map(({ type, archived_at }) => [type, archived_at !== null])).toEqual([
    ['connection_request', true],
    ['connection_request', true],
    ['connection_request', true],
    ['connection_accepted', true],
  ]);
  world.command((tools) => block(tools, marco.party, sara.party));
  // Both sides see the block, whichever of them set it.
  expect(await seen()).toEqual(['blocked', 'blocked']);
});

it('carries a command out once, and only on what was seen', async () => {
  const world = await openPeople();
  const [sara, marco] = [await world.person('sara'), await world.person('marco')];
  const mutation_id = crypto.randomUUID();
  // The revision is pinned to 0 because `command` looks again before the second sending and would
  // otherwise send the new one. The shared `mutation_id` marks the two as one command.
  const old = { expected_revision: 0, mutation_id };
  expect(await command(sara, marco, 'request', old)).toMatchObject({ already_applied: false });
  expect(await command(sara, marco, 'request', old)).toMatchObject({ already_applied: true });
  // While a request is waiting, the other side cannot send one of its own, and the sender cannot
  // accept it.
  expect(await command(marco, sara, 'request')).toBe(409);
  expect(await command(sara, marco, 'accept')).toBe(409);
  // The right person with the right action is still refused if the revision dates from before the
  // request.
  expect(await command(marco, sara, 'accept', { expected_revision: 0 })).toBe(409);
  // Has the form of a version but matches no current rights.
  const rights = { expected_write_version: 'a'.repeat(64) };
  expect(await command(marco, sara, 'accept', rights)).toBe(409);

  // An id that never existed and a worker without an account get the same answer.
  const nobody = { target_context_id: crypto.randomUUID() };
  expect(await command(sara, marco, 'request', nobody)).toBe(404);
  const erased = await world.person('davide');
  world.db.run('UPDATE worker SET account_id = NULL WHERE id = ?', erased.party.id);
  expect(await command(sara, erased, 'request')).toBe(404);
  // Who may only look at a company does not connect for it.
  const irina = await world.person('irina', 'ferrerolegno');
  expect((await look(irina, sara)).write_access.can_manage).toBe(false);
  expect(await command(irina, sara, 'request')).toBe(403);
});

it('shows no connections of a company at rest, and leaves no request open when it closes', async () => {
  const world = await openPeople();
  const [sara, nadia] = [await world.person('sara'), await world.person('nadia')];
  const ferrero = await world.person('giulia', 'ferrerolegno');
  const { id } = ferrero.party;
  // This one connection is what the count further down finds.
  world.befriend(ferrero, await world.person('davide'));
  // One request goes out from the company and one comes in, so that closing has to end both kinds.
  await command(ferrero, sara, 'request');
  await command(nadia, ferrero, 'request');
  const follow = {
    ...{ action: 'add', ...targetOf(ferrero) },
    ...{ follower_context_type: 'worker', follower_context_id: sara.party.id },
  };
  await sara.call('manage_follow_radar', follow);
  // Going private after following puts the follower among the company's `private_entries`, where
  // the company can ask for the name.
  world.db.run('UPDATE worker SET is_public = 0 WHERE id = ?', sara.party.id);
  const radar = { view: 'inbound' };
  const listed = await ferrero.act('manage_radar_visibility', { ...radar, action: 'list' });
  const [{ radar_id }] = listed.private_entries;
  await ferrero.act('manage_radar_visibility', { action: 'request', radar_id });

  const connections = async () => {
    const page = await sara.call('get_public_context_connections', ferrero.acting);
    // A refusal comes back as a number, which has no `connectionCount`, so the status itself is
    // returned.
    return page.connectionCount ?? page;
  };
  expect(await connections()).toBe(1);
  // A paused company still exists, but its connections answer as if it did not.
  world.command((tools) => setLifecycleState(tools, id, 'paused'));
  expect(await connections()).toBe(404);

  world.command((tools) => closeCompany(tools, id, ferrero.account.id));
  const open = async (one: Person) => [
    (await look(one, ferrero)).status,
    (await one.act('manage_radar_visibility', { ...radar, action: 'list' })).requests,
  ];
  // Neither side may keep a pending connection or a request for a name.
  expect([await open(sara), await open(nadia)]).toEqual([
    ['none', []],
    ['none', []],
  ]);
  // Looks for notifications not yet archived, whoever received them.
  const asking = `SELECT title FROM notification WHERE archived_at IS NULL
    AND type IN ('connection_request', 'radar_visibility_request')`;
  expect(world.db.all(asking)).toEqual([]);
});

it('tells all who have somebody in their network when that one erases their account', async () => {
  const world = await openPeople();
  const [sara, asked, asking, apart, connected] = await Promise.all(
    ['sara', 'luca', 'nadia', 'davide', 'marco'].map((login) => world.person(login)),
  );
  // The next lines give four people one tie each to the same person: asked by her, asking her,
  // connected to her, and having blocked her.
  await command(sara!, asked!, 'request');
  await command(asking!, sara!, 'request');
  world.befriend(sara!, connected!);
  world.command((tools) => block(tools, apart!.party, sara!.party));
  // Most would hear of it anyway by what else they have to do with her.
  for (const table of ['chat_side', 'network_follow', 'job_application', 'notification']) {
    world.db.run(`DELETE FROM ${table}`);
  }
  // Emptied after the setup, so that only the hints of the erasure are counted.
  world.hints.length = 0;
  world.command((tools) => eraseData(tools, sara!.account.id));
  // The keys are the ids of the parties to be told, gathered in a set because one party may be
  // hinted at more than once.
  const told = new Set(world.hints.map(({ key }) => key));
  const others = [asked, asking, apart, connected];
  expect(others.map((one) => told.has(one!.party.id))).toEqual([true, true, true, true]);
});

it('asks nobody for a name that a new connection shows', async () => {
  const { person, db } = await openPeople();
  const [sara, marco] = [await person('sara'), await person('marco')];
  // The follower is private before following, so the followed person sees an entry without a name
  // and has something to ask for.
  db.run('UPDATE worker SET is_public = 0 WHERE id = ?', sara.party.id);
  const follower = { follower_context_type: 'worker', follower_context_id: sara.party.id };
  await sara.call('manage_follow_radar', { action: 'add', ...targetOf(marco), ...follower });
  const radar = (sent: object) => marco.act('manage_radar_visibility', sent);
  const [{ radar_id }] = (await radar({ action: 'list', view: 'inbound' })).private_entries;
  await radar({ action: 'request', radar_id });
  // Counts requests for a name that are still unread.
  const asking = () =>
    db.all("SELECT 1 FROM notification WHERE type = 'radar_visibility_request' AND NOT is_read");
  // Proves that the question was open, as the empty result at the end would otherwise say nothing.
  expect(asking()).toHaveLength(1);
  await command(sara, marco, 'request');
  await command(marco, sara, 'accept');
  // The accepted connection shows the name, so the question is settled without an answer from the
  // follower.
  expect(asking()).toEqual([]);
});
