/*
 * Follows music sharing from both ends: what the owner's client is told and what another viewer
 * sees. The first test varies visibility, player mode and consent in turn, sharing anew where an
 * earlier step had ended it. The second covers a company whose owner changes, and then what is
 * left after the workers are gone.
 */
import { expect, it } from 'vitest';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

/**
 * Calls a function by name as the acting context and returns its data, or the bare status number
 * if it fails.
 */
async function send({ client, acting }: Person, name: string, body: object = {}) {
  const { data, error } = await client.functions.invoke(name, { body: { ...acting, ...body } });
  return error ? error.context.status : data;
}

it('shares a track only on demand, with consent, and never from a private session', async () => {
  const { person, befriend, db } = await openPeople();
  const [marco, sara] = [await person('marco'), await person('sara')];
  // What the second person sees of the first one's activity.
  const shown = async () => {
    const reply = await sara.act('get_spotify_author_activity', { targets: [marco.acting] });
    return reply.authors[0].activity;
  };
  const told = async () =>
    (await send(marco, 'spotify-activity', { action: 'read_owner' })).shared_activity;

  // A track that is playing is not shared until its owner asks for it.
  expect([await told(), await shown()]).toEqual([null, null]);
  const { activity } = await send(marco, 'spotify-activity');
  expect(await shown()).toEqual(activity);
  // The elements are evaluated in order: the owner's first read gets the published notice, the
  // second finds it already taken.
  expect([(await told()).status, await told()]).toEqual(['published', null]);

  // Open to its connections only, the profile does not exist for anybody else.
  db.run('UPDATE worker SET is_public = 0 WHERE id = ?', marco.party.id);
  expect(await shown()).toBeNull();
  // A connection brings the activity back without its being shared again.
  befriend(marco, sara);
  expect(await shown()).toEqual(activity);

  db.run("UPDATE music_player SET mode = 'private'");
  expect((await send(marco, 'spotify-activity')).status).toBe('unavailable');
  db.run("UPDATE music_player SET mode = 'playing'");
  // Shared once more after the private session, so that the next check proves that withdrawal is
  // what removes it.
  await send(marco, 'spotify-activity');

  const { settings } = await marco.act('manage_spotify_settings', { action: 'get' });
  const withdraw = () =>
    marco.act('manage_spotify_settings', {
      action: 'set_visibility',
      public_enabled: false,
      expected_revision: settings.revision,
      expected_ownership_version: settings.ownership_version,
    });
  await withdraw();
  expect(await shown()).toBeNull();
  // The second withdrawal repeats the old revision and is out of date; sharing without consent is
  // forbidden.
  expect([await withdraw(), await send(marco, 'spotify-activity')]).toEqual([409, 403]);
});

it('leaves link and consent to a company’s owner, and erases them with the worker', async () => {
  const { person, db } = await openPeople();
  const ferrero = await person('giulia', 'ferrerolegno');
  const { settings } = await ferrero.act('manage_spotify_settings', { action: 'get' });
  const agreed = await ferrero.act('manage_spotify_settings', {
    action: 'set_visibility',
    public_enabled: true,
    expected_revision: settings.revision,
    expected_ownership_version: settings.ownership_version,
  });
  expect(agreed.settings.public_enabled).toBe(true);
  const heir = await person('marco', 'ferrerolegno');
  // The two swap seats: the former owner becomes an administrator and the colleague the owner.
  for (const [role, { account }] of [
    ['admin', ferrero],
    ['owner', heir],
  ] as const) {
    const seat = [role, account.id, ferrero.party.id];
    db.run('UPDATE company_member SET role = ? WHERE account_id = ? AND company_id = ?', ...seat);
  }
  const inherited = await heir.act('manage_spotify_settings', { action: 'get' });
  // Consent was given under the former owner and does not pass to the new one.
  expect(inherited.settings.public_enabled).toBe(false);

  const colleague = await person('luca', 'solediponente');
  expect(await send(colleague, 'spotify-account', { action: 'status' })).toMatchObject({
    can_manage_connection: false,
    connection: null,
  });
  // Taking the account off a worker must clear that worker's music rows.
  for (const login of ['giulia', 'marco']) {
    db.run('UPDATE worker SET account_id = NULL WHERE id = ?', (await person(login)).party.id);
  }
  // This row belongs to the company, not to a worker, so it is removed by hand before the tables
  // are expected to be empty.
  db.run('DELETE FROM music_consent WHERE id = ?', ferrero.party.id);
  for (const table of ['music_link', 'music_player', 'music_consent']) {
    expect(db.all(`SELECT * FROM ${table}`)).toEqual([]);
  }
});
