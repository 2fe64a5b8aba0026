/*
 * These tests change a profile's openness, a post's privacy, a block or a connection, and then
 * check who can still read the post, its reposts and its comments. Reading is tested through
 * feeds, details and lists, and also through `world.hints`, the recorded signals that tell open
 * screens to read again. Tests that look for a signal empty that array just before the change, so
 * that an older one cannot satisfy them. The tests on reposts share one post and two reposts of
 * it, made anew before each.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { topicOf } from '../../core/channel.ts';
import { minute } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;
let chiara: Person;
let luca: Person;

beforeEach(async () => {
  world = await openPeople();
  const logins = ['sara', 'marco', 'chiara', 'luca'];
  const people = await Promise.all(logins.map((login) => world.person(login)));
  // Mapping loses the number of entries, so the cast restores it. The order must stay that of
  // `logins`.
  [sara, marco, chiara, luca] = people as [Person, Person, Person, Person];
});

const feedOf = async (person: Person, asked = {}): Promise<string[]> =>
  (await person.look('get_post_feed', asked)).items.map(({ id }: { id: string }) => id);
/**
 * The first person acts and the second is the target. Passing 'unblock' takes the block back.
 */
const bar = (by: Person, { party: { type, id } }: Person, action = 'block') =>
  by.act('manage_context_block', { action, target_context_type: type, target_context_id: id });
/**
 * Reads the current revision from the table first, so a test can patch the same post repeatedly
 * without keeping count. The post must exist.
 */
const patch = (by: Person, post_id: string, change: object) => {
  const { revision } = world.db.get<{ revision: number }>(
    'SELECT revision FROM post WHERE id = ?',
    post_id,
  )!;
  const update = { action: 'update', post_id, expected_revision: revision, patch: change };
  return by.act('manage_post', update);
};
/** Each a minute after the one before, since the last repost stands for all. */
async function repost(by: Person, post_id: string): Promise<string> {
  world.clock.advance(minute);
  const set = { action: 'set', post_id, reposted: true };
  return (await by.act('manage_post_repost', set)).repost.id;
}
/** Which screens somebody is told to read again. */
const topicsFor = ({ account }: Person) =>
  world.hints
    .filter(({ channel, key }) => channel.mayHear(world.db, { ...account, sessionId: '' }, key))
    .map(({ channel, key }) => topicOf(channel, key));
/**
 * Returns the new comment's id, or the bare status when the call was refused: a number has no
 * `comment_id`, so the reply itself is passed on. `more` can add a `parent_id` to make it a reply.
 */
const comment = async (by: Person, post_id: string, more: object = {}) => {
  const words = { content: 'Che brutta gente', client_id: newId(), ...more };
  const reply = await by.act('manage_post_comment', { action: 'create', post_id, ...words });
  return reply.comment_id ?? reply;
};

it('a post reaches no further than its author’s profile', async () => {
  // Through a company one is somebody else.
  world.db.run('DELETE FROM company_member');
  const { id: post_id } = await sara.publish({});
  world.befriend(sara, marco);
  const author = { author_context_type: 'worker', author_context_id: sara.party.id };
  // The comment is written to cause a fresh signal naming posts, and `findLast` picks it up. Each
  // person then yields four answers: entries in the general feed, entries on the author's page,
  // whether the detail opens, and whether the signal may reach them. A refused detail is a number
  // without a `post`, so it counts as false.
  async function readers() {
    await comment(sara, post_id);
    const { channel, key } = world.hints.findLast(({ payload }) => payload.post_ids)!;
    const reads = async (person: Person) => [
      await feedOf(person).then((ids) => ids.length),
      await feedOf(person, author).then((ids) => ids.length),
      (await person.look('get_post_detail', { post_id })).post?.id === post_id,
      channel.mayHear(world.db, { ...person.account, sessionId: '' }, key),
    ];
    return Promise.all([sara, marco, chiara].map(reads));
  }
  const [yes, no] = [
    [1, 1, true, true],
    [0, 0, false, false],
  ];
  expect(await readers()).toEqual([yes, yes, yes]);
  for (const is_public of [false, true]) {
    // Emptied so that the signal expected below can only come from the profile change, not from
    // the comments in `readers`.
    world.hints.length = 0;
    await sara.act('update_worker_profile_core', { patch: { is_public } });
    expect(world.hints).toContainEqual(
      expect.objectContaining({ payload: expect.objectContaining({ domain: 'post_activity' }) }),
    );
    // Closing the profile shuts out only Chiara, who has no connection to Sara. Marco was
    // befriended and keeps all four, and opening it again gives Chiara everything back.
    expect(await readers()).toEqual([yes, yes, is_public ? yes : no]);
  }
});

