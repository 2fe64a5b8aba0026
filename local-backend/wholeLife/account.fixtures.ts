/*
 * Plays three passages of Luca's life against the test backend, so that rows of many kinds exist
 * in his name: an appointment with calendar and music accounts linked, a time as administrator,
 * and the upkeep of his own account. Nearly every write first reads the revision or version that
 * it must state, so the order within each passage matters. The first passage hands back the id of
 * its event; the others have none to give.
 */
import { romeWallTimeToIso } from '#features/agenda/adapter/clock.records.ts';
import { day } from '../core/clock.ts';
import { newId } from '../core/tools.ts';
import { demoAccountId } from '../seed/people.ts';
import { openWorld } from '../seed/world.ts';
import { type Life, personIn, type Reply, said } from './actor.fixtures.ts';

export async function planAndListen({ backend, luca }: Life) {
  const { write_access } = await luca.act('get_context_agenda', {});
  // Hours are wall time in Rome, turned into ISO timestamps: the appointment lasts from nine to
  // ten.
  const at = (hour: number) => romeWallTimeToIso(2031, 3, 1, hour);
  const times = { start_date: at(9), end_date: at(10), all_day: false };
  const words = { title: said('Dentista'), location: said('Palermo'), description: said('Presto') };
  const { event_id } = await luca.act('manage_context_agenda', {
    ...{ action: 'create_event', expected_revision: 0, mutation_id: newId() },
    ...{ expected_write_version: write_access.version },
    event: { event_type: 'meeting', visibility: 'private', ...words, ...times },
  });

  // Plays the browser on a consent page: the button becomes a form body, as in `grant=1`, and goes
  // to the backend directly, outside Luca's own calls.
  const press = (address: string, button: string) =>
    backend.handle(new Request(address, { method: 'POST', body: new URLSearchParams(button) }));
  // Read anew before each command, because the one before may have moved the revision, the epoch
  // or the ownership version.
  const asSeen = async () => {
    const { connection } = await luca.send('google-calendar', { action: 'status' });
    return {
      expected_revision: connection.revision,
      expected_epoch: connection.epoch,
      expected_ownership_version: connection.ownership_version,
    };
  };
  const calendar = async (command: object) =>
    luca.send('google-calendar', { ...(await asSeen()), ...command });
  // Beginning only yields an address; the grant is given there. Import and export come after it.
  await press((await calendar({ action: 'begin' })).authorization_url, 'grant=1');
  const now = backend.clock.ms();
  // From the backend's own clock, not the machine's: the period starts now and ends 31 days later.
  const [time_min, time_max] = [0, 31 * day].map((later) => new Date(now + later).toISOString());
  const period = { time_min, time_max, share_busy: true };
  await calendar({ action: 'import', command_id: newId(), ...period });
  // The event was created above and not edited since, so its first revision is named.
  await calendar({ action: 'export', command_id: newId(), event_id, event_revision: 1 });

  const { connection, ownership_version } = await luca.send('spotify-account', {
    action: 'status',
  });
  const { oauth } = await luca.send('spotify-account', {
    ...{ action: 'begin', return_mode: 'web', expected_revision: connection.revision },
    expected_connection_version: connection.connection_version,
    expected_ownership_version: ownership_version,
  });
  const agreed = await press(oauth.auth_url, 'answer=agree');
  // The backend is called without a network client that would follow redirects, so the address to
  // which the consent page sends the browser has to be opened by hand.
  await backend.handle(new Request(agreed!.headers.get('location')!));
  // Read only after the account is linked, since the change of visibility states this revision and
  // ownership version.
  const { settings } = await luca.act('manage_spotify_settings', { action: 'get' });
  await luca.act('manage_spotify_settings', {
    ...{ action: 'set_visibility', public_enabled: true, expected_revision: settings.revision },
    expected_ownership_version: settings.ownership_version,
  });
  await luca.send('spotify-activity', {});
  return { event: event_id as string };
}

/** For some time he was an administrator: what he decided stays, without him. */
export async function administrate({ backend, luca }: Life) {
  const { db } = backend;
  // Written straight into the table, as no command here hands out roles. The decisions below are
  // made between the two calls.
  const setRole = (role: string) => db.update('auth_account', luca.accountId, { role });
  setRole('admin');
  const admin = personIn(backend, 'luca', 'luca.gattuso');
  const { items } = await admin.call('manage_post_moderation', { action: 'list_reports' });
  await admin.call('manage_post_moderation', {
    ...{ action: 'review_report', id: items[0].id, expected_revision: items[0].revision },
    ...{ status: 'dismissed', command_id: newId() },
  });
  // Any one row will do, but the demo world must hold one: without it the next command fails on
  // `memory.id`.
  const memory = db.get<Reply>('SELECT id, revision FROM market_memory')!;
  await admin.act('manage_market_intelligence', {
    ...{ action: 'simulate', id: memory.id, expected_revision: memory.revision, planned_count: 1 },
    ...{ expected_account_id: luca.accountId, request_id: newId() },
  });
  const draft = db.get<Reply>("SELECT * FROM ccnl_batch WHERE status = 'pending_review'")!;
  // Sent through the world itself and not through `admin`, whose `send` would add the acting
  // context to the payload.
  await openWorld(backend)
    .as('luca')
    .send('cnel-economics', {
      ...{ action: 'discard', batch_key: draft.id, expected_revision: draft.revision },
      ...{ review_notes: 'Doppia', command_id: newId() },
    });
  // Only prepared and never carried out here; the target is the administrator's demo account, not
  // Luca's own.
  await admin.act('manage_admin_account_reset', {
    ...{ action: 'prepare', operation_id: newId(), token: 'a'.repeat(64) },
    target_account_id: demoAccountId('admin'),
  });
  // Whatever follows in his life runs with this role, no longer as administrator.
  setRole('developer');
  return {};
}

/**
 * A password recovery, a digest, a request for an export and an interest in a paid plan each leave
 * something tied to the account or to his profile.
 */
export async function keepAccount({ backend, luca }: Life) {
  const { auth } = backend;
  auth.recover('luca@example.com');
  await luca.act('manage_user_digest', { action: 'generate', mutation_id: newId() });
  await luca.act('manage_privacy_subject_request', { action: 'request', request_type: 'export' });
  const account = { expected_account_id: luca.accountId };
  // The interest must state the version of the grant, so that is read just before.
  const { grant_version } = await luca.act('get_premium_context_data', account);
  await luca.act('register_premium_interest', {
    ...{ ...account, plan_id: 'worker_pro', mutation_id: newId() },
    expected_grant_version: grant_version,
  });
  return {};
}
