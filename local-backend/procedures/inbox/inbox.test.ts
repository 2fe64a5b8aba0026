/*
 * Tests the inbox procedures from outside: people of a demo world act through named procedures,
 * and the tests check the replies, with SQL for what they set up or inspect directly. A new world
 * and a new Sara are opened before each test, so notices and blocks do not carry over. tell writes
 * a notification through the domain, while list and change read and mark it as a person would. A
 * refused call comes back as its bare status number, which is why some results are compared with
 * 403 or 409.
 */
import { beforeEach, expect, it } from 'vitest';
import { notificationTarget, validateNotificationInbox } from '#core/routing/notificationLinks.ts';
import { noticeThings } from '#core/routing/noticeThings.ts';
import { newId } from '../../core/tools.ts';
import type { Party } from '../../domain/contexts.ts';
import { notify } from '../../domain/notifications.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';
import { openTestBackend } from '../../testing.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
beforeEach(async () => {
  world = await openPeople();
  sara = await world.person('sara');
});

/**
 * Runs notify inside world.command with plain defaults. more is spread last, so a test can replace
 * the type or add an entity or an actor.
 */
const tell = (to: Party, more: Partial<Parameters<typeof notify>[1]> = {}) =>
  world.command((tools) =>
    notify(tools, { to, type: 'system', title: 'Titolo', message: 'Testo', ...more }),
  );
const list = (person: Person, include_archived = false) =>
  person.act('manage_notification_inbox', { action: 'list', limit: 100, include_archived });
const change = (person: Person, action: string, notification_id: string) =>
  person.act('manage_notification_inbox', { action, notification_id });

it('the whole demo world passes the client’s check, and what should open does', async () => {
  const { db } = await openTestBackend();
  const rows = db.all<Record<string, string>>('SELECT * FROM notification');
  expect(rows.length).toBeGreaterThan(0);
  for (const row of rows) {
    const context = {
      context_type: row.recipient_context_type as 'worker',
      context_id: row.recipient_context_id!,
    };
    const { actor_context_type: _type, actor_context_id: _id, ...sent } = row;
    // is_read is true on each item so that it agrees with the unread_count of 0 passed to the
    // check, and metadata is parsed because the table holds it as JSON text.
    const item = {
      ...sent,
      is_read: true,
      created_date: row.created_at,
      metadata: JSON.parse(row.metadata!),
    };
    const { items } = validateNotificationInbox(
      { ...context, notifications: [item], unread_count: 0 },
      { ...context, isReady: true },
    );
    // A type that noticeThings lists with null has nothing to open, and exactly those types must
    // give a null target. A type absent from the table counts as one that should open.
    const saysAll = Object.entries(noticeThings).some(
      ([type, thing]) => type === row.type && thing === null,
    );
    // The type stands on both sides so that a failure names the notification type.
    expect([row.type, notificationTarget(items[0]!) === null]).toEqual([row.type, saysAll]);
  }
});

it('counts the unread among the hundred listed, and marks nothing of another inbox', async () => {
  // The notices run from N. 0 to N. 102. The newest comes first and the listing is cut at 100, so
  // the unread count is 100 as well, not 103.
  for (let n = 0; n < 103; n += 1) tell(sara.party, { title: `N. ${n}` });
  const { notifications, unread_count } = await list(sara);
  expect([notifications.length, unread_count, notifications[0].title]).toEqual([
    100,
    100,
    'N. 102',
  ]);

  const { id } = notifications[0];
  // An id from somebody else's inbox is no error: the call succeeds with no row updated.
  expect(await change(await world.person('marco'), 'archive', id)).toEqual({
    success: true,
    updated: 0,
  });
  expect(await change(sara, 'clicked', id)).toMatchObject({ updated: 1 });
  // clicked has already set is_read, so mark_read finds nothing to change.
  expect(await change(sara, 'mark_read', id)).toMatchObject({ updated: 0 });
  expect((await list(sara)).unread_count).toBe(99);
  await change(sara, 'archive', id);
  expect((await list(sara)).notifications[0].title).toBe('N. 101');
  // Archiving keeps the item: with include_archived it is back in its old place at the top.
  expect((await list(sara, true)).notifications[0].id).toBe(id);
});

// The columns are a label for the title, the login, the notification type, and the unread count
// left for the owner once the member has clicked and archived the notice. 1 means that the
// member's marks were theirs alone, 0 that they held for the owner too.
it.each([
  ['a viewer', 'irina', 'system', 1],
  ['a recruiter', 'marco', 'company_verification', 1],
  ['a recruiter', 'marco', 'company_inbound_request', 0],
] as const)('lets %s (%s) hide from the team only what they can answer: %s', async (...row) => {
  const [, login, type, left] = row;
  const [owner, member] = [
    await world.person('giulia', 'ferrerolegno'),
    await world.person(login, 'ferrerolegno'),
  ];
  // One notice goes to the company, and both accounts read it from there.
  tell(owner.party, { type, entity: { type, id: newId() } });
  const [{ id }] = (await list(member)).notifications;
  await change(member, 'clicked', id);
  // For the member the notice is read and then gone in all three cases; the owner's count is what
  // differs.
  expect((await list(member)).unread_count).toBe(0);
  await change(member, 'archive', id);
  expect((await list(member)).notifications).toEqual([]);
  expect((await list(owner)).unread_count).toBe(left);
});

