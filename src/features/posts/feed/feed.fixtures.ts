/*
 * Builds posts by number and a paging backend over them. The object returned is the one
 * getFeedPosts reads at each call, so a test that assigns posts or failure changes the next
 * answer.
 */
import { vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { idOf, samplePost } from '../adapter/replies.fixtures.ts';

export const scope: PostScope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' };

/** The newest post has the highest number. */
export const postOf = (n: number, change: Partial<PostRecord> = {}): PostRecord => ({
  ...samplePost,
  id: idOf(n),
  content: `Post ${n}`,
  ...change,
});

/** A backend with these posts, newest first, that gives pages of three and does what a test says. */
export function fakeFeed(...posts: PostRecord[]) {
  const feed = { posts, failure: null as unknown, stamp: '1:1:0' };
  const getFeedPosts = vi.fn<PostService['getFeedPosts']>(async ({ cursor }) => {
    if (feed.failure) throw feed.failure;
    const before = (cursor as { id: string } | undefined)?.id;
    // Ids are compared as strings and must sort as their numbers do. With seven posts and the
    // cursor at 5, the rest is 4 to 1: the page holds 4, 3 and 2, and has_more is true.
    const rest = feed.posts.filter(({ id }) => !before || id < before);
    const items = rest.slice(0, 3);
    return {
      items,
      has_more: rest.length > 3,
      next_cursor: { id: items.at(-1)?.id },
      activity_snapshot: feed.stamp,
    };
  });
  return Object.assign(feed, { getFeedPosts });
}

export const busy = createBackendError(503);
