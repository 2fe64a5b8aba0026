/*
 * Checks that a command which alters what somebody has on screen also sends a hint on the topic
 * that screen listens to. A fixed list of screens is read before and after each procedure run, and
 * a reply that differs while its topic got no hint is collected in `untold`. The demo journeys run
 * through these wrapped procedures while the file loads; the first test adds further commands and
 * then expects the collection to be empty. The second test makes the same comparison by hand for
 * the erasure of an account, on the state the first one leaves.
 */
import { expect, it } from 'vitest';
import type { PlainRecord } from '#core/data/guards.ts';
import { topicOf } from './core/channel.ts';
import { day } from './core/clock.ts';
import type { Procedure } from './core/procedure.ts';
import type { Tools } from './core/tools.ts';
import { findCompany } from './domain/companies/profiles.ts';
import { eraseData } from './domain/erasure.ts';
import { connect } from './domain/network.ts';
import { changeReview } from './domain/reviews.ts';
import { openTestBackend } from './testing.ts';
import { personIn } from './wholeLife/actor.fixtures.ts';
import { liveWholeLife } from './wholeLife/wholeLife.fixtures.ts';

const backend = await openTestBackend();
const { auth, db, procedures } = backend;
const visitor = personIn(backend, 'giulia', 'giulia.ferrero');

/** What is read again when the channel says so. */
interface Screen {
  login: string;
  name: string;
  payload: PlainRecord;
  /**
   * Compared as a string with `topicOf` of each hint, so it must be spelled exactly as that
   * function builds it.
   */
  topic: string;
}

/** What somebody has open on their devices, and a worker's own page at a visitor's. */
function screensOf(login: string, alias: string): Screen[] {
  const { acting, id } = personIn(backend, login, alias);
  // `more` is spread last, so a screen can replace the context that `acting` puts in the payload.
  const own = (channel: string, name: string, more: PlainRecord = {}): Screen => ({
    ...{ login, name, topic: `quillorant-${channel}:${id}` },
    payload: { ...acting, ...more },
  });
  // Giulia reads it, but the topic stays that of the visited profile: her screen must be told when
  // somebody else's data changes.
  const visited = (name: string, more: PlainRecord = {}): Screen => ({
    ...own('reference-profile', name, {
      ...{ viewer_context_type: 'worker', viewer_context_id: visitor.id },
      ...more,
    }),
    login: 'giulia',
  });
  // A fixed window that catches whatever is dated there, which the moving window below misses
  // until that time comes near.
  const [range_start, range_end] = ['2031-02-01T00:00:00.000Z', '2031-04-01T00:00:00.000Z'];
  // At the end of a month most of the demo world's work lies in the next one.
  const today = Date.now();
  // A window of 180 days, from 60 before now to 120 after.
  const aroundToday = {
    range_start: new Date(today - 60 * day).toISOString(),
    range_end: new Date(today + 120 * day).toISOString(),
  };
  const [list, page, path] = [{ action: 'list' }, { limit: 30 }, { opportunity_scope: 'career' }];
  const [viewer_context_type, viewer_context_id] = [acting.context_type, id];
  // The feeds listen to one common topic without an id, so a single hint on it covers those of all
  // three people.
  const feed = (more: PlainRecord = {}): Screen => ({
    ...{ login, name: 'get_post_feed', topic: 'quillorant-post-activity' },
    payload: { viewer_context_type, viewer_context_id, limit: 50, activity_preview: true, ...more },
  });
  const screens = [
    feed(),
    feed({ feed_mode: 'following' }),
    own('agenda', 'get_context_agenda', aroundToday),
    own('agenda', 'get_context_agenda', { range_start, range_end }),
    own('chat', 'manage_chat_conversations', list),
    own('notifications', 'manage_notification_inbox', { ...list, ...page, include_archived: true }),
    own('notifications', 'get_context_network'),
    own('notifications', 'get_radar_network', { ...page, view: 'inbound' }),
    own('notifications', 'get_radar_network', { ...page, view: 'talents' }),
    own('notifications', 'manage_radar_visibility', { ...list, ...page, view: 'inbound' }),
    own('notifications', 'manage_opportunity_signals', { ...list, ...path }),
    own('notifications', 'manage_practical_test_result', list),
    own('notifications', 'manage_work_agreements', list),
  ];
  if (acting.context_type === 'company') {
    // What a visitor sees of a company here are its reviews, on the topic of the company page
    // instead of the one `visited` sets.
    return [
      ...screens,
      own('notifications', 'manage_company_talent_pipeline', { ...list, ...path }),
      {
        ...visited('get_company_public_content', { action: 'reviews', limit: 10 }),
        topic: `quillorant-company-profile:${id}`,
      },
    ];
  }
  const asVisitor = { source_scope: 'connections', view_mode: 'authenticated_visitor' };
  return [
    ...screens,
    own('notifications', 'manage_skill_evidence', { ...list, source_scope: 'profile' }),
    visited('get_public_worker_profile'),
    visited('get_visible_skill_evidence', { purpose: 'public' }),
    visited('get_professional_references_data', asVisitor),
    own('notifications', 'manage_skill_endorsements', {
      ...{ source_scope: 'connections', action: 'list_incoming', worker_profile_id: id },
    }),
    {
      ...visited('manage_skill_endorsements'),
      payload: {
        ...{ ...visitor.acting, source_scope: 'connections' },
        ...{ action: 'list_public', worker_profile_id: id },
      },
    },
  ];
}
/**
 * The order counts: `readAll` answers by position, and its results are matched with this list by
 * index.
 */
