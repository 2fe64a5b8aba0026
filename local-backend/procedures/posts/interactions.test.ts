/*
 * Checks what people do with a post: like, save, hide, repost and comment, and who is told of it.
 * Each test starts from one public post by Sara with the list of hints emptied. Most requests
 * state a wanted result instead of a change, so the tests repeat them and expect the same answer
 * without a second effect. Effects are looked for in three places: the reply, the notification
 * table and the hints sent to clients.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { newId } from '../../core/tools.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;
let chiara: Person;
let post: { id: string; revision: number };

beforeEach(async () => {
  world = await openPeople();
  [sara, marco, chiara] = await Promise.all([
    world.person('sara'),
    world.person('marco'),
    world.person('chiara'),
  ]);
  post = await sara.publish({});
  // Empties the list in place, so hints from publishing the post do not enter the counts below.
  world.hints.length = 0;
});
const notices = (person: Person) =>
  world.db
    .all('SELECT type FROM notification WHERE recipient_context_id = ?', person.party.id)
    .map(({ type }) => type);

describe('a wanted state', () => {
  // The rows that switch something off start from a post that was never marked: asking for a state
  // that already holds is a success, with null for the missing entry.
  it.each([
    ['manage_post_like', { liked: true }, { liked: true, likes_count: 1 }],
    ['manage_post_like', { liked: false }, { liked: false, likes_count: 0 }],
    ['manage_post_collection', { action: 'save' }, { saved: true }],
    ['manage_post_collection', { action: 'unsave' }, { saved: false, saved_entry_id: null }],
    ['manage_post_collection', { action: 'hide' }, { hidden: true }],
    ['manage_post_collection', { action: 'unhide' }, { hidden: false, hidden_entry_id: null }],
    ['manage_post_repost', { action: 'set', reposted: true }, { reposted: true, reposts_count: 1 }],
    ['manage_post_repost', { action: 'set', reposted: false }, { reposted: false, repost: null }],
  ])('%s %j holds when it is asked for again', async (procedure, wanted, expected) => {
    // The first round may change something and the other two must not. A like asked for three
    // times still gives likes_count 1.
    for (let time = 0; time < 3; time += 1) {
      expect(await marco.act(procedure, { post_id: post.id, ...wanted })).toMatchObject(expected);
    }
  });

  it('tells others of what changed, and the author once', async () => {
    // Four requests but three changes: on, nothing, off, on. Sara's own like below is the fourth
    // change, hence four hints. She gets a single notice, as neither Marco's second like nor her
    // own adds one.
    for (const liked of [true, true, false, true]) {
      await marco.act('manage_post_like', { post_id: post.id, liked });
    }
    const own = { post_id: post.id, liked: true };
    const { change_id } = await sara.act('manage_post_like', own);
    // Nothing changed, so there is no change to name, and no hint follows.
    expect(await sara.act('manage_post_like', own)).toMatchObject({ change_id: null });
    expect(notices(sara)).toEqual(['post_like']);
    const activity = world.hints.filter(({ payload }) => payload.domain === 'post_activity');
    expect(activity).toHaveLength(4);
    expect(activity.at(-1)!.payload).toMatchObject({ changed: true, id: change_id });
    await marco.act('manage_post_collection', { action: 'save', post_id: post.id });
    // Saving concerns only the one who saves, so the number of hints stays at four.
    expect(world.hints.filter(({ payload }) => payload.domain)).toHaveLength(4);
  });
});

it('removes the saved post that the list showed, and not one saved anew', async () => {
  const keep = { action: 'save', post_id: post.id };
  const { saved_entry_id } = await marco.act('manage_post_collection', keep);
  const { items } = await marco.look('get_post_feed', { collection: 'saved' });
  expect(items).toMatchObject([{ id: post.id, saved_entry_id, is_saved: true }]);

  const remove = { post_id: post.id, saved_entry_id };
  // The post is saved, but under another entry, so the request is a conflict. This keeps a request
  // from an old list from removing a later save.
  expect(await marco.act('remove_saved_post', { ...remove, saved_entry_id: newId() })).toBe(409);
  const done = { saved: false, already_applied: false };
  expect(await marco.act('remove_saved_post', remove)).toMatchObject(done);
  // The entry is already gone, so the repeated request succeeds and says that it had nothing to
  // do.
  expect(await marco.act('remove_saved_post', remove)).toMatchObject({ already_applied: true });
});

it('shows a hidden post again by its entry, also when nobody can read it any more', async () => {
  const hide = { action: 'hide', post_id: post.id };
  const { hidden_entry_id } = await marco.act('manage_post_collection', hide);
  // Makes every post private, so Marco can no longer read the one he hid. The request below names
  // the entry alone and needs no access to the post.
  world.db.run("UPDATE post SET privacy = 'private'");
  const show = { action: 'unhide', hidden_id: hidden_entry_id };
  // Chiara's request for Marco's entry gets no error, only a null post, and changes nothing:
  // Marco's own request afterwards still finds the entry.
  expect(await chiara.act('manage_post_collection', show)).toMatchObject({ post_id: null });
  expect(await marco.act('manage_post_collection', show)).toMatchObject({ post_id: post.id });
  const again = { hidden: false, post_id: null, already_applied: true };
  expect(await marco.act('manage_post_collection', show)).toMatchObject(again);
});

it('makes a repost a post of its own that speaks for the original', async () => {
  const set = { action: 'set', reposted: true };
  const { repost } = await marco.act('manage_post_repost', { ...set, post_id: post.id });
  // Reposting the repost reposts the original.
  await chiara.act('manage_post_repost', { ...set, post_id: repost.id });
  const detail = await marco.look('get_post_detail', { post_id: repost.id });
  // The record mixes two sources. The repost count of 2 is the original's, from Marco and Chiara,
  // while the like count is that of the repost.
  expect(detail.post).toMatchObject({
    type: 'repost',
    is_repost: true,
    original_post_id: post.id,
    original_post: { id: post.id, creator_full_name: 'Sara Conti', reposted: true },
    reposted: true,
    reposts_count: 2,
    likes_count: 0,
  });
  // Both notices go to Sara, also the one for Chiara, who started from Marco's repost.
  expect(notices(sara)).toEqual(['post_repost', 'post_repost']);
});

it('lists who likes a post, page by page, without those kept apart', async () => {
  for (const person of [marco, chiara]) {
    await person.act('manage_post_like', { post_id: post.id, liked: true });
  }
  const first = await sara.look('get_post_likes', { post_id: post.id, limit: 1 });
  // The page holds one person, but likes_count covers both.
  expect(first).toMatchObject({ has_more: true, likes_count: 2 });
  const cursor = first.next_cursor;
  const second = await sara.look('get_post_likes', { post_id: post.id, limit: 1, cursor });
  const names = [...first.items, ...second.items].map(({ name }) => name);
  // Compared as a set, since the two likes may fall in the same moment and their order is then up
  // to the ids.
  expect(new Set(names)).toEqual(new Set(['Chiara Lombardi', 'Marco Bellandi']));
  expect(second.has_more).toBe(false);
});

describe('comments', () => {
  /** Each a second after the one before, since lists are in the order of time. */
  const say = (person: Person, content: string, more = {}) => {
    world.clock.advance(1000);
    // The further members are spread last, so a test can replace the new client_id with one of its
    // own.
    return person.act('manage_post_comment', {
      action: 'create',
      post_id: post.id,
      client_id: newId(),
      content,
      ...more,
    });
  };
  const read = async (person: Person, asked = {}) =>
    person.look('get_post_comments', { post_id: post.id, ...asked });

  it('answer one another; each person is told once, for the nearest reason', async () => {
    const question = await say(marco, 'Quanto lievita?');
    await say(sara, 'Otto ore', { parent_id: question.comment_id });
    const mentions = [{ context_type: 'worker', alias: 'saraconti' }];
    // Chiara comments on Sara's post and also mentions her. Sara could be told for either reason
    // and gets only the mention; her post_comment notice is from Marco's question.
    await say(chiara, 'Brava @saraconti', { mentions });
    expect(notices(marco)).toEqual(['comment_reply']);
    expect(notices(sara)).toEqual(['post_comment', 'post_mention']);
    const { items, comments_count } = await read(marco);
    // Newest first. Whether a comment can be deleted depends on the reader: here only Marco's own
    // can.
    expect(items).toMatchObject([
      { content: 'Brava @saraconti', can_delete: false },
      { content: 'Otto ore', parent_id: question.comment_id },
      { content: 'Quanto lievita?', can_delete: true, client_id: expect.any(String) },
    ]);
    expect(comments_count).toBe(3);
    expect(await say(marco, 'Qui?', { parent_id: newId() })).toBe(404);
  });

  it('are written once and deleted once, by their author; answers stay', async () => {
    const client_id = newId();
    const { comment_id } = await say(marco, 'Ciao', { client_id });
    // The client_id marks the attempt, so sending it again returns the first comment and adds
    // none.
    expect(await say(marco, 'Ciao', { client_id })).toMatchObject({ comment_id });
    await say(chiara, 'Ciao a te', { parent_id: comment_id });
    const remove = { action: 'delete', post_id: post.id, comment_id };
    // Owning the post gives no right to delete somebody else's comment under it.
    expect(await sara.act('manage_post_comment', remove)).toBe(403);
    const other = await sara.publish({});
    expect(await marco.act('manage_post_comment', { ...remove, post_id: other.id })).toBe(404);
    // The second deletion succeeds as well. The count is 1 both times, since Chiara's answer
    // remains, and its parent then reads as null.
    for (const already_applied of [false, true]) {
      const done = { success: true, comments_count: 1, already_applied };
      expect(await marco.act('manage_post_comment', remove)).toMatchObject(done);
    }
    expect((await read(marco)).items).toMatchObject([{ content: 'Ciao a te', parent_id: null }]);
    const hidden = await sara.publish({ privacy: 'private' });
    // Marco cannot read this post, so he gets 404 and not the success that a repeated deletion
    // gives.
    const guess = { ...remove, post_id: hidden.id, comment_id: newId() };
    expect(await marco.act('manage_post_comment', guess)).toBe(404);
  });

  it('carry one reaction of each reader', async () => {
    const { comment_id } = await say(marco, 'Ciao');
    const react = (reaction: string | null) =>
      sara.act('manage_post_comment_reaction', { comment_id, reaction });
    await react('👍');
    // Replaces the first reaction, so the earlier emoji disappears from the counts altogether and
    // does not stay at zero.
    await react('❤️');
    expect((await read(sara)).items[0].reactions).toEqual({
      counts: { '❤️': 1 },
      viewer_reaction: '❤️',
    });
    // Null takes the reaction back. Marco sees empty counts, not an entry with zero.
    await react(null);
    expect((await read(marco)).items[0].reactions).toEqual({ counts: {}, viewer_reaction: null });
    expect(await react('🔥')).toBe(400);
  });

  it.each([
    ['blanks only', '', {}, 400],
    ['4001 emoji', '🙂'.repeat(4001), {}, 400],
    [
      'a mention that is not in the text',
      'Ciao',
      { mentions: [{ context_type: 'worker', alias: 'saraconti' }] },
      400,
    ],
    ['a picture of somebody else', 'Ecco', { image_asset_id: newId() }, 404],
  ])('refuse %s', async (_what, content, more, status) => {
    expect(await say(marco, content, more)).toBe(status);
  });
});