it('nobody reads a comment whose writer is apart from whose post it is', async () => {
  const { id: post_id } = await sara.publish({});
  // Marco comments on the post and on Chiara's repost of it. `ids` follows the order of `posts`,
  // and the loop further down relies on that to pair them.
  const posts = [post_id, await repost(chiara, post_id)];
  const ids = await Promise.all(posts.map((id) => comment(marco, id)));
  world.befriend(luca, marco);
  // For each of the two posts this gives the previewed comments, the count on the post, the
  // comments listed and the count sent with the list. The four must agree, or a hidden comment
  // would still show up in a number.
  const seen = () =>
    Promise.all(
      posts.map(async (id) => {
        const asked = { post_id: id, activity_preview: true };
        const { post } = await luca.look('get_post_detail', asked);
        const { items, comments_count } = await luca.look('get_post_comments', { post_id: id });
        return [post.activity.items.length, post.comments_count, items.length, comments_count];
      }),
    );
  const [there, gone] = [
    [1, 1, 1, 1],
    [0, 0, 0, 0],
  ];
  expect(await seen()).toEqual([there, there]);
  // Luca is on neither side of this block and is connected to Marco, yet he loses both comments,
  // including the one under Chiara's repost.
  await bar(marco, sara);
  expect(await seen()).toEqual([gone, gone]);
  for (const [index, comment_id] of ids.entries()) {
    const report = { content_type: 'comment', content_id: comment_id, reason: 'harassment' };
    // Replying, reacting and reporting all get the answer for a comment that does not exist.
    expect(await comment(luca, posts[index]!, { parent_id: comment_id })).toBe(404);
    const reaction = { comment_id, reaction: '👍' };
    expect(await luca.act('manage_post_comment_reaction', reaction)).toBe(404);
    expect(await luca.act('report_post_content', report)).toBe(404);
  }
  await bar(marco, sara, 'unblock');
  // Both come back after the unblocking, so the block had only hidden them.
  expect(await seen()).toEqual([there, there]);
});