const screens = [
  ...screensOf('luca', 'luca.gattuso'),
  ...screensOf('chiara', 'chiara_lombardi'),
  ...screensOf('marco', 'ferrerolegno'),
];

/** How others look, their figures, and a chat that is found again when it is opened. */
const mayBeOld = new Set(['alias', 'avatar', 'avatar_asset_id', 'conversation_id', 'counts']);
/** In lists; on the worker's own page they are evidence too. */
mayBeOld.add('technical_skills');

/**
 * Reads every screen through the procedures themselves and returns one string for each, so that
 * two readings can be compared with `===`.
 */
const readAll = (tools: Tools) =>
  screens.map(({ login, name, payload }) => {
    const account = { ...auth.byEmail(`${login}@example.com`)!, sessionId: '' };
    try {
      const reply = procedures.get(name)!.run(tools, account, payload);
      // Values that may be old become null before the comparison, at whatever depth they stand.
      return JSON.stringify(JSON.parse(reply, (key, one) => (mayBeOld.has(key) ? null : one)));
    } catch (error) {
      const { message } = error as Error;
      // A malformed payload would fail alike before and after and so hide every change; it must
      // stop the run instead.
      if (message === 'invalid_payload') throw new Error(`${name}: ${message}`, { cause: error });
      // Any other refusal counts as the screen's content, so one that stops being readable is seen
      // as a change.
      return message;
    }
  });

/** The same procedure, which notes whose screen has become wrong without a hint. */
const noting = (untold: string[], procedure: Procedure): Procedure => ({
  ...procedure,
  run(tools, account, payload) {
    const told = new Set<string>();
    // Remembers the topic and passes the hint on, so the command behaves as it would without the
    // wrapper.
    const hint: Tools['hint'] = (channel, key, more) => {
      told.add(topicOf(channel, key));
      return tools.hint(channel, key, more);
    };
    const before = readAll(tools);
    // Only the procedure gets the noting `hint`; the readings before and after use the plain
    // tools, so a hint of theirs would not count.
    const reply = procedure.run({ ...tools, hint }, account, payload);
    for (const [index, now] of readAll(tools).entries()) {
      const { login, name, topic } = screens[index]!;
      if (now === before[index] || told.has(topic)) continue;
      // The card goes where it was pressed.
      if (payload.action === 'hide') continue;
      untold.push(`${procedure.name} ${String(payload.action)}: ${name} of ${login}, ${topic}`);
    }
    return reply;
  },
});

const untold: string[] = [];
/**
 * A separate map: `readAll` must keep looking up the unwrapped procedures, since wrapped ones
 * would read all screens again for each screen, without end.
 */
const noted = new Map([...procedures].map(([name, one]) => [name, noting(untold, one)]));
// Outside the test, whose time is short: on a busy machine it takes a minute.
const { luca, chiara, things } = await liveWholeLife({ ...backend, procedures: noted });

