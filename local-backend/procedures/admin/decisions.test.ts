/*
 * Checks who may decide on reviews and post reports, and how a decision is kept. The review tests
 * go through openReviews, while the report tests read an administrator's list through reportsFor
 * and change roles or memberships between two readings. One test works on a bare in-memory
 * database instead and migrates it in two stages, to see what becomes of rows that were there
 * before. Where a number comes back in place of a reply, it is the status of a refusal.
 */
import { DatabaseSync } from 'node:sqlite';
import { expect, it } from 'vitest';
import { reviewModerationCalls } from '#features/admin/reviews/reviews.records.ts';
import { migrate, readMigrations } from '../../core/migrations.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';
import { openTestBackend } from '../../testing.ts';

async function openReviews() {
  const world = await openPeople();
  const admin = await world.person('admin');
  const scope = { ...admin.acting, expected_account_id: admin.account.id };
  // The payload is spread last, so that a test can override part of the scope, as the one with a
  // foreign context_id does.
  const moderate = (payload: object) =>
    admin.call('manage_profile_review_moderation', { ...scope, ...payload });
  return { ...world, admin, scope, moderate };
}

it('lists reviews in pages that the client accepts, each for one status', async () => {
  const { scope, moderate } = await openReviews();
  const asked = { ...scope, status: 'approved', limit: 5 } as const;
  // The client's own reader gets both the reply and the request, so a page that doesn't fit the
  // status or limit asked for fails here.
  const read = async (cursor: object | null) =>
    reviewModerationCalls.listReviews.read(
      await moderate({ action: 'list', ...asked, cursor }),
      asked,
    );
  const first = await read(null);
  const second = await read(first.next_cursor);
  // Two pages of five must give ten different ids. A review repeated across the page boundary
  // would leave the set smaller than ten.
  expect(new Set([...first.items, ...second.items].map(({ id }) => id)).size).toBe(10);
  // The cursor was issued for approved reviews. Its status is part of its scope, so it can't be
  // carried over to the pending list.
  expect(await moderate({ action: 'list', status: 'pending', cursor: first.next_cursor })).toBe(
    400,
  );
});

it('decides a review once, and records who did and why', async () => {
  const { db, admin, moderate } = await openReviews();
  const [{ id, revision }] = (await moderate({ action: 'list' })).items;
  const decision = {
    action: 'decide',
    review_id: id,
    expected_revision: revision,
    command_id: crypto.randomUUID(),
    status: 'rejected',
    reason: 'offensive',
  };
  // The reason offensive belongs to a rejection, so approving with it fails. Both refused attempts
  // use the same command_id as the real decision below, which shows that a refusal doesn't use the
  // id up.
  expect(await moderate({ ...decision, status: 'approved' })).toBe(400);
  expect(await moderate({ ...decision, context_id: 'foreign' })).toBe(403);
  const saved = await moderate(decision);
  expect(saved.items).toMatchObject([{ status: 'rejected', reason: 'offensive' }]);
  // The same command_id gives the first answer again instead of a conflict, although the review is
  // no longer pending.
  expect(await moderate(decision)).toEqual(saved);
  // With a new command_id and the current revision, the only obstacle left is the status: a review
  // that has been decided stays decided.
  const anew = { command_id: crypto.randomUUID(), expected_revision: saved.items[0].revision };
  expect(await moderate({ ...decision, ...anew })).toBe(409);
  // The arrays must be of equal length, so this also proves that neither the refusals nor the
  // repetition left a second entry.
  expect(db.all('SELECT * FROM admin_decision')).toMatchObject([
    { admin_id: admin.account.id, subject_id: id, decision: 'rejected', reason: 'offensive' },
  ]);
});

/**
 * Gives the ids of the reported content that this administrator gets to see. An empty list means
 * that the reports are left to someone else.
 */
const reportsFor = async (admin: Person): Promise<string[]> =>
  (await admin.call('manage_post_moderation', { action: 'list_reports' })).items.map(
    ({ content }: { content: { id: string } }) => content.id,
  );

