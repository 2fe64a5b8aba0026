import { defineChannel } from '../core/channel.ts';
import { newId, type HintPayload } from '../core/tools.ts';

/** More are as good as any: whoever shows posts reads again. */
const mostPosts = 100;

/** One hint for all of a kind; `change_ids` are the ids of those that it stands for. */
function merged(domain: unknown, hints: readonly HintPayload[]): HintPayload {
  const posts = new Set(hints.flatMap(({ post_ids }) => post_ids as string[]));
  const isKnown = hints.every(({ post_ids }) => post_ids) && posts.size <= mostPosts;
  return {
    changed: true,
    id: newId(),
    domain,
    change_ids: hints.map(({ id }) => id),
    ...(isKnown ? { post_ids: [...posts] } : {}),
    ...(hints.some(({ has_new }) => has_new) ? { has_new: true } : {}),
  };
}

/**
 * Something happened to posts, and feeds on screen are read again. It says to which, by ids that only
 * those can place who have read them, and nothing of who did what.
 */
export default defineChannel({
  name: 'quillorant-post-activity',
  event: 'post_activity_changed',
  mayHear: () => true,
  bundle: (payloads) =>
    [...Map.groupBy(payloads, ({ domain }) => domain)].map(([domain, hints]) =>
      merged(domain, hints),
    ),
});
