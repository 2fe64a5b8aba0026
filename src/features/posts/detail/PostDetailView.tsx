/*
 * Joins two sources: a controller that reads the post and a query entry that says when to read and
 * whether the last read worked. Events and retries mark the entry stale, its query function calls
 * the controller's `refresh`, and the post comes back through the snapshot, not through the
 * query's data. A copy in `shown` keeps the card on screen when the snapshot is without a post for
 * a while.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { codeError } from '#core/data/errors.ts';
import { useController } from '#core/hooks/useController.ts';
import { isSamePostScope, type PostScope } from '#core/identity/actingScope.ts';
import { isDocumentVisible, onNetworkBack, onWindowEvent } from '#core/page/windowEvents.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { RetryPill } from '#ui/states/RetryPill.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import {
  createPostDetailRuntime,
  type PostDetailSnapshot,
} from '../activity/postDetail.controller.ts';
import { PostCard, PostCardSkeleton } from '../card/PostCard.tsx';
import { feedEvents, isFeedPatchEvent } from '../feed/feedEvents.controller.ts';
import { postDetailQueryKey } from '../feed/feedQueries.adapter.ts';
import type { PostDetailRuntime } from './postDetail.records.ts';

interface PostDetailViewProps {
  runtime: PostDetailRuntime;
  scope: PostScope;
  postId: string;
}

export function PostDetailView({ runtime, scope, postId }: PostDetailViewProps) {
  const client = useQueryClient();
  const { service } = runtime;
  const [{ status, post, outdated, refused }, detail] = useController<
    PostDetailSnapshot,
    ReturnType<typeof createPostDetailRuntime>
  >(
    () =>
      createPostDetailRuntime({
        service,
        scope,
        postId,
        isCurrent: isDocumentVisible,
        activityPreview: service.subscribePostActivityEvents !== undefined,
      }),
    postId,
  );
  /** Stays on screen while the page is hidden and until it was read again. */
  const [shown, setShown] = useState(post);
  // Set while rendering, so React renders again at once and no frame shows the older post. The
  // comparison ends the repetition, and a null `post` leaves `shown` as it is.
  if (post && post !== shown) setShown(post);
  if (refused && shown) setShown(null);

  // Whoever changes a post marks this entry stale; reading it reads the post.
  const queryKey = postDetailQueryKey(scope, postId);
  const { isFetching } = useQuery({
    queryKey,
    // Taking `signal` ends the read with this view: the next view would wait for it in vain.
    async queryFn({ signal }) {
      // Comes before `refresh`, because a hidden page or a deletion has set the controller
      // inactive.
      detail.setActive(true);
      const isRead = await detail.refresh();
      // Checked before `isRead`, so a read that was given up ends as aborted and not as an
      // unavailable post.
      signal.throwIfAborted();
      if (!isRead) throw codeError('POST_DETAIL_UNAVAILABLE');
      return true;
    },
    // An entry without a value joins the read on its way, even a retired one, instead of reading.
    initialData: false,
    networkMode: 'always',
    retry: false,
    staleTime: 0,
    gcTime: 0,
    refetchOnMount: 'always',
  });
  // Invalidating also cancels a read on its way and starts a new one, so a change that arrives
  // during a read is not missed. `exact` leaves entries with longer keys alone.
  const readAgain = () => void client.invalidateQueries({ queryKey, exact: true });

  // `isActive` alone is not enough: `visibilitychange` passes true on hiding as well, and the
  // document's visibility then decides between reading and setting the controller inactive.
  const follow = useEffectEvent((isActive: boolean) => {
    if (isActive && isDocumentVisible()) readAgain();
    else detail.setActive(false);
  });
  const forget = useEffectEvent(() => setShown(null));
  useEffect(() => {
    const onVisibility = () => follow(true);
    document.addEventListener('visibilitychange', onVisibility);
    const leave = [
      onNetworkBack(onVisibility),
      onWindowEvent('vesk:native-app-state-change', ({ isActive }) => follow(isActive)),
      feedEvents.subscribe((event) => {
        if (!isFeedPatchEvent(event) || event.postId !== postId) return;
        if (!isSamePostScope(event.scope, scope)) return;
        // The card goes at once, and the code then runs on to `follow(true)`: the new read either
        // finds the post or ends in the error box with its retry. Clearing `shown` would not last
        // while the snapshot still held a post, since the next render would copy it back.
        if (event.type === 'DELETE') {
          follow(false);
          forget();
        }
        follow(true);
      }),
    ];
    return () => {
      document.removeEventListener('visibilitychange', onVisibility);
      for (const stop of leave) stop();
    };
  }, [scope, postId]);

  return (
    <Page isReady={shown !== null || status === 'error'}>
      <PageHeader
        title="Post"
        actions={
          <div role="status">
            {(outdated || (shown && status === 'error')) && (
              <RetryPill onClick={readAgain}>Pagina non aggiornata. Riprova</RetryPill>
            )}
          </div>
        }
      />
      {shown ? (
        <PostCard
          post={shown}
          currentUser={runtime.user}
          presentation="editorial"
          textPreview={false}
          enableSupabaseEdit
          postService={service}
          postWorkflow={runtime.postWorkflow}
          commentService={runtime.commentService}
          chatService={runtime.chatService}
          isCurrentView={runtime.isCurrent}
          onOpenSupabaseDetail={runtime.onOpenSupabaseDetail}
          onOpenSupabaseProfile={runtime.onOpenSupabaseProfile}
          onSupabaseUpdated={runtime.onSupabaseUpdated}
          onHidden={runtime.onClose}
          onSupabaseDeleted={(id) => {
            // The card's removal emits its DELETE event before this callback. That event asks for
            // another read, which begins with `setActive(true)`, so the controller is set inactive
            // here before the page closes.
            detail.setActive(false);
            runtime.onSupabaseDeleted(id);
            runtime.onClose();
          }}
        />
      ) : status === 'error' ? (
        <ErrorBox unasked busy={isFetching} onRetry={readAgain}>
          Post non disponibile
        </ErrorBox>
      ) : (
        <PostCardSkeleton className="ql-post-detail" />
      )}
    </Page>
  );
}
