/*
 * Each test runs reports and moderators' decisions against a freshly opened world, so no test sees
 * another's posts or notices. A reader reports through `report`, the admin reads the two lists
 * through `queue` and settles an entry through `decide`. A refused call comes back as its bare
 * status number instead of throwing, which is why replies are compared with 400, 403, 404 or 409.
 * Decisions name the revision that was read, and much of what is tested is what happens when that
 * revision is no longer the current one.
 */
import { beforeEach, expect, it } from 'vitest';
import { minute } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;
let admin: Person;

beforeEach(async () => {
  world = await openPeople();
  [sara, marco, admin] = await Promise.all([
    world.person('sara'),
    world.person('marco'),
    world.person('admin'),
  ]);
});

const report = (person: Person, content_id: string, content_type = 'post') =>
  person.act('report_post_content', { content_type, content_id, reason: 'spam' });
/**
 * The default is evaluated at each call, so it picks up the `admin` that `beforeEach` has just
 * assigned.
 */
const moderate = (payload: object, person = admin) =>
  person.call('manage_post_moderation', payload);
const queue = async (name: 'pending' | 'reports') =>
  (await moderate({ action: `list_${name}` })).items;
/**
 * The status picks the action: 'approved' and 'rejected' take a post's id, while other statuses
 * take a report's id. `more` is spread last, so it can override `expected_revision` or
 * `command_id`. Without it each call carries a new command id and counts as a separate decision,
 * not a repeat.
 */
const decide = (id: string, status: string, more: object = {}) =>
  moderate({
    action: status === 'approved' || status === 'rejected' ? 'set_post_status' : 'review_report',
    id,
    status,
    expected_revision: 1,
    decision_reason: 'spam',
    command_id: newId(),
    ...more,
  });

it('takes one report of each reader, and none of one’s own', async () => {
  const { id } = await sara.publish({});
  expect(await report(marco, id)).toEqual({ success: true, already_reported: false });
  expect(await report(marco, id)).toEqual({ success: true, already_reported: true });
  expect(await report(sara, id)).toBe(400);
  expect(await report(marco, newId())).toBe(404);
  // Matching an array also checks its length, so this proves that the repeated report added no
  // second entry. Revision 1 shows that it did not touch the first one either.
  expect(await queue('reports')).toMatchObject([
    { reason: 'spam', revision: 1, content_type: 'post', content: { id }, content_revision: 1 },
  ]);
  expect(await moderate({ action: 'list_reports' }, marco)).toBe(403);
});

it('puts a post before the moderators after three reports; until then it stays', async () => {
  const { id } = await sara.publish({});
  for (const login of ['marco', 'chiara', 'luca']) {
    // Checked before each report, so the list is seen empty after none, one and two reports. The
    // third one moves the post.
    expect(await queue('pending')).toEqual([]);
    await report(await world.person(login), id);
  }
  // The post changes status but keeps revision 1, the one `decide` sends by default.
  expect(await queue('pending')).toMatchObject([{ id, revision: 1, status: 'pending' }]);
  expect((await marco.look('get_post_feed')).items).toMatchObject([{ id, status: 'approved' }]);

  // The id and status are right here, and the wrong revision alone gets the refusal.
  expect(await decide(id, 'rejected', { expected_revision: 2 })).toBe(409);
  const command = { command_id: newId() };
  const done = { success: true, status: 'rejected', post_id: id };
  expect(await decide(id, 'rejected', command)).toMatchObject(done);
  // The same command id gives the first answer again. The next call has a new id and still expects
  // revision 1, so it is refused.
  expect(await decide(id, 'rejected', command)).toMatchObject(done);
  // By a second moderator, whose queue is older than the first one's verdict.
  expect(await decide(id, 'approved')).toBe(409);
  for (const reader of [marco, sara]) {
    expect((await reader.look('get_post_feed')).items).toEqual([]);
  }
  // Rejecting the post also settles the three reports on it, though none was decided by itself.
  expect([await queue('pending'), await queue('reports')]).toEqual([[], []]);
  // The whole table is read: the repeated command sent no second notice, and the three who
  // reported got none.
  expect(world.db.all('SELECT title FROM notification')).toEqual([{ title: 'Post rimosso' }]);
});

// The quotation ends after 120 characters: seven times the 16 of 'Guadagna subito ' make 112,
// 'Guadagn' adds 7 and the ellipsis 1. A post without text is named by its date instead.
it.each([
  ['Guadagna subito '.repeat(100), /^Il tuo post «(Guadagna subito ){7}Guadagn…» non/],
  ['', /^Il tuo post del \d{1,2} [a-z]+ \d{4} non/],
])('tells its author which post was removed, in few words', async (content, message) => {
  const { id } = await sara.publish({ content: 'Da rileggere' });
  // Only the content is written, past the usual update call, so the decision below can still
  // expect content revision 1.
  world.db.run('UPDATE post SET content = ? WHERE id = ?', content, id);
  await report(marco, id);
  const [found] = await queue('reports');
  await decide(found.id, 'actioned', { expected_content_revision: 1 });
  expect(world.db.all('SELECT message FROM notification')).toEqual([
    { message: expect.stringMatching(message) },
  ]);
});

