import type { PostRecord } from '../adapter/post.records.ts';
import { isRepost } from '../card/card.records.ts';

/**
 * The posts of the first screen, up to one that a saved page cannot draw as the live one does. More
 * would cost the next start time, and need pictures that may never have been loaded.
 */
export function firstScreen(
  posts: readonly PostRecord[],
  { innerWidth, innerHeight }: Pick<Window, 'innerWidth' | 'innerHeight'> = window,
): PostRecord[] {
  const shown: PostRecord[] = [];
  let height = 0;
  for (const post of posts) {
    if (height > innerHeight || isRepost(post) || post.poll) break;
    shown.push(post);
    // No card is lower, and few pictures are.
    height += 150 + (post.media?.length ? Math.min(innerWidth, 640) / 2 : 0);
  }
  return shown;
}
