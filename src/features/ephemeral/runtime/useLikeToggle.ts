import { useRef, useState } from 'react';
import { useContentRuntime } from './useEphemeralRuntime.ts';

interface Likeable {
  id: string;
  viewer_has_liked?: boolean | null;
  likes_count?: number | null;
}

interface LikeToggleOptions {
  send(id: string, liked: boolean): Promise<{ liked: boolean; likes_count: number }>;
  show(id: string, like: { viewer_has_liked: boolean; likes_count: number }): void;
}

/** An optimistic like of a story or Reel, one at a time for each. */
export function useLikeToggle({ send, show }: LikeToggleOptions) {
  const { knownLike } = useContentRuntime();
  const running = useRef(new Set<string>());
  const [pendingIds, setPendingIds] = useState<readonly string[]>([]);

  async function toggle({ id, viewer_has_liked, likes_count }: Likeable): Promise<void> {
    if (running.current.has(id)) return;
    setPendingIds([...running.current.add(id)]);
    const before = { viewer_has_liked: viewer_has_liked === true, likes_count: likes_count ?? 0 };
    const count = Math.max(0, before.likes_count + (viewer_has_liked ? -1 : 1));
    show(id, { viewer_has_liked: !viewer_has_liked, likes_count: count });
    try {
      const reply = await send(id, !viewer_has_liked);
      show(id, { viewer_has_liked: reply.liked, likes_count: reply.likes_count });
    } catch (error) {
      console.warn('Like toggle failed:', error);
      // When another tab was first, the backend's last word is no longer what was on screen.
      show(id, knownLike(id) ?? before);
    } finally {
      running.current.delete(id);
      setPendingIds([...running.current]);
    }
  }

  return { toggle, pendingIds };
}