it('acts on a report only while it shows what was decided about', async () => {
  const post = await sara.publish({});
  await report(marco, post.id);
  const [{ id }] = await queue('reports');
  const change = { action: 'update', post_id: post.id, expected_revision: 1 };
  await sara.act('manage_post', { ...change, patch: { content: 'Ora è un altro testo' } });
  // The edit has raised the post and its pending report to revision 2. Removal is refused, and so
  // is a dismissal, which names no content revision but still expects the report at 1.
  expect(await decide(id, 'actioned', { expected_content_revision: 1 })).toBe(409);
  expect(await decide(id, 'dismissed')).toBe(409);
  expect(await queue('reports')).toMatchObject([{ revision: 2, content_revision: 2 }]);
  const read = { expected_revision: 2 };
  expect(await decide(id, 'dismissed', read)).toMatchObject({ report_id: id });
  expect(await queue('reports')).toEqual([]);
  // Dismissing the report leaves the post in the feed.
  expect((await marco.look('get_post_feed')).items).toHaveLength(1);
});

it('takes the report of a repost for what it says: the original, or words of its own', async () => {
  const { id: post_id } = await sara.publish({ content: 'Guadagna subito' });
  const [chiara, luca] = [await world.person('chiara'), await world.person('luca')];
  const set = { action: 'set', post_id, reposted: true };
  const { repost: bare } = await chiara.act('manage_post_repost', set);
  const { repost: worded } = await luca.act('manage_post_repost', set);
  const change = { action: 'update', post_id: worded.id, expected_revision: 1 };
  await luca.act('manage_post', { ...change, patch: { content: 'Che sciocchi' } });
  // A repost without words stands for the original, so Sara would be reporting her own post.
  expect(await report(sara, bare.id)).toBe(400);
  await report(marco, worded.id);
  // This gives the two reports different times. The later one, on the bare repost, then comes
  // first in the list.
  world.clock.advance(minute);
  await report(marco, bare.id);

  const [ofOriginal, ofWords] = await queue('reports');
  expect(ofOriginal.content).toMatchObject({ id: post_id, content: 'Guadagna subito' });
  expect(ofWords.content).toMatchObject({ id: worded.id, original_post: { id: post_id } });
  const left = async () => (await marco.look('get_post_feed')).items.length;
  // The worded repost was edited once, so its content is at revision 2, while the original is
  // still at 1.
  await decide(ofWords.id, 'actioned', { expected_content_revision: 2 });
  expect(await left()).toBe(2);
  await decide(ofOriginal.id, 'actioned', { expected_content_revision: 1 });
  // Removing the original takes the bare repost out of the feed with it.
  expect(await left()).toBe(0);
});

it('takes another report once the author has rewritten what was decided about', async () => {
  const { id: post_id } = await sara.publish({});
  const again = { already_reported: true };
  await report(marco, post_id);
  const [{ id }] = await queue('reports');
  const rewrite = (expected_revision: number) => {
    const change = { action: 'update', post_id, expected_revision };
    return sara.act('manage_post', { ...change, patch: { content: `Testo ${expected_revision}` } });
  };
  await rewrite(1);
  // The first report is still pending, so the rewrite alone does not open the way for another.
  expect(await report(marco, post_id)).toMatchObject(again);
  await decide(id, 'dismissed', { expected_revision: 2 });
  expect(await report(marco, post_id)).toMatchObject(again);
  await rewrite(2);
  // The decision was made about post revision 2 and the post is now at 3, so the same row is
  // reopened. It keeps its id, and the reopening brings the report to revision 4.
  expect(await report(marco, post_id)).toMatchObject({ already_reported: false });
  expect(await report(marco, post_id)).toMatchObject(again);
  expect(await queue('reports')).toMatchObject([{ id, revision: 4, content_revision: 3 }]);
});

it('removes a reported comment', async () => {
  const post = await sara.publish({});
  const comment = { action: 'create', post_id: post.id, client_id: newId(), content: 'Compra qui' };
  const { comment_id } = await marco.act('manage_post_comment', comment);
  await report(sara, comment_id, 'comment');
  const [{ id, content }] = await queue('reports');
  expect(content).toMatchObject({ id: comment_id, post_id: post.id, content: 'Compra qui' });
  // No content revision is sent for a comment; the report's own revision is enough.
  expect(await decide(id, 'actioned')).toMatchObject({ success: true });
  expect((await sara.look('get_post_comments', { post_id: post.id })).items).toEqual([]);
  // Choosing by title keeps other notices out, and the recipient must be the comment's author, not
  // the post's.
  const told = 'SELECT recipient_context_id AS id, message FROM notification WHERE title = ?';
  const message =
    'Il tuo commento «Compra qui» non rispetta le regole della community ed è stato eliminato.';
  expect(world.db.all(told, 'Commento rimosso')).toEqual([{ id: marco.party.id, message }]);
});
