import type { ContextType } from '#core/scope.ts';
import type { PostRecord, PostScope } from '../adapter/post.records.ts';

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

const remembered = 50;

export function createFeedEvents() {
  const listeners = new Set<(event: FeedEvent) => void>();
  /** In order of arrival. */
  const seen = new Set<string>();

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
    if (seen.size > remembered) seen.delete(seen.values().next().value!);
    for (const listener of [...listeners]) {
      try {
        listener(event);
      } catch (error) {
        console.error('feedEvents listener error:', error);
      }
    }
  }

  return Object.freeze({
    emit,
    subscribe(listener: (event: FeedEvent) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  });
}

/** Tells every screen of the page what happened to posts; an event seen lately is dropped. */
export const feedEvents = createFeedEvents();
