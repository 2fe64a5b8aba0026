/*
 * Plays the post procedures through for three people and checks that a block, a deletion or a
 * narrowed privacy cannot be got round by way of a comment, a reaction, a repeated command, a
 * repost or a live hint. A test acts as one person and looks at the outcome as another. A refused
 * call comes back as its bare status number, so it is compared with 400 or 404. Blocks and notices
 * are mostly set straight through `world.command`, while the test that lifts a block goes through
 * the procedure.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { newId } from '../../core/tools.ts';
import { block } from '../../domain/network.ts';
import { notify } from '../../domain/notifications.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;
let chiara: Person;

// The tests block, befriend and delete, so each opens its own world and does not depend on what
// ran before.
beforeEach(async () => {
  world = await openPeople();
  sara = await world.person('sara');
  marco = await world.person('marco');
  chiara = await world.person('chiara');
});

/**
 * `more` is spread last, so a test can add a `parent_id` or put its own `client_id` in place of
 * the new one, which is how the same command gets sent twice.
 */
const comment = (by: Person, post_id: string, more: object = {}) =>
  by.act('manage_post_comment', {
    action: 'create',
    post_id,
    client_id: newId(),
    content: 'Bravissima',
    ...more,
  });

describe('a block', () => {
  const saraBlocksMarco = () => world.command((tools) => block(tools, sara.party, marco.party));

  it('holds for somebody who names no viewer', async () => {
    // Chiara's post is the ground where Sara and Marco can still meet after the block, so it shows
    // whether her comment there is hidden too.
    const [hers, third] = [await sara.publish({}), await chiara.publish({})];
    await comment(sara, third.id);
    saraBlocksMarco();
    const author = { author_context_type: 'worker', author_context_id: sara.party.id };
    expect(await marco.call('get_post_detail', { post_id: hers.id })).toBe(404);
    expect((await marco.call('get_post_feed', author)).items).toEqual([]);
    // The count has to be zero as well, since a 1 beside an empty list would tell Marco that a
    // hidden comment exists.
    const none = { items: [], comments_count: 0 };
    expect(await marco.call('get_post_comments', { post_id: third.id })).toMatchObject(none);
    const { post } = await marco.call('get_post_detail', { post_id: third.id });
    expect(post.comments_count).toBe(0);
    // Chiara is not blocked and still finds one post, so the empty feed above comes from the block
    // and not from a missing post.
    expect((await chiara.call('get_post_feed', author)).items).toHaveLength(1);
  });

  it("holds under a third person's post, and in the inbox", async () => {
    const third = await chiara.publish({});
    const { comment_id } = await comment(sara, third.id);
    saraBlocksMarco();
    // Marco may read the post itself, so this 404 can come only from the parent comment, whose
    // author has blocked him.
    expect(await comment(marco, third.id, { parent_id: comment_id })).toBe(404);
    const reaction = { comment_id, reaction: '👍' };
    expect(await marco.act('manage_post_comment_reaction', reaction)).toBe(404);
    const notice = {
      to: sara.party,
      by: marco.party,
      type: 'system',
      title: 'A',
      message: 'B',
    } as const;
    // The notice is raised directly and not through a comment or a like, so `notify` itself has to
    // drop it.
    world.command((tools) => notify(tools, notice));
    const inbox = 'SELECT * FROM notification WHERE recipient_context_id = ?';
    expect(world.db.all(inbox, sara.party.id)).toEqual([]);
  });
});

it('a repeated command brings back nothing that was deleted since', async () => {
  // Both ids are fixed here so that the later calls are the same commands again and not new ones.
  const [request_id, client_id] = [newId(), newId()];
  const post = await sara.publish({ content: 'Un segreto' }, request_id);
  await comment(marco, post.id, { client_id });
  // What is kept for a repeat may hold ids but no written text, which would otherwise outlive the
  // deletion.
  const receipts = JSON.stringify(world.db.all('SELECT * FROM core_reply'));
  expect(receipts).not.toMatch(/segreto|Bravissima|Conti|Bellandi/);

  await sara.act('manage_post', { action: 'delete', post_id: post.id, expected_revision: 1 });
  // The repeat is answered by reading the post afresh, and as it is gone the answer is 404 instead
  // of the old reply or a second post.
  expect(await sara.publish({ content: 'Un segreto' }, request_id)).toBe(404);
  expect(await comment(marco, post.id, { client_id })).toBe(404);
});

it('a repost is set only to a named state, and undone even when its original went private', async () => {
  const { id: post_id } = await sara.publish({});
  const set = (more: object) =>
    marco.act('manage_post_repost', { action: 'set', post_id, ...more });
  // Without `reposted` the command would be a toggle, and sending it twice would undo it.
  expect(await set({})).toBe(400);
  await set({ reposted: true });
  const patch = { privacy: 'private' };
  await sara.act('manage_post', { action: 'update', post_id, expected_revision: 1, patch });
  // Marco's own repost is found before the original is read, so undoing works although the post is
  // private by now. The next call finds no repost, has to read the original and gets 404.
  expect(await set({ reposted: false })).toMatchObject({ reposted: false, reposts_count: 0 });
  expect(await set({ reposted: true })).toBe(404);
});

it('a repost that its author deletes while it rests does not come back', async () => {
  const { id: post_id } = await sara.publish({});
  const set = { action: 'set', post_id, reposted: true };
  const { repost } = await marco.act('manage_post_repost', set);
  const bar = (action: string) =>
    sara.act('manage_context_block', {
      action,
      target_context_type: 'worker',
      target_context_id: marco.party.id,
    });
  // The block puts the repost to rest without deleting it, so Marco can still remove it by its id
  // while Chiara, who did not write it, cannot.
  await bar('block');
  const remove = { action: 'delete', post_id: repost.id, expected_revision: 1 };
  expect(await chiara.act('manage_post', remove)).toBe(404);
  expect(await marco.act('manage_post', remove)).toMatchObject({ success: true });
  await bar('unblock');
  // An array given to `toMatchObject` must also match in length, so a repost that came back would
  // fail here.
  expect((await chiara.look('get_post_feed')).items).toMatchObject([{ id: post_id }]);
});

it('only who may read a post hears of what others do with it', async () => {
  // Through a company one is somebody else.
  world.db.run('DELETE FROM company_member WHERE account_id = ?', chiara.account.id);
  const forAll = await sara.publish({});
  const forConnections = await sara.publish({ privacy: 'followers' });
  world.befriend(sara, marco);
  async function whoHearsOf({ id }: { id: string }) {
    await comment(marco, id);
    // Writing the comment sends several kinds of hints, so the latest one that names posts is
    // taken, and its own channel is asked who may hear it.
    const { channel, key } = world.hints.findLast(({ payload }) => payload.post_ids)!;
    const mayHear = ({ account }: Person) =>
      channel.mayHear(world.db, { ...account, sessionId: '' }, key);
    return [marco, chiara].map(mayHear);
  }
  expect(await whoHearsOf(forAll)).toEqual([true, true]);
  // Marco is befriended with Sara and Chiara is not, hence true and false for the post that is
  // kept to followers.
  expect(await whoHearsOf(forConnections)).toEqual([true, false]);
  world.command((tools) => block(tools, sara.party, chiara.party));
  expect(await whoHearsOf(forAll)).toEqual([true, false]);
});
