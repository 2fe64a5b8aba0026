/*
 * Sends every operation of the client's post adapter to this backend in one long story: Sara
 * publishes a post with a picture and a poll, Marco reads, answers and reports it, the admin
 * decides, and Sara deletes it. A proxy around each adapter notes which calls were made and which
 * changed the feed for others without a hint. The order matters, as later calls need the ids, keys
 * and revisions of earlier replies. Both notes are judged at the end, so an operation added to
 * `postCalls` fails the test until the story uses it.
 */
import { expect, it, vi } from 'vitest';
import { createPostAdapter } from '#features/posts/adapter/post.adapter.ts';
import { postCalls } from '#features/posts/adapter/postCalls.records.ts';
import { newId } from '../../core/tools.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 1, 2, 3, 4, 5, 6, 7, 8]);

/** Every operation of the client's adapter, as it sends it: a refusal fails the test. */
it('understands everything that the client says about posts', async () => {
  // As in a build for this backend, which accepts its plain addresses of pictures.
  vi.stubGlobal('__LOCAL_BACKEND__', true);
  const { hints, person } = await openPeople();
  const [sara, marco, admin] = await Promise.all([
    person('sara'),
    person('marco'),
    person('admin'),
  ]);
  const signed = ({ acting, account }: typeof sara) => ({
    ...acting,
    expected_account_id: account.id,
  });
  const viewing = { ...marco.viewing, expected_account_id: marco.account.id };
  const said = new Set<unknown>();
  // The admin's feed stands for what others have on screen. As one string, it shows a difference
  // in any field.
  const seenByOthers = async () => JSON.stringify(await admin.look('get_post_feed', { limit: 50 }));
  const countHints = () => hints.filter(({ payload }) => payload.domain === 'post_activity').length;
  const untold: string[] = [];
  const adapterOf = ({ client }: typeof sara) =>
    new Proxy(
      { ...createPostAdapter(client) },
      {
        get(adapter, name: keyof typeof postCalls) {
          // The row is noted, not the name, so operations that share a row count as said together.
          said.add(postCalls[name]);
          const operation = adapter[name] as (...sent: unknown[]) => Promise<unknown>;
          return async (...sent: unknown[]) => {
            // Both must be read before the operation runs, or there is nothing to compare with.
            const [before, told] = [await seenByOthers(), countHints()];
            const reply = await operation(...sent);
            // Only a visible change without a new hint is noted. An operation that leaves the
            // admin's feed as it was needs no hint, and one that sent a hint needs no second look
            // at the feed.
            if (countHints() === told && before !== (await seenByOthers())) untold.push(name);
            return reply;
          };
        },
      },
    );
  const [author, reader, moderator] = [adapterOf(sara), adapterOf(marco), adapterOf(admin)];
  const as = signed(marco);

  // The upload and the question after it share this request id, by which the picture's own id is
  // learned.
  const picture = { ...signed(sara), request_id: newId() };
  await author.savePostMedia({ ...picture, file: new Blob([png], { type: 'image/png' }) });
  const sent = await author.getPostMediaStatus(picture);
  const { id: image } = sent.item!;
  await author.getPostMediaDraftUrl({ ...signed(sara), id: image });
  await author.getPostMentionCapabilities(signed(sara));
  const created = await author.create({
    ...signed(sara),
    request_id: newId(),
    content: 'Grazie @marco.bellandi',
    privacy: 'everyone',
    location: '',
    external_link: null,
    media_ids: [image],
    poll: { question: 'Torni?', options: ['Sì', 'Certo'] },
    mentions: [{ ...marco.acting, alias: 'Marco.Bellandi' }],
  });
  const { post } = created;
  const post_id = post.id;

  await reader.getFeed({ ...as, limit: 20, feed_mode: 'community', offset: 0 });
  await reader.getDetail({ ...viewing, post_id });
  await reader.getPostMediaUrl({ ...viewing, post_id, id: image });
  await reader.togglePostLike({ ...as, post_id, liked: true });
  await reader.getLikes({ ...viewing, post_id, limit: 80, cursor: null });
  await reader.toggleSavePost({ ...as, post_id, saved: true });
  const saved = await reader.getSavedPosts(as);
  const { items } = saved;
  // Removing names the entry in the list of saved posts as well as the post, so the list has to be
  // read while the post is still saved.
  await reader.removeSavedPost({ ...as, post_id, saved_entry_id: items[0]!.id! });
  expect(await reader.getLikedPosts(as)).toMatchObject({ post_ids: [post_id] });
  await reader.getRepostState({ ...as, post_id });
  await reader.toggleRepost({ ...as, post_id, reposted: true });
  await reader.getPoll({ ...as, post_id });
  // The key ties the vote to the poll as it was published. Options count from zero, so 1 is the
  // second answer.
  await reader.votePoll({ ...as, post_id, poll_key: post.poll_key!, option_index: 1 });
  // This mention gives only a type and an alias, without the id that the post's mention carried.
  const written = await reader.createPostComment({
    ...as,
    post_id,
    client_id: newId(),
    content: ' Arrivo @saraconti ',
    parent_id: null,
    mentions: [{ context_type: 'worker', alias: 'saraconti' }],
    image_asset_id: null,
  });
  const { comment_id } = written as { comment_id: string };
  await reader.getComments({ ...viewing, post_id, limit: 100 });
  await author.toggleCommentReaction({ ...signed(sara), comment_id, reaction: '👍' });
  await author.reportComment({ ...signed(sara), comment_id, reason: 'inappropriate' });
  // The comment goes last, since the reaction and the report before it need it to exist.
  await reader.deletePostComment({ ...as, post_id, comment_id });
  await reader.reportPost({ ...as, post_id, reason: 'other', details: 'Dal menu' });
  const { data: queue } = await moderator.listPending({
    queue: 'reports',
    limit: 50,
    cursor: null,
  });
  // Any report will do for the decision, as long as it names that report's own revision.
  const [report] = (queue as { items: { id: string; revision: number }[] }).items;
  const decision = { target: 'report' as const, expected_revision: report!.revision };
  await moderator.updateModerationStatus(report!.id, 'dismissed', {
    ...decision,
    decision_reason: 'no_violation',
    command_id: newId(),
  });
  await reader.hidePost({ ...as, post_id });
  await reader.unhide({ ...as, post_id });
  // Likes, votes and comments have left the post at revision 1. The update makes it 2, which the
  // deletion must then expect.
  const revised = { ...signed(sara), post_id, expected_revision: 1 };
  await author.updatePostWithMedia({ ...revised, content: 'A presto', mentions: [], poll: null });
  await author.deletePost({ ...revised, expected_revision: 2 });
  // The story's post was the only one, so nothing remains once it is deleted.
  expect(await reader.getFeed(as)).toMatchObject({ items: [] });
  const unsaid = Object.entries(postCalls).filter(([, row]) => !said.has(row));
  expect(
    unsaid.map(([name]) => name),
    'say these here too',
  ).toEqual([]);
  expect(untold, 'others have it on screen: `announceActivity` must tell them').toEqual([]);
});
