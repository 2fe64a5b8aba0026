import { useEffectEvent, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { type AccountRecord, useAuth } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostWorkflow } from '../workflow/postWorkflow.records.ts';
import type { PostDraftBinding } from './draftBinding.controller.ts';
import type { PostDraftSession } from './draftSessions.controller.ts';
import { draftOwnerKey } from './postDraft.records.ts';

interface BindingOptions {
  store: PostDraftSession | null | undefined;
  /** The very object of the page's services, which the sessions observe. */
  workflow: PostWorkflow | null;
  currentUser: Pick<AccountRecord, 'id'> | null | undefined;
  /** The screen's own go-ahead. */
  ready?: boolean;
  /** Keeps showing the draft that was bound, but neither changes it nor binds again. */
  readOnly?: boolean;
  /** The post to edit. It is read when binding: another record alone binds nothing. */
  original?: PostRecord | null;
  postId?: string | null;
  audienceOnly?: boolean;
}

const never = () => () => {};

/** The session's draft for this screen; null until account and context are settled. */
export function usePostDraftBinding(options: BindingOptions): PostDraftBinding | null {
  const { store, workflow, currentUser, ready = true, readOnly = false } = options;
  const { original = null, postId = null, audienceOnly = false } = options;
  const auth = useAuth();
  const { user, activeContext: scope, loading } = useUserContext();
  const { authGeneration: generation, sessionContinuity: continuity } = auth;
  const accountId = auth.user?.id ?? null;
  const epoch = useSyncExternalStore(store?.subscribe ?? never, () => store?.getStatus().epoch);
  const isSettled = auth.isAuthenticated && !auth.isLoadingAuth && !auth.isResumingSession;
  const isOwn = Boolean(accountId) && currentUser?.id === accountId && user?.id === accountId;
  const isEligible = ready && isSettled && isOwn && !loading && scope.isReady;

  const [binding, setBinding] = useState<PostDraftBinding | null>(null);
  const bind = useEffectEvent(() => {
    if (isEligible && readOnly) return setBinding(binding?.retireInteraction() ? binding : null);
    const claim = { accountId, generation, continuity, scope, workflow };
    const edited = { postId, original, audienceOnly };
    const next = isEligible && store?.bind({ ...claim, ...edited, audienceDefault: 'private' });
    setBinding(next || null);
  });
  // Binding closes the binding before it, which a render that React gives up must not do.
  const owner = JSON.stringify([accountId, generation, draftOwnerKey(scope)]);
  useLayoutEffect(
    // oxlint-disable-next-line react/set-state-in-effect
    () => bind(),
    // oxlint-disable-next-line react/exhaustive-effect-dependencies
    [isEligible, readOnly, store, epoch, owner, continuity, workflow, postId, audienceOnly],
  );
  useLayoutEffect(() => () => void binding?.detach(), [binding]);

  binding?.prepareAudienceDefault('private');
  return isEligible ? binding : null;
}

export const useDraftSnapshot = (binding: PostDraftBinding) =>
  useSyncExternalStore(binding.subscribe, binding.getSnapshot);