it('puts away what somebody did until their block is lifted, but nothing about agreed work', async () => {
  const luca = await world.person('luca');
  const work = { type: 'job_application', id: newId() };
  // Two notices by the same person: the one about an application has to outlast a block, the like
  // has to go.
  tell(sara.party, { by: luca.party, type: 'application_status', entity: work });
  tell(sara.party, { by: luca.party, type: 'post_like', entity: { type: 'post', id: newId() } });
  // A block names its target by context, so the other person's acting fields are renamed to the
  // target fields.
  const block = (person: Person, other: Person, action: string) => {
    const { context_type: target_context_type, context_id: target_context_id } = other.acting;
    const target = { target_context_type, target_context_id };
    return person.act('manage_context_block', { action, ...target });
  };
  const typesIn = async (withArchived = false) =>
    (await list(sara, withArchived)).notifications.map((one: { type: string }) => one.type);
  // Both directions are tried, because the like must go whether Sara sets the block or Luca does.
  for (const [one, other] of [
    [sara, luca],
    [luca, sara],
  ] as const) {
    await block(one, other, 'block');
    expect(await typesIn()).toEqual(['application_status']);
    // The like is put away, not deleted, so a listing with archived items still has it.
    expect(await typesIn(true)).toEqual(['post_like', 'application_status']);
    await block(one, other, 'unblock');
    // Lifting the block brings the like back unread, so the second round starts from the same
    // state as the first.
    expect((await list(sara)).unread_count).toBe(2);
  }
});

it('asks a company’s team no more about a request that one of them has answered', async () => {
  const ferrero = await world.person('giulia', 'ferrerolegno');
  const companyId = ferrero.party.id;
  const manage = (command: object) =>
    ferrero.call('manage_company_inbound_requests', { companyId, ...command });
  // The demo world already has a request for this company. Its updated_date has to be sent back
  // with each change.
  const [{ id, updated_date }] = (await manage({ action: 'list' })).requests;
  const entity = { type: 'company_inbound_request', id };
  tell(ferrero.party, { type: 'company_inbound_request', entity });
  const answer = { requestId: id, expected_updated_date: updated_date };
  const viewed = await manage({ ...answer, action: 'status', status: 'viewed' });
  // Marking the request as viewed is not yet an answer, so the notice stays.
  expect((await list(ferrero)).unread_count).toBe(1);
  // The first change gives the request a new state, so the next command takes updated_date from
  // that reply and not from the first list.
  const seen = { ...answer, expected_updated_date: viewed.requests[0].updated_date };
  await manage({ ...seen, action: 'contacted' });
  expect((await list(ferrero)).notifications).toEqual([]);
});

it('writes no item that would empty the inbox, and obeys all three switches', async () => {
  const signal = {
    type: 'opportunity_signal_received',
    entity: { type: 'opportunity_signal', id: newId() },
  } as const;
  // The refusal comes while writing, so no row is stored that would later fail the client's check
  // of the inbox.
  expect(() => tell(sara.party, signal)).toThrow('the client refuses');
  // A message of 3000 characters is accepted: it is the 'system' item in the listing at the end.
  tell(sara.party, { message: 'a'.repeat(3000) });

  // One switch is sent, and the reply has all three, with the other two still on.
  const { notification_preferences } = await sara.call('update_current_account', {
    notification_preferences: { flash_nearby: false },
  });
  expect(notification_preferences).toEqual({
    flash_nearby: false,
    flash_expiring: true,
    messages: true,
  });
  tell(sara.party, { type: 'flash_nearby' });
  tell(sara.party, { type: 'flash_expiring' });
  // The array must match in length too, so the notice of the type switched off is shown to be
  // absent.
  expect((await list(sara)).notifications).toMatchObject([
    { type: 'flash_expiring' },
    { type: 'system' },
  ]);
});

it('a digest stops at 101, is generated once, and is its account’s alone', async () => {
  const [owner, marco] = [
    await world.person('giulia', 'ferrerolegno'),
    await world.person('marco', 'ferrerolegno'),
  ];
  // With 102 unread the digest reports 101 and marks that figure as not exact, while the single
  // connection is counted exactly.
  for (let n = 0; n < 102; n += 1) tell(owner.party);
  world.befriend(owner, sara);
  const command = { action: 'generate', mutation_id: newId() };
  const { digest } = await owner.act('manage_user_digest', command);
  expect(digest.metrics).toMatchObject({ connections: 1, unread_signals: 101 });
  expect(digest.insights.counts_exact).toMatchObject({ connections: true, unread_signals: false });
  // The same mutation_id brings back the same digest with replayed set, and no second one is made.
  expect(await owner.act('manage_user_digest', command)).toMatchObject({ replayed: true, digest });
  // Marco acts for the same company from another account, and the owner's digest is not his.
  expect(await marco.act('manage_user_digest', { action: 'get' })).toMatchObject({ digest: null });
});

