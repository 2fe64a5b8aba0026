import { useMemo, useState } from 'react';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { PostRecord } from '../adapter/post.records.ts';

/**
 * Keeps posts that arrive at the top while somebody reads out of the list until they ask for them:
 * the page must not move under them. What they published themselves shows at once, except
 * a repost: it would push away the card whose button they just pressed.
 */
export function useNewPosts(items: readonly PostRecord[], scope: PostScope | null) {
  /** The list when nothing waited. Its first post may go, and then the next one is the top. */
  const [settled, setSettled] = useState<readonly string[]>([]);
  const [newest] = items;
  const isOwn =
    !newest?.original_post_id &&
    newest?.author_context_type === scope?.contextType &&
    newest?.author_context_id === scope?.contextId;
  const top = settled.find((known) => items.some(({ id }) => id === known));
  const index = items.findIndex(({ id }) => id === top);
  const count = isOwn ? 0 : Math.max(0, index);
  if (newest && count === 0 && newest.id !== settled[0]) setSettled(items.map(({ id }) => id));
  return {
    shown: useMemo(() => (count ? items.slice(count) : items), [items, count]),
    count,
    show: () => setSettled([]),
  };
}
