import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import type { HintClient } from '#backend/hintChannels.ts';
import { payloadOf } from '#backend/operation.records.ts';
import { bindOperations, createOperationSender } from '#backend/operations.ts';
import { createPostActivityChannel } from '#backend/postActivityChannel.ts';
import { checkReply } from '#core/data/exact.ts';
import { commands } from './commands.records.ts';
import { comments } from './comments.records.ts';
import { interactions } from './interactions.records.ts';
import { pictures } from './media.records.ts';
import { decisionOn, moderation } from './moderation.records.ts';
import { feedPage } from './post.records.ts';
import type { PostMediaService, PostService } from './postService.records.ts';
import { type ProfilePostService, profilePosts } from './profilePosts.records.ts';
import { collectionOf, reads } from './reads.records.ts';

export interface PostAdapter extends Required<PostService>, PostMediaService, ProfilePostService {}

/** Everything that the backend does with posts, as the tables of this folder describe it. */
export function createPostAdapter(client: CallableClient & HintClient): PostAdapter {
  const activity = createPostActivityChannel(client);
  const send = createOperationSender(
    createBackendCaller(client),
    (payload, request, { expectedAccountId, assertCurrent }) => {
      if (!payload.activity_preview) return request();
      const scope = { ...payload, expected_account_id: expectedAccountId };
      return activity.read(scope, request, { assertCurrent });
    },
  );
  const operations = bindOperations(send, {
    ...reads,
    ...commands,
    ...interactions,
    ...comments,
    ...moderation,
    ...pictures,
    ...profilePosts,
  });

  /** What somebody saved or likes, for lists that hold no more than ids. */
  async function readCollection(collection: 'saved' | 'liked', command: object) {
    const { expected_account_id } = command as { expected_account_id?: string };
    const feedCommand = { ...payloadOf(collectionOf[collection], command), collection };
    const { data } = await operations.getFeed({ ...feedCommand, expected_account_id });
    const page = checkReply(feedPage, data, 'INVALID_POST_FEED_PAGE');
    return { page, post_ids: page.items.map(({ id }) => id) };
  }

  return Object.freeze<PostAdapter>({
    ...operations,
    // Their replies say all that reading the feed again would.
    togglePostLike: (command, guard) =>
      activity.change(() => operations.togglePostLike(command, guard)),
    votePoll: (command, guard) => activity.change(() => operations.votePoll(command, guard)),
    async getSavedPosts(command) {
      const { page, post_ids } = await readCollection('saved', command);
      const items = page.items.map((post) => ({ id: post.saved_entry_id, post_id: post.id }));
      return { data: { ...page, items, post_ids } };
    },
    async getLikedPosts(command) {
      const { page, post_ids } = await readCollection('liked', command);
      const { has_more, next_cursor } = page;
      return { data: { success: true, post_ids, has_more, next_cursor } };
    },
    updateModerationStatus: (id, status, decision, guard) =>
      send(decisionOn(id, status), decision, guard),
    subscribePostActivityEvents: activity.subscribe,
    isPostActivityReady: activity.isReady,
  });
}