it.each([
  ['publish', (member: Person) => member.publish({})],
  [
    'change its page',
    (member: Person) =>
      member.call('update_company_profile', {
        companyId: member.party.id,
        patch: { name: 'Forno' },
      }),
  ],
])(
  'has a company judged by whoever it put into its team, until they %s for it',
  async (_act, act) => {
    const { db, befriend, person } = await openPeople();
    const [admin, sara, owner] = [
      await person('admin'),
      await person('sara'),
      await person('davide', 'fornovesuvio'),
    ];
    const companyId = owner.party.id;
    const { id: content_id } = await owner.publish({});
    await sara.act('report_post_content', { content_type: 'post', content_id, reason: 'spam' });
    // The owner alone seats the administrator, who has done nothing for it. Membership of this
    // kind must not take the company's reports away from them.
    const seat = { companyId, action: 'add', userId: admin.account.id, role: 'admin' };
    await owner.call('manage_company_members', seat);
    // This is the same account as admin, now acting for the company. What it does here is what may
    // later count against it as a judge.
    const member = await person('admin', 'fornovesuvio');
    // Whoever only looks around gives these, most without a press.
    befriend(owner, sara);
    const target = { target_context_type: 'worker', target_context_id: sara.party.id };
    const opened = await member.act('manage_chat_conversations', { action: 'open', ...target });
    const { conversation_id } = opened;
    const read = { conversation_id, action: 'mark_read' };
    expect(await member.act('manage_chat_preferences', read)).toMatchObject({ success: true });
    const search = { companyId, action: 'search_users', query: 'sara' };
    expect(await member.call('manage_company_members', search)).toMatchObject({ ok: true });
    // Opening a chat, marking it as read and searching for users don't count as acting for the
    // company, so the report is still listed.
    expect(await reportsFor(admin)).toEqual([content_id]);
    // A single post, or a single change to the company page, is enough to make the company this
    // administrator's own affair.
    await act(member);
    expect(await reportsFor(admin)).toEqual([]);
    // Nor do they judge it once they have left, or are back.
    const own = { companyId, memberId: `member-${admin.account.id}` };
    await member.call('manage_company_members', { ...own, action: 'remove' });
    expect(await reportsFor(admin)).toEqual([]);
    await owner.call('manage_company_members', { ...own, action: 'reactivate' });
    expect(await reportsFor(admin)).toEqual([]);
    // What is noted of its team goes with the company.
    expect(db.run('DELETE FROM company WHERE id = ?', companyId)).toBe(1);
  },
);

// The pattern picks the migrations by the start of their names. A name starting with 72, for
// instance, is among the earlier ones in the second and third case but not in the first, and one
// starting with 71 is among them in none.
it.each([
  // Which migrations the data have had, since when the seats are there, who was noted, and who counts besides.
  ['never noted who acted', /^(?:[0-6]|70)/, '2027-01-01', [], ['admin', 'recruiter']],
  ['have noted it since', /^(?!71|8[7-9]|9)/, '2026-12-01', ['viewer'], ['admin', 'recruiter']],
  ['noted it from the beginning', /^(?!71|8[7-9]|9)/, '2027-01-01', ['viewer'], []],
])('knows whose affair a company is in data that %s', (_data, had, created_at, noted, counting) => {
  const sqlite = new DatabaseSync(':memory:');
  const migrations = readMigrations();
  const earlier = migrations.filter(({ name }) => had.test(name));
  // The rows below are written between the two migrate calls, so the remaining migrations meet
  // data that already exist and have to derive the charges from them.
  migrate(sqlite, earlier);
  sqlite.exec("INSERT INTO company (id, name, created_at) VALUES ('forno', 'Forno', '')");
  // Creates an account whose id doubles as its email, then seats it in the given table, which
  // holds either present or former members.
  const seat = (id: string, role: string, table: string) =>
    sqlite.exec(`INSERT INTO auth_account (id, email, created_at) VALUES ('${id}', '${id}', '');
      INSERT INTO ${table} (company_id, account_id, role, created_at)
      VALUES ('forno', '${id}', '${role}', '${created_at}')`);
  seat('owner', 'owner', 'company_member');
  for (const role of ['admin', 'recruiter', 'viewer']) {
    seat(role, role, 'company_member');
    // These accounts start as former members only. Their names end in "again" because they come
    // back to the team further down.
    seat(`${role} again`, role, 'company_former_member');
  }
  for (const role of noted) {
    sqlite.exec(`UPDATE company_member SET has_acted = 1 WHERE role = '${role}'`);
  }
  migrate(sqlite, migrations);
  const charges = "SELECT account_id FROM account_charge WHERE side_id = 'forno'";
  const running = () =>
    new Set(
      sqlite
        .prepare(charges)
        .all()
        .map(({ account_id }) => account_id),
    );
  // In the second case this gives owner, viewer, admin and recruiter. In the third it gives only
  // owner and viewer, since a seat without a noted act proves there that nobody acted.
  const known = ['owner', ...noted, ...counting];
  expect(running()).toEqual(new Set(known));
  // Leaving the team must not end a charge, or members could judge the company as soon as they had
  // left it.
  sqlite.exec('DELETE FROM company_member');
  expect(running()).toEqual(new Set(known));
  // The former members return with a later date. Where admin and recruiter count without a note,
  // their returning namesakes now count too, but the returning viewer doesn't. In the third case
  // the set stays as it was.
  sqlite.exec(`INSERT INTO company_member (company_id, account_id, role, created_at)
    SELECT company_id, account_id, role, '2027-02-01' FROM company_former_member`);
  expect(running()).toEqual(new Set([...known, ...counting.map((role) => `${role} again`)]));
});

