import { createListeners } from '#core/data/listeners.ts';
import { createRecentIds } from '#core/data/recentIds.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { PostRecord } from '../adapter/post.records.ts';

const patchTypes = ['CREATE', 'UPDATE', 'DELETE', 'COMMENT_COUNT'] as const;
type PatchType = (typeof patchTypes)[number];
type ActivityType = 'INTERACTION' | 'COMPOSER_OPEN' | 'COMPOSER_CLOSE' | 'POST_ADD';

/** A post, or no more of it than its sender knows. */
type PostStub = Pick<PostRecord, 'id'> & Partial<PostRecord>;

export interface FeedEvent {
  readonly id: string;
  readonly type: PatchType | ActivityType;
  readonly scope: PostScope | null;
  readonly post: PostStub | null;
  readonly postId: string | null;
  readonly commentId: string | null;
  readonly delta: number | null;
  readonly payload: { context: ContextType | 'unknown' } | null;
  /** The sender has already marked the caches: whoever only refreshes them has nothing to do. */
  readonly skipFeedRealtimePatch: boolean;
  readonly ts: number;
}

/** Whether posts of the event's scope changed; the other events say what people do. */
export function isFeedPatchEvent({ type }: FeedEvent): boolean {
  return patchTypes.some((patch) => patch === type);
}

export function createFeedEvents() {
  const { subscribe, tell } = createListeners<FeedEvent>('feedEvents');
  const seen = createRecentIds(50);

  function emit(input: Pick<FeedEvent, 'type'> & Partial<FeedEvent>): void {
    const { type, post = null, commentId = null, ts = Date.now() } = input;
    const postId = input.postId ?? post?.id ?? null;
    const event: FeedEvent = Object.freeze({
      scope: null,
      delta: null,
      payload: null,
      skipFeedRealtimePatch: false,
      id: `${type}-${postId ?? commentId ?? 'event'}-${ts}`,
      ...input,
      post,
      postId,
      commentId,
      ts,
    });
    const { accountId, contextType, contextId } = event.scope ?? {};
    const key = JSON.stringify([accountId, contextType, contextId, event.id]);
    if (seen.has(key)) return;
    seen.add(key);
    tell(event);
  }

  return Object.freeze({ emit, subscribe });
}

/** Tells every screen of the page what happened to posts; an event seen lately is dropped. */
export const feedEvents = createFeedEvents();
