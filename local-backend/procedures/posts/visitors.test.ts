/*
 * These tests visit Sara's profile through the client's own adapters, so requests and replies pass
 * the same checks as in the app. A visitor first reads the posts, and each later action sends back
 * the `grant_epoch` that came with the post. Changes also carry an id of their own, so a repeat
 * can be told from a new change. `statusOf` turns a refusal into its status number.
 */
import { readFileSync } from 'node:fs';
import { beforeEach, expect, it } from 'vitest';
import { errorStatus } from '#core/data/errors.ts';
import { createPostAdapter } from '#features/posts/adapter/post.adapter.ts';
import type { ProfilePost } from '#features/profile/posts/profilePost.records.ts';
import { createVisitorPosts } from '#features/profile/posts/visitorPosts.adapter.ts';
import { newId } from '../../core/tools.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;
let chiara: Person;

beforeEach(async () => {
  world = await openPeople();
  [sara, marco, chiara] = await Promise.all([
    world.person('sara'),
    world.person('marco'),
    world.person('chiara'),
  ]);
});

/** Sara's profile through the client's own adapter, which checks every reply. */
const visitAs = ({ client, account, party }: Person) =>
  createVisitorPosts(createPostAdapter(client), {
    accountId: account.id,
    targetId: sara.party.id,
    viewerContextType: party.type,
    viewerContextId: party.id,
  });
const postsFor = async (person: Person) => (await visitAs(person).readPosts(null)).items;
const on = (post: ProfilePost) => ({
  post_id: post.id,
  grant_epoch: post.interaction!.grant_epoch,
});
/**
 * Revision 0 stands for a flag or vote this visitor has not set yet. Spreading the same object
 * again repeats the same mutation, while calling this again makes a new one.
 */
const change = (post: ProfilePost) => ({ ...on(post), mutation_id: newId(), expected_revision: 0 });
const comment = (post: ProfilePost) => ({
  ...on(post),
  client_id: newId(),
  content: 'Brava!',
  parent_id: null,
});
const statusOf = (attempt: Promise<unknown>) => attempt.then(() => 200, errorStatus);

it('shows each visitor the posts of their audience, and the author what strangers see', async () => {
  for (const privacy of ['public', 'followers', 'private']) await sara.publish({ privacy });
  world.befriend(sara, marco);
  // Sorted by name, so the order of the posts does not matter here.
  const audiences = async (person: Person) =>
    (await postsFor(person)).map(({ privacy }) => String(privacy)).sort();
  expect(await audiences(marco)).toEqual(['followers', 'public']);
  expect(await audiences(chiara)).toEqual(['public']);
  // Sara sees neither her followers' post nor her private one on this page, and cannot edit or
  // write there.
  expect(await postsFor(sara)).toMatchObject([
    { privacy: 'public', can_edit: false, interaction: { can_write: false } },
  ]);
});

it('reads on behind the cursor', async () => {
  // One more than a page holds: 20 come first, and the cursor leads to the last one.
  for (let made = 0; made < 21; made += 1) await sara.publish({});
  const first = await visitAs(marco).readPosts(null);
  const second = await visitAs(marco).readPosts(first.next_cursor);
  expect([first.items.length, second.items.length, second.has_more]).toEqual([20, 1, false]);
});

it('refuses everything once the profile no longer shares its posts', async () => {
  await sara.publish({});
  const [post] = await postsFor(marco);
  // The post was read before this change, so Marco still holds a grant that used to work. He is
  // not connected to Sara, and every call now answers 404, as if the profile showed no posts.
  world.db.update('worker', sara.party.id, { visibility: { posts: 'followers' } });
  const posts = visitAs(marco);
  expect(await statusOf(posts.readPosts(null))).toBe(404);
  expect(await statusOf(posts.readComments(post!.id, null))).toBe(404);
  expect(await statusOf(posts.setFlag({ ...change(post!), action: 'like', desired: true }))).toBe(
    404,
  );
  expect(await statusOf(posts.createComment(comment(post!)))).toBe(404);
});

