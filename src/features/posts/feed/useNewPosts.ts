import { useMemo, useState, useSyncExternalStore } from 'react';
import type { PostScope } from '#core/identity/actingScope.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { isPageCovered } from '#ui/overlays/layers.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { FEED_PAGE_SIZE } from './feedQueries.adapter.ts';

/** Whoever missed more at once begins with the newest: the list no longer holds what they were reading. */
const mostMissed = 10 * FEED_PAGE_SIZE;

const watchCover = (onChange: () => void) => onWindowEvent('vesk:page-covered', onChange);

/**
 * Keeps posts that arrive at the top while somebody reads out of the list until they ask for them:
 * the page must not move under them. What they published themselves shows at once, except
 * a repost: it would push away the card whose button they just pressed.
 */
export function useNewPosts(items: readonly PostRecord[], scope: PostScope | null) {
  /** The list when nothing waited. Its first post may go, and then the next one is the top. */
  const [settled, setSettled] = useState<readonly string[]>([]);
  /** How many waited when the list was last read. */
  const [waiting, setWaiting] = useState(0);
  const [beginnings, setBeginnings] = useState(0);
  const [newest] = items;
  const isOwn =
    !newest?.original_post_id &&
    newest?.author_context_type === scope?.contextType &&
    newest?.author_context_id === scope?.contextId;
  const top = settled.find((known) => items.some(({ id }) => id === known));
  const index = items.findIndex(({ id }) => id === top);
  const isOver =
    settled.length > 0 && items.length > 0 && (index < 0 || index - waiting > mostMissed);
  // A post's comments, perhaps half-written, would close with it.
  const isHeld = useSyncExternalStore(watchCover, () => isOver && isPageCovered());
  const isAnew = isOver && !isHeld;
  const count = isOwn || isOver ? 0 : Math.max(0, index);
  const current = useMemo(() => (count ? items.slice(count) : items), [items, count]);
  const [last, setLast] = useState(current);
  if (!isHeld) {
    if (current !== last) setLast(current);
    if (isAnew) setBeginnings(beginnings + 1);
    else if (index >= 0 && index !== waiting) setWaiting(index);
    if (newest && count === 0 && newest.id !== settled[0]) setSettled(items.map(({ id }) => id));
  }
  return {
    shown: isHeld ? last : current,
    count,
    /** Rises when others have taken the place of all that was shown. */
    beginnings,
    show: () => setSettled([]),
  };
}
