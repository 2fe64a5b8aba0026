/*
 * Implements no post operations itself: `unbuiltAdapter` makes the factory from `POSTS` and ten
 * dotted names.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createPostAdapter = unbuiltAdapter(
  'POSTS',
  'worker.public_posts',
  'post.text_core',
  'post.feed_collections',
  'post.activity_events',
  'post.likes',
  'post.comments_text',
  'post.moderation',
  'post.reposts',
  'post.polls',
  'post.comment_reactions',
);
