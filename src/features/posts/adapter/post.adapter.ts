import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import type { HintClient } from '#backend/hintChannels.ts';
import { createPostActivityChannel } from '#backend/postActivityChannel.ts';
import { checkReply } from '#core/exact.ts';
import { commands } from './commands.records.ts';
import { comments } from './comments.records.ts';
import { interactions } from './interactions.records.ts';
import { pictures } from './media.records.ts';
import { decisionOn, moderation } from './moderation.records.ts';
import { type Operation, payloadOf } from './operation.records.ts';
import { feedPage } from './post.records.ts';
import type { PostMediaService, PostReply, PostService } from './postService.records.ts';
import { type ProfilePostService, profilePosts } from './profilePosts.records.ts';
import { collectionOf, reads } from './reads.records.ts';

type Guard = { assertCurrent?: () => void };
type Send = (command: object, guard?: Guard) => Promise<PostReply>;

export interface PostAdapter extends Required<PostService>, PostMediaService, ProfilePostService {}

/**
 * Everything that the backend does with posts. What each operation takes and sends stands in the
 * tables of this folder; a command that its table refuses is never sent.
 */
export function createPostAdapter(client: CallableClient & HintClient): PostAdapter {
  const caller = createBackendCaller(client);
  const activity = createPostActivityChannel(client);

  async function send(operation: Operation, command: object, { assertCurrent }: Guard = {}) {
    const payload = payloadOf(operation, command);
    const { expected_account_id: expectedAccountId } = command as { expected_account_id?: string };
    const request = () =>
      caller[operation.to](operation.name, bodyOf(payload), { expectedAccountId, assertCurrent });
    return payload.activity_preview
      ? activity.read({ ...payload, expected_account_id: expectedAccountId }, request, {
          assertCurrent,
        })
      : request();
  }

  const table = {
    ...reads,
    ...commands,
    ...interactions,
    ...comments,
    ...moderation,
    ...pictures,
    ...profilePosts,
  };
  const operations = Object.fromEntries(
    Object.entries(table).map(([name, operation]): [string, Send] => [
      name,
      (command, guard) => send(operation, command, guard),
    ]),
  ) as Pick<PostAdapter, keyof typeof table>;

  /** The posts that somebody saved or likes, for lists that hold no more than their ids. */
  async function readCollection(collection: 'saved' | 'liked', role: string, command: object) {
    const { expected_account_id } = command as { expected_account_id?: string };
    const feedCommand = { ...payloadOf(collectionOf(role), command), collection };
    const { data } = await operations.getFeed({ ...feedCommand, expected_account_id });
    const page = checkReply(feedPage, data, 'INVALID_POST_FEED_PAGE');
    return { page, post_ids: page.items.map(({ id }) => id) };
  }

  return Object.freeze<PostAdapter>({
    ...operations,
    async getSavedPosts(command) {
      const { page, post_ids } = await readCollection('saved', 'saver_', command);
      const items = page.items.map(({ id, saved_entry_id }) => ({
        id: saved_entry_id,
        post_id: id,
      }));
      return { data: { ...page, items, post_ids } };
    },
    async getLikedPosts(command) {
      const { page, post_ids } = await readCollection('liked', 'liker_', command);
      const { has_more, next_cursor } = page;
      return { data: { success: true, post_ids, has_more, next_cursor } };
    },
    updateModerationStatus: async (id, status, decision, guard) =>
      send(decisionOn(id, status), decision, guard),
    subscribePostActivityEvents: activity.subscribe,
    isPostActivityReady: activity.isReady,
  });
}

/** A file travels in a form, after everything that says what it is. */
function bodyOf({ file, ...members }: Record<string, unknown>): object | FormData {
  if (!(file instanceof Blob)) return members;
  const form = new FormData();
  for (const [name, value] of Object.entries(members)) form.append(name, String(value));
  form.append('file', file, 'image');
  return form;
}
