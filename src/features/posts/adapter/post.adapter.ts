/*
 * Turns the operation tables into one frozen adapter over a single client. A command goes through
 * the shared sender, which routes reads that want an activity preview through the activity channel
 * and makes the others directly. Likes and votes are wrapped as changes of that same channel, and
 * saved and liked lists are cut down from feed pages to ids.
 */
import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import type { HintClient } from '#backend/hintChannels.ts';
import { payloadOf } from '#backend/operation.records.ts';
import { bindOperations, createOperationSender } from '#backend/operations.ts';
import { createPostActivityChannel } from '#backend/postActivityChannel.ts';
import { decisionOn } from './moderation.records.ts';
import { postCalls, postIds, postMediaCalls } from './postCalls.records.ts';
import type { PostMediaService, PostService } from './postService.records.ts';
import { type ProfilePostService, profilePosts } from './profilePosts.records.ts';
import { collectionOf } from './reads.records.ts';

/**
 * Required makes the optional methods of PostService mandatory here, so callers need not test for
 * them.
 */
export interface PostAdapter extends Required<PostService>, PostMediaService, ProfilePostService {}

/** Everything that the backend does with posts, as the tables of this folder describe it. */
export function createPostAdapter(client: CallableClient & HintClient): PostAdapter {
  const activity = createPostActivityChannel(client);
  const send = createOperationSender(
    createBackendCaller(client),
    (payload, request, { expectedAccountId, assertCurrent }) => {
      if (!payload.activity_preview) return request();
      // The account is kept apart from the payload, so it is added again to tell the channel whose
      // activity is read.
      const scope = { ...payload, expected_account_id: expectedAccountId };
      return activity.read(scope, request, { assertCurrent });
    },
  );
  const operations = bindOperations(send, { ...postCalls, ...postMediaCalls, ...profilePosts });
  // Bound apart from the others, so that the spread below does not offer readIds to callers.
  const { readIds } = bindOperations(send, { readIds: postIds });

  /** What somebody saved or likes, for lists that hold no more than ids. */
  async function readCollection(collection: 'saved' | 'liked', command: object) {
    const { expected_account_id } = command as { expected_account_id?: string };
    // collection comes after the spread, so a command cannot choose another one.
    const feedCommand = { ...payloadOf(collectionOf[collection], command), collection };
    const { items, has_more, next_cursor } = await readIds({
      ...feedCommand,
      expected_account_id,
    });
    return { items, page: { post_ids: items.map(({ id }) => id), has_more, next_cursor } };
  }

  // The bound operations come first, so that the wrapped versions of the same names below replace
  // them.
  return Object.freeze<PostAdapter>({
    ...operations,
    // Their replies say all that reading the feed again would.
    togglePostLike: (command, guard) =>
      activity.change(() => operations.togglePostLike(command, guard)),
    votePoll: (command, guard) => activity.change(() => operations.votePoll(command, guard)),
    async getSavedPosts(command) {
      const { items, page } = await readCollection('saved', command);
      return {
        ...page,
        items: items.map((post) => ({ id: post.saved_entry_id, post_id: post.id })),
      };
    },
    getLikedPosts: async (command) => (await readCollection('liked', command)).page,
    updateModerationStatus: (id, status, decision, guard) =>
      send(decisionOn(id, status), decision, guard),
    subscribePostActivityEvents: activity.subscribe,
    isPostActivityReady: activity.isReady,
  });
}