describe('a repost', () => {
  let post_id: string;
  let first: string;
  let last: string;

  beforeEach(async () => {
    post_id = (await sara.publish({})).id;
    first = await repost(chiara, post_id);
    last = await repost(marco, post_id);
    for (const person of [sara, chiara, marco]) world.befriend(luca, person);
    // Sara is connected to Chiara but not to Marco. That is why Marco's repost rests and Chiara's
    // stays when the post is narrowed to followers.
    world.befriend(sara, chiara);
  });
  // Luca's view of who reposted: the count and the names, latest first. Both are read because each
  // has to leave out a resting repost.
  const activity = async () => {
    const { post } = await luca.look('get_post_detail', { post_id, activity_preview: true });
    const { items } = post.activity as { items: { actor: { name: string } }[] };
    return { count: post.reposts_count, names: items.map(({ actor }) => actor.name) };
  };

  // The changes are functions because the people and ids they use are assigned only in
  // `beforeEach`, after this table has been built.
  it.each([
    ['its author was blocked', () => bar(sara, marco)],
    ['its author is no connection', () => patch(sara, post_id, { privacy: 'followers' })],
    ['it is for its author only', () => patch(marco, last, { privacy: 'private' })],
  ])('rests while %s, and another takes its place', async (_why, happen) => {
    // Two reposts exist, but only the later one is listed beside the post. The earlier one appears
    // once the later rests.
    expect(await feedOf(luca)).toEqual([last, post_id]);
    expect(await activity()).toEqual({ count: 2, names: ['Marco Bellandi', 'Chiara Lombardi'] });
    await happen();
    expect(await feedOf(luca)).toEqual([first, post_id]);
    expect(await activity()).toEqual({ count: 1, names: ['Chiara Lombardi'] });
    expect(await luca.look('get_post_detail', { post_id: last })).toBe(404);
  });

  it('hides its post for good, until that is shown again', async () => {
    const { hidden_entry_id } = await luca.act('manage_post_collection', {
      action: 'hide',
      post_id: last,
    });
    // A repost without words is hidden as the post it shows. This newer one, by somebody else,
    // therefore does not bring it back.
    await repost(sara, post_id);
    expect(await feedOf(luca)).toEqual([]);
    const { items } = await luca.look('get_post_feed', { collection: 'hidden' });
    // The entry names the original, although the repost's id was sent.
    expect(items).toMatchObject([{ id: post_id, hidden_entry_id }]);
    await luca.act('manage_post_collection', { action: 'unhide', hidden_id: hidden_entry_id });
    expect(await feedOf(luca)).toHaveLength(2);
  });

  it('is hidden with its words, and an earlier one takes its place', async () => {
    await patch(marco, last, { content: 'Da leggere' });
    await luca.act('manage_post_collection', { action: 'hide', post_id: last });
    // With words of its own the repost is hidden by itself, so the post stays in the feed, unlike
    // in the test before.
    expect(await feedOf(luca)).toEqual([first, post_id]);
  });

  it('goes from a company’s open page when the post’s author leaves the community or blocks it', async () => {
    const ferrero = await world.person('giulia', 'ferrerolegno');
    await repost(ferrero, post_id);
    world.hints.length = 0;
    await sara.act('update_worker_profile_core', { patch: { is_public: false } });
    // Luca took no part in the change, but he may be looking at the company's page, so its topic
    // must reach him.
    expect(topicsFor(luca)).toContain(`quillorant-company-profile:${ferrero.party.id}`);
    await sara.act('update_worker_profile_core', { patch: { is_public: true } });
    expect(await bar(sara, ferrero)).toMatchObject({ blocked: true });
  });

  it('rests on every open screen once its author and the post’s are no longer connected', async () => {
    await patch(sara, post_id, { privacy: 'followers' });
    // Marco's later repost already rests here, since he is not connected to Sara.
    expect(await feedOf(luca)).toEqual([first, post_id]);
    const target = { target_context_type: 'worker', target_context_id: sara.party.id };
    // Removing the connection needs its id, revision and write version, all taken from this
    // reading.
    const tie = await chiara.act('get_network_commands', { ...target, action: 'status' });
    world.hints.length = 0;
    await chiara.act('manage_network_command', {
      action: 'remove',
      connection_id: tie.connection_id,
      expected_revision: tie.revision,
      expected_write_version: tie.write_access.version,
      mutation_id: newId(),
    });
    // Chiara's repost rests too now. Luca is still connected to Sara and keeps the post itself.
    expect(await feedOf(luca)).toEqual([post_id]);
    expect(topicsFor(luca)).toContain('quillorant-post-activity');
  });

  it('leaves the post to those who saved it there', async () => {
    const withWords = await repost(luca, post_id);
    await patch(luca, withWords, { content: 'Da leggere' });
    // Saving a bare repost saves the post it shows, so the entry is listed below under `post_id`.
    // The worded repost saved next gets an entry of its own.
    const { saved_entry_id } = await chiara.act('manage_post_collection', {
      action: 'save',
      post_id: last,
    });
    // The later save comes first in the list, so the two must not share a time.
    world.clock.advance(minute);
    await chiara.act('manage_post_collection', { action: 'save', post_id: withWords });
    const saved = () => chiara.look('get_post_feed', { collection: 'saved' });
    expect((await saved()).items).toMatchObject([
      { id: withWords, is_saved: true },
      { id: post_id, is_saved: true, saved_entry_id },
    ]);
    const { post } = await chiara.look('get_post_detail', { post_id: last });
    expect(post).toMatchObject({ is_saved: true, saved_entry_id });

    for (const person of [marco, luca]) {
      await person.act('manage_post_repost', { action: 'set', post_id, reposted: false });
    }
    // With both reposts withdrawn, the post saved through Marco's is still there.
    expect((await saved()).items).toMatchObject([{ id: post_id, is_saved: true }]);
    const remove = { action: 'delete', post_id, expected_revision: 1 };
    expect(await sara.act('manage_post', remove)).toMatchObject({ success: true });
    expect((await saved()).items).toEqual([]);
  });

  // `refuseWords` is a function declaration further down in this block. It is hoisted, so the
  // table can already name it.
  it.each([
    ['their author takes them away', () => patch(marco, last, { content: '' })],
    ['moderators refuse them', refuseWords],
  ])('leaves the post to those who saved it for its words, once %s', async (_what, happen) => {
    await patch(marco, last, { content: 'Da leggere' });
    const found = { post_id: last };
    const { saved_entry_id } = await luca.act('manage_post_collection', {
      ...found,
      action: 'save',
    });
    await happen();
    const saved = () => luca.look('get_post_feed', { collection: 'saved' });
    // The entry keeps its id but now leads to the original. Removal goes by that id, so it still
    // works with the repost's old `post_id`.
    expect((await saved()).items).toMatchObject([{ id: post_id, saved_entry_id }]);
    // From a list that was read before.
    await luca.act('remove_saved_post', { ...found, saved_entry_id });
    expect((await saved()).items).toEqual([]);
  });

  it('is made anew once moderators have refused it', async () => {
    await patch(marco, last, { content: 'Da leggere' });
    await refuseWords();
    // The one repost still counted is Chiara's. Marco's refused one no longer marks the post as
    // reposted by him.
    const state = { reposted: false, reposts_count: 1 };
    expect((await marco.look('get_post_detail', { post_id })).post).toMatchObject(state);
    const get = { action: 'get', post_id };
    expect(await marco.act('manage_post_repost', get)).toMatchObject(state);
    const again = await repost(marco, post_id);
    expect(await feedOf(luca)).toEqual([again, post_id]);
  });

  // Reports the repost as Luca and has the admin uphold it. Both revisions are read from the list,
  // so this works however often the words were edited before. It takes the first entry, so no
  // other report should be waiting.
  async function refuseWords() {
    const report = { content_type: 'post', content_id: last, reason: 'harassment' };
    await luca.act('report_post_content', report);
    const admin = await world.person('admin');
    const { items } = await admin.call('manage_post_moderation', { action: 'list_reports' });
    const { id, revision: expected_revision, content_revision } = items[0];
    const refusal = { action: 'review_report', status: 'actioned', decision_reason: 'harassment' };
    await admin.call('manage_post_moderation', {
      ...{ ...refusal, id, expected_revision, command_id: newId() },
      expected_content_revision: content_revision,
    });
  }
});