/** Its owner changes the team, pauses the company, goes on and closes it. */
async function leadFerrero(): Promise<void> {
  const ferrero = personIn({ ...backend, procedures: noted }, 'giulia', 'ferrerolegno');
  const memberId = `member-${auth.byEmail('irina@example.com')!.id}`;
  const ofTeam = { companyId: ferrero.id, memberId };
  await ferrero.call('manage_company_members', { ...ofTeam, action: 'update_role', role: 'admin' });
  for (const action of ['remove', 'reactivate']) {
    await ferrero.call('manage_company_members', { ...ofTeam, action });
  }
  // Read once, after the team changes, because each step is expected to raise the revision by one.
  // From 5, pausing sends 5, resuming 6 and closing 7.
  const { revision } = findCompany(db, ferrero.id)!;
  for (const [later, step] of [
    { action: 'pause' },
    { action: 'resume' },
    { action: 'close', confirmation: 'CLOSE_COMPANY' },
  ].entries()) {
    await ferrero.call('manage_company_lifecycle', {
      ...{ ...step, company_id: ferrero.id, operation_id: crypto.randomUUID() },
      expected_revision: revision + later,
    });
  }
}

// Journeys may pass without a hint, since a page also reads again when its channel has joined.
it('tells everybody whose screen a command has made wrong', async () => {
  // Must be unread, or marking it as read would change nothing.
  const { id: notification_id } = db.get<{ id: string }>(
    'SELECT id FROM notification WHERE recipient_context_id = ? AND NOT is_read',
    luca.id,
  )!;
  const chat = { conversation_id: things.conversation };
  const other = { target_context_type: 'worker', target_context_id: chiara.id };
  await luca.act('manage_chat_preferences', { ...chat, action: 'pin' });
  for (const action of ['mark_read', 'archive']) {
    await luca.act('manage_notification_inbox', { action, notification_id });
  }
  const follower = { follower_context_type: 'worker', follower_context_id: luca.id };
  for (const action of ['add', 'remove']) {
    await luca.call('manage_follow_radar', { ...other, ...follower, action });
  }
  // The removal has to carry the revision and the version that this status reports, so it is asked
  // right before.
  const tie = await luca.act('get_network_commands', { ...other, action: 'status' });
  await luca.act('manage_network_command', {
    action: 'remove',
    connection_id: tie.connection_id,
    expected_revision: tie.revision,
    expected_write_version: tie.write_access.version,
    mutation_id: crypto.randomUUID(),
  });
  for (const action of ['block', 'unblock']) {
    await luca.act('manage_context_block', { ...other, action });
  }
  // Comes last, because it ends by closing the company.
  await leadFerrero();
  // Holds what the journeys at load time missed as well as the commands above.
  expect(untold).toEqual([]);
}, 120_000);

it('tells everybody who has words on screen of somebody who erases their account', async () => {
  const shown = { status: 'approved', publication_selected: true } as const;
  const ofLuca = 'SELECT id FROM profile_review WHERE author_id = ?';
  // Puts Luca's reviews on show and ties him to Chiara again, since the first test removed that
  // connection.
  backend.command((tools) => {
    for (const { id } of db.all<{ id: string }>(ofLuca, luca.id)) changeReview(tools, id, shown);
    connect(tools, luca.party, chiara.party);
  });
  // By their chat most would hear of it anyway.
  db.run('DELETE FROM chat_side');
  // The erasure is called directly and not through a procedure, so `noting` does not see it and
  // the comparison is made here.
  const before = backend.command(readAll);
  // Emptied so that only the hints of the erasure are counted below.
  backend.hints.length = 0;
  backend.command((tools) => eraseData(tools, luca.accountId));
  const told = new Set(backend.hints.map(({ channel, key }) => topicOf(channel, key)));
  const now = backend.command(readAll);
  // Luca's own screens are left out, since his account is the one that is erased.
  const left = screens.filter(
    ({ login, topic }, index) =>
      login !== 'luca' && now[index] !== before[index] && !told.has(topic),
  );
  expect(left.map(({ name, topic }) => `${name} ${topic}`)).toEqual([]);
}, 120_000);