it('leaves what an administrator reports to another one who may decide it', async () => {
  const { db, person } = await openPeople();
  const [admin, sara, marco] = [await person('admin'), await person('sara'), await person('marco')];
  const { id: content_id } = await sara.publish({});
  await admin.act('report_post_content', { content_type: 'post', content_id, reason: 'spam' });
  // With no other administrator about, the report stays with the one who made it. Otherwise nobody
  // could decide it.
  expect(await reportsFor(admin)).toEqual([content_id]);
  db.update('auth_account', sara.account.id, { role: 'admin' });
  // Sara is an administrator now, but the post is hers. She can't take the report over, so it
  // remains with the first one.
  expect([await reportsFor(admin), await reportsFor(sara)]).toEqual([[content_id], []]);
  db.update('auth_account', marco.account.id, { role: 'admin' });
  // Marco neither wrote the post nor reported it, so the report moves to him and leaves the list
  // of the one who made it.
  expect([await reportsFor(admin), await reportsFor(marco)]).toEqual([[], [content_id]]);
  // In the name of a company that has both in its team, too, but not once both have acted for it.
  db.run('DELETE FROM post_report');
  const both = { role: 'admin', authority: 'a', created_at: '' };
  const company_id = (await person('davide', 'fornovesuvio')).party.id;
  for (const { account } of [admin, marco]) {
    db.insert('company_member', { ...both, company_id, account_id: account.id });
  }
  // Marco now reports in the name of the company, while the other administrator merely has a seat
  // in it.
  const together = await person('marco', 'fornovesuvio');
  await together.act('report_post_content', { content_type: 'post', content_id, reason: 'spam' });
  // The one who made the report is passed over even when he did so for a company. The other has
  // not acted for it and may decide.
  expect([await reportsFor(admin), await reportsFor(marco)]).toEqual([[content_id], []]);
  db.run('UPDATE company_member SET has_acted = 1');
  // Once both have acted, no unconcerned administrator is left, and the report is shown to both
  // rather than to nobody.
  expect([await reportsFor(admin), await reportsFor(marco)]).toEqual([[content_id], [content_id]]);
});

it('takes the account for the profile that an administrator lacks, and only there', async () => {
  const { auth, clientFor, db } = await openTestBackend();
  async function ask(name: string, procedure: string, request: object = {}) {
    const { id } = auth.byEmail(`${name}@example.com`)!;
    // The account's own id stands in as the id of a worker context. The tests below find out where
    // that is accepted.
    const payload = { context_type: 'worker', context_id: id, ...request };
    return (await (await clientFor(name)).rpc(procedure, { payload })).status;
  }
  const administer = (name: string) => {
    const { id: expected_account_id } = auth.byEmail(`${name}@example.com`)!;
    return ask(name, 'manage_market_intelligence', { action: 'dashboard', expected_account_id });
  };
  const listen = (name: string) => ask(name, 'get_post_activity_realtime_channel');
  // Without the administrator role, an account that has no profile gets neither the administration
  // nor the channel.
  expect([await administer('nuovo'), await listen('nuovo')]).toEqual([403, 403]);
  db.run("UPDATE auth_account SET role = 'admin' WHERE email = 'nuovo@example.com'");
  expect([await administer('nuovo'), await listen('nuovo')]).toEqual([200, 200]);
  // An administrator who has a profile can't use the account id in its place: the substitute is
  // only for those without one.
  expect([await administer('admin'), await listen('admin')]).toEqual([403, 403]);
  // The role doesn't open this channel, so the exception holds for particular procedures and not
  // for administrators in general.
  expect(await ask('nuovo', 'get_notification_realtime_channel')).toBe(403);
});