it('counts a repeated like once, and refuses an old revision, a foreign grant and a foreign post', async () => {
  await sara.publish({});
  const foreign = await chiara.publish({});
  const [post] = await postsFor(marco);
  const { setFlag } = visitAs(marco);
  const like = { ...change(post!), action: 'like', desired: true } as const;
  expect(await setFlag(like)).toMatchObject({ likes_count: 1, already_applied: false });
  expect(await setFlag(like)).toMatchObject({ likes_count: 1, already_applied: true });
  // A new mutation that still expects revision 0, while the first like has moved it to 1.
  expect(await statusOf(setFlag({ ...like, mutation_id: newId(), desired: false }))).toBe(409);

  // Likes and saves keep separate revisions, so 0 is still right here after the like.
  const save = { ...change(post!), action: 'save', desired: true } as const;
  expect(await statusOf(setFlag({ ...save, grant_epoch: newId() }))).toBe(409);
  // Chiara's post exists and is public, but it is not on Sara's profile.
  expect(await statusOf(setFlag({ ...save, post_id: foreign.id }))).toBe(404);
  await setFlag(save);
  // The refused attempts left no trace: each flag has moved exactly once.
  expect(await postsFor(marco)).toMatchObject([
    { is_liked: true, is_saved: true, interaction: { like_revision: 1, save_revision: 1 } },
  ]);
});

it('takes a vote on a reposted poll, and shows results only then', async () => {
  const poll = { question: 'Pane o focaccia?', options: ['Pane', 'Focaccia'] };
  const original = await chiara.publish({ poll });
  // The repost puts Chiara's poll on Sara's profile, while the poll itself stays with the
  // original, whose id and key are used below.
  const reposting = await createPostAdapter(sara.client).toggleRepost({
    ...sara.acting,
    post_id: original.id,
    reposted: true,
  });
  expect(reposting.reposted).toBe(true);
  const [post] = await postsFor(marco);
  const posts = visitAs(marco);
  expect(await posts.readPoll(post!)).toMatchObject({ poll_post_id: original.id, counts: null });
  const vote = { ...change(post!), poll_key: original.poll_key, option_index: 1 };
  // Options count from 0, so index 1 is 'Focaccia' and the counts become [0, 1]. The repeated vote
  // leaves them so.
  expect(await posts.vote(post!, vote)).toMatchObject({ counts: [0, 1], already_applied: false });
  expect(await posts.vote(post!, vote)).toMatchObject({ counts: [0, 1], already_applied: true });
});

it('writes a comment with its image once, and lets only its author delete it', async () => {
  await sara.publish({});
  const [post] = await postsFor(marco);
  const posts = visitAs(marco);
  const bytes = readFileSync(
    new URL('../../../src/ui/images/quillorant-flusso.png', import.meta.url),
  );
  const image = { file: new Blob([bytes], { type: 'image/png' }), request_id: newId() };
  const sent = comment(post!);
  const image_asset_id = await posts.stageImage(sent, image);
  // The same request id gives the same asset, so an upload can be tried again without storing a
  // second image.
  expect(await posts.stageImage(sent, image)).toBe(image_asset_id);
  const { comment_id } = await posts.createComment({ ...sent, image_asset_id });
  // The same `client_id` finds the comment already written, and the count stays at 1.
  expect(await posts.createComment({ ...sent, image_asset_id })).toMatchObject({
    comment_id,
    comments_count: 1,
    already_applied: true,
  });

  const { items } = await visitAs(chiara).readComments(post!.id, null);
  expect(items).toMatchObject([{ can_delete: false, image: { id: image_asset_id } }]);
  // Chiara uses the grant from her own reading, so the 403 is about whose comment it is and not
  // about the grant.
  const [hers] = await postsFor(chiara);
  expect(await statusOf(visitAs(chiara).deleteComment({ ...on(hers!), comment_id }))).toBe(403);
  const removal = { ...on(post!), comment_id };
  expect(await posts.deleteComment(removal)).toMatchObject({ already_deleted: false });
  expect(await posts.deleteComment(removal)).toMatchObject({ already_deleted: true });
  // The reply has a new `client_id`, so it is no repeat. It is refused because its parent has been
  // deleted.
  expect(await statusOf(posts.createComment({ ...comment(post!), parent_id: comment_id }))).toBe(
    409,
  );
});
