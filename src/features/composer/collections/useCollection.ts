import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import {
  changedPosts,
  concernsPost,
  type RealtimeHintEvent,
} from '#backend/hintChannels.records.ts';
import { changeAllRows, rowsOf } from '#core/data/pagedQuery.ts';
import { isAccessLost } from '#core/data/refusals.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { actingAs, isSamePostScope, type PostScope } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import {
  type FeedEvent,
  feedEvents,
  isFeedPatchEvent,
} from '#features/posts/feed/feedEvents.controller.ts';
import { type FeedData, nextFeedPageParam } from '#features/posts/feed/feedQueries.adapter.ts';
import type { PostWorkflow } from '../workflow/postWorkflow.records.ts';
import { type Collection, collectionQueryKey, readCollectionPage } from './collections.adapter.ts';

/** What both pages get from the shell. */
export interface CollectionRuntime extends ScreenRuntime {
  user: AccountRecord;
  /** Changes with the session and the acting context. */
  actingKey: string;
  service: PostService;
  postWorkflow: PostWorkflow;
  /** This page is the one on screen, and its session stands. */
  foreground: boolean;
  canParkRef: ParkRef;
}

export interface CollectionProps<R = CollectionRuntime> {
  runtime: R;
  scope: PostScope;
}

/** Listens to what happens to the scope's posts while the page is seen. */
function usePostActivity(
  { runtime, scope }: CollectionProps,
  onHint: (hint: RealtimeHintEvent) => void,
  onJoined: () => void,
) {
  const { service, foreground } = runtime;
  const [attempt, setAttempt] = useState(0);
  const [status, setStatus] = useState<'joining' | 'joined' | 'lost'>('joining');
  const hear = useEffectEvent(onHint);
  const join = useEffectEvent(onJoined);
  const acting = useEffectEvent(() => actingAs(scope));
  useEffect(() => {
    if (!foreground) return;
    let isAlive = true;
    const lose = () => isAlive && setStatus('lost');
    const leave = service.subscribePostActivityEvents?.(
      (hint) => {
        const { domain, reason } = hint;
        const isChange = domain === 'post_activity' || reason === 'reconnected';
        if (!isAlive || !isChange || reason === 'online') return;
        if (reason === 'reconnected') setStatus('joined');
        hear(hint);
      },
      {
        ...acting(),
        onError: lose,
        onClose: lose,
        onBack: () => setAttempt((last) => last + 1),
      },
    );
    leave?.ready.then(() => {
      if (!isAlive) return;
      setStatus('joined');
      join();
    }, lose);
    return () => {
      isAlive = false;
      leave?.();
      setStatus('joining');
    };
    // oxlint-disable-next-line react/exhaustive-effect-dependencies
  }, [service, foreground, attempt]);
  const isLost = status === 'lost';
  const rejoin = () => setAttempt(attempt + 1);
  useNetworkBack(isLost, rejoin);
  return { status, rejoin };
}

/**
 * The saved or the hidden posts, read again at every return to the page and whenever one of them may
 * have changed. They stay on screen meanwhile, and so does a comment that is being typed at one.
 */
export function useCollection(collection: Collection, props: CollectionProps) {
  const { runtime, scope } = props;
  const client = useQueryClient();
  const queryKey = collectionQueryKey(collection, scope, runtime.actingKey);
  const invalidate = () => void client.invalidateQueries({ queryKey });
  const channel = usePostActivity(
    props,
    (hint) => {
      const { state } = client.getQueryCache().find({ queryKey, exact: true }) ?? {};
      const posts = rowsOf((state?.data as FeedData | undefined)?.pages ?? []);
      const isKnown = state?.fetchStatus === 'idle' && !hint.reason && changedPosts(hint) !== null;
      if (!isKnown || posts.some((post) => concernsPost(hint, post))) invalidate();
      // What changed between the first read and the joining was told to nobody.
    },
    invalidate,
  );
  const { pages, ...list } = useLongList({
    queryKey,
    queryFn: ({ pageParam: cursor, signal }) =>
      readCollectionPage(runtime.service, { collection, scope, cursor }, signal),
    initialPageParam: null as unknown,
    getNextPageParam: nextFeedPageParam,
    enabled: runtime.foreground,
    staleTime: 0,
    gcTime: 0,
    refetchOnMount: 'always',
  });

  function remove(postId: string): void {
    client.setQueryData<FeedData>(
      queryKey,
      (data) => data && changeAllRows(data, (post) => (post.id === postId ? [] : [post])),
    );
  }

  const onEvent = useEffectEvent((event: FeedEvent) => {
    if (!isFeedPatchEvent(event) || !isSamePostScope(event.scope, scope)) return;
    if (event.type === 'DELETE' && event.postId) remove(event.postId);
    invalidate();
  });
  useEffect(() => feedEvents.subscribe((event) => onEvent(event)), []);

  const { error } = list.query;
  /** The query forgets why it failed as soon as it asks again. */
  const [wasDenied, setDenied] = useState(false);
  const isDenied = list.hasFailed && (error ? isAccessLost(error) : wasDenied);
  if (isDenied !== wasDenied) setDenied(isDenied);

  const isChannelLost = channel.status === 'lost';
  return {
    ...list,
    posts: rowsOf(pages ?? []),
    ...{ isDenied, isChannelLost },
    remove,
    reload(): void {
      if (isChannelLost) channel.rejoin();
      invalidate();
    },
  };
}