it('takes interest only in a planned plan, from who runs the context, with today’s rights', async () => {
  // Reads the current grant_version before asking. more is spread last, so a case can put a wrong
  // version in its place.
  async function ask(person: Person, plan_id: string, more = {}) {
    const account = { expected_account_id: person.account.id };
    const { grant_version } = await person.act('get_premium_context_data', account);
    return person.act('register_premium_interest', {
      ...account,
      plan_id,
      mutation_id: newId(),
      expected_grant_version: grant_version,
      ...more,
    });
  }
  // Sara acts as a worker and may ask, but a company plan is not a planned one for her context
  // type.
  expect(await ask(sara, 'company_pro')).toBe(400);
  // Sixty-four letters have the shape of a hash, so the command is accepted and the comparison of
  // versions is what refuses it.
  expect(await ask(sara, 'worker_pro', { expected_grant_version: 'a'.repeat(64) })).toBe(409);
  // The role is refused before the plan and the version are looked at.
  expect(await ask(await world.person('marco', 'ferrerolegno'), 'company_pro')).toBe(403);
  expect(await ask(sara, 'worker_pro')).toMatchObject({ requested: true });
});

/**
 * The receipt carries no id, so the request is looked up in the list, whose first entry is taken
 * to be the one just made.
 */
const request = async (person: Person, request_type: string): Promise<string> => {
  await person.act('manage_privacy_subject_request', { action: 'request', request_type });
  return (await person.act('manage_privacy_subject_request', { action: 'list' })).requests[0].id;
};
const download = (person: Person, request_id: string) =>
  person.act('export_privacy_subject_data', { action: 'export_data', request_id });

it('a copy holds the owner’s own data only, and only while its request is open', async () => {
  const id = await request(sara, 'export');
  const { packet } = await download(sara, id);
  expect(packet.data.worker).toMatchObject([{ full_name: 'Sara Conti' }]);
  expect(packet.not_included).toContain('chat_message');
  // The whole packet is searched as text, which finds these keys at any depth.
  expect(JSON.stringify(packet)).not.toMatch(/"authority"|"password"/);
  // To another account the request does not exist, hence 404 and not 403.
  expect(await download(await world.person('marco'), id)).toBe(404);

  const recruiter = await world.person('marco', 'ferrerolegno');
  // Any role may file a request, but the copy goes to the role of owner only.
  expect(await download(recruiter, await request(recruiter, 'export'))).toBe(403);
  await sara.act('manage_privacy_subject_request', { action: 'cancel', request_id: id });
  expect(await download(sara, id)).toBe(409);
});

it('inventory and copy find tables that nobody told them of', async () => {
  // No code knows these tables. later_note points to Sara by writer_id, which is not enough to put
  // its rows in her copy; later_cv has a worker_id, which is.
  world.db.run('CREATE TABLE later_note (id TEXT, writer_id TEXT, photo_asset_id TEXT)');
  world.db.run(
    "INSERT INTO later_note VALUES ('n1', ?1, 'f1'), ('n2', ?1, NULL), ('n3', 'other', 'f2')",
    sara.party.id,
  );
  world.db.run('CREATE TABLE later_cv (worker_id TEXT, theme TEXT)');
  world.db.run("INSERT INTO later_cv VALUES (?, 'mine'), ('other', 'theirs')", sara.party.id);
  const { packet } = await download(sara, await request(sara, 'export'));
  expect(packet.data.later_cv).toMatchObject([{ theme: 'mine' }]);
  expect(packet.not_included).toContain('later_note');

  // The plan needs a deletion: for an export request it would answer 409.
  const command = { action: 'admin_plan', request_id: await request(sara, 'deletion') };
  expect(await sara.call('manage_privacy_admin_request', command)).toBe(403);
  const plan = await (await world.person('admin')).call('manage_privacy_admin_request', command);
  // n1 and n2 carry Sara's id, which makes 2, and of these only n1 names a file, which makes 1. n3
  // is somebody else's and counts for neither.
  expect(plan.domains).toContainEqual({ entity: 'later_note', count: 2, file_references: 1 });
  // It has its owner's id, but none of the owner's files.
  const consent = plan.domains.find(({ entity }: { entity: string }) => entity === 'radar_consent');
  expect(consent).toMatchObject({ count: 1, file_references: 0 });
  // The plan also names tables it did not scan, so that its counts are not taken for the whole.
  expect(plan.schema_coverage.unscanned_entities).toContainEqual({ entity: 'media_use' });
});

it('an erased worker leaves no request, and no name in another’s inbox', async () => {
  const marco = await world.person('marco');
  tell(marco.party, { by: sara.party, message: 'Sara Conti ti ha scritto.' });
  await request(sara, 'deletion');
  // The test changes nothing but this column, so the loss of the request and of the notice must
  // follow from the update itself.
  world.db.run('UPDATE worker SET account_id = NULL WHERE id = ?', sara.party.id);
  expect((await list(marco)).notifications).toEqual([]);
  expect(world.db.all('SELECT id FROM privacy_request')).toEqual([]);
});
