import { concernsPost } from '#backend/hintChannels.records.ts';
import type { IsCurrent } from '#core/data/currency.ts';
import { createHintSubscription } from '#core/data/hintSubscription.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { createResource } from '#core/data/resource.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { actingAs, type PostScope, viewingAs } from '#core/identity/actingScope.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { withoutActivity } from '../feed/feedActivity.controller.ts';

export interface PostDetailSnapshot {
  readonly status: 'idle' | 'loading' | 'ready' | 'error' | 'paused';
  readonly post: PostRecord | null;
  /** Being read again behind the post on screen. */
  readonly refreshing: boolean;
  /** The last re-read failed, and the post on screen is older than that. */
  readonly outdated: boolean;
  /** The backend has it no more, or not for this context. */
  readonly refused: boolean;
}

interface PostDetailOptions {
  service: Pick<PostService, 'getDetail' | 'subscribePostActivityEvents' | 'isPostActivityReady'>;
  scope: PostScope;
  postId: string;
  isCurrent: IsCurrent;
  /** Asks for what happened to the post lately, and reads again when more happens. */
  activityPreview?: boolean;
}

const paused: PostDetailSnapshot = {
  status: 'paused',
  post: null,
  refreshing: false,
  outdated: false,
  refused: false,
};

/** One post, read again whenever something happens to it. It begins paused: see `setActive`. */
export function createPostDetailRuntime(options: PostDetailOptions) {
  const { service, scope, postId, isCurrent, activityPreview = false } = options;
  const view = createSnapshot(paused);
  let active = false;

  const detail = createResource({
    read(assertCurrent) {
      const preview = activityPreview ? ({ activity_preview: true } as const) : {};
      const command = { post_id: postId, ...viewingAs(scope), ...preview };
      return service.getDetail(command, { assertCurrent });
    },
    isCurrent: () => active && isCurrent(),
  });

  /** What happened to the post is shown only while nothing more has happened since. */
  function withCurrentActivity(post: PostRecord): PostRecord {
    const isReady = service.isPostActivityReady?.(actingAs(scope), post.activity_snapshot);
    return activityPreview && isReady ? post : withoutActivity(post);
  }

  function show(): void {
    const { status, value, refreshing, error } = detail.getSnapshot();
    const post = value && withCurrentActivity(value);
    const outdated = post !== null && error !== null;
    const refused = isRefusedRead(error);
    view.publish(active ? { status, post, refreshing, outdated, refused } : paused);
  }
  detail.subscribe(show);

  function lose(error: unknown): void {
    if (!active) return;
    if (isRefusedRead(error)) detail.reset(error);
    else show();
  }

  const channel = createHintSubscription(
    (_onHint, watch) =>
      service.subscribePostActivityEvents?.(
        (hint) => {
          const { reason, domain } = hint;
          if (!active || !isCurrent() || !(reason || domain === 'post_activity')) return;
          // Until it is here nobody knows which post it shares.
          const { value } = detail.getSnapshot();
          if (!reason && value && !concernsPost(hint, value)) return;
          show();
          void detail.refresh();
        },
        {
          ...{ ...actingAs(scope), ...watch },
          onError: lose,
          onClose(error) {
            watch.onClose(error);
            lose(error);
          },
        },
      ),
    // What was read before the channel had joined came without activity.
    () => void (detail.getSnapshot().value && detail.refresh()),
  );

  function join(): void {
    if (activityPreview && active && isCurrent()) channel.join();
  }

  /** Off, nothing of the post is kept; on, it is read when `refresh` is called. */
  function setActive(next: boolean): void {
    if (next === active) return;
    active = next;
    channel.leave();
    detail.reset();
    show();
    join();
  }

  return Object.freeze({
    subscribe: view.subscribe,
    getSnapshot: view.getSnapshot,
    setActive,
    /** True when the post on screen is as new as can be. */
    refresh() {
      join();
      return detail.refresh();
    },
    dispose() {
      setActive(false);
      detail.dispose();
      view.clear();
    },
  });
}
