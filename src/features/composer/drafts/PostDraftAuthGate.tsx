/*
 * Derives from the sign-in state and a possible account erasure whether post drafts must pause or
 * end, and reports that to the draft stores. The reports leave from a layout effect, before the
 * browser paints the change. A healthy session is passed over in silence, so a store never hears
 * `ready` from here.
 */
import { type ReactNode, useLayoutEffect, useMemo, useRef, useSyncExternalStore } from 'react';
import { type SessionContinuity, useAuth } from '#core/identity/auth.ts';
import type { PostDraftStore } from './draftPhase.records.ts';

interface Erasure {
  subscribe(listener: () => void): () => void;
  snapshot(accountId: string | null): { initialized: boolean; pending: boolean };
}

interface DraftServices {
  postDraftSession?: PostDraftStore | null;
  postEditorDrafts?: PostDraftStore | null;
  postWorkflow?: unknown;
  accountErasureService?: Erasure | null;
}

const never = () => () => {};

/**
 * Without a service the state is `none`. A pending erasure wins over an uninitialised one, and a
 * snapshot that throws counts as pending, so in doubt drafts end. The result is a string because
 * `useSyncExternalStore` compares snapshots by identity, and a fresh object each time would render
 * without end.
 */
function erasureState(erasure: Erasure | null | undefined, accountId: string | null) {
  try {
    const { initialized = true, pending = false } = erasure?.snapshot(accountId) ?? {};
    return pending ? 'pending' : initialized ? 'none' : 'unknown';
  } catch {
    return 'pending';
  }
}

/**
 * Pauses or ends the drafts of posts as soon as the sign-in or an erasure says so. That they are
 * ready is told further down, where the contexts are known.
 */
export function PostDraftAuthGate(props: { services: DraftServices; children: ReactNode }) {
  const { postDraftSession, postEditorDrafts, postWorkflow: workflow } = props.services;
  const { accountErasureService: erasureService } = props.services;
  const auth = useAuth();
  const { sessionContinuity: continuity, authGeneration: generation } = auth;
  const userId = auth.user?.id ?? null;
  const erasure = useSyncExternalStore(erasureService?.subscribe ?? never, () =>
    erasureState(erasureService, userId),
  );
  const stores = useMemo(
    () => [postDraftSession, postEditorDrafts].filter((store) => store != null),
    [postDraftSession, postEditorDrafts],
  );

  const isChecking = auth.isLoadingAuth || auth.isResumingSession;
  // Being unauthenticated ends the drafts only once checking is over; the other conditions end
  // them even during a check.
  const hasEnded =
    auth.isRecoveringPassword ||
    auth.isOAuthPending ||
    auth.user?.account_erasure_pending === true ||
    erasure === 'pending' ||
    (!isChecking && !auth.isAuthenticated);
  const mustWait = isChecking || erasure === 'unknown';

  /** The user record is briefly absent while the same session is refreshed. */
  const last = useRef<{ accountId: string; continuity: SessionContinuity }>(null);
  useLayoutEffect(() => {
    // The remembered account counts only under the same continuity object, so another session
    // cannot inherit it.
    const remembered = last.current?.continuity === continuity ? last.current.accountId : null;
    const accountId = userId ?? remembered;
    const isRetired = hasEnded || !continuity || !accountId;
    // Retiring also forgets the account, so a later render without a user cannot bring it back.
    last.current = isRetired ? null : { accountId, continuity };
    if (!isRetired && !mustWait) return;
    const phase = isRetired ? 'retired' : 'checking';
    for (const store of stores) {
      store.observe({ phase, accountId, generation, continuity, workflow });
    }
  }, [stores, workflow, userId, generation, continuity, hasEnded, mustWait]);

  // React runs this cleanup on unmount and when the stores change, in that case before the effect
  // above reports to the new ones.
  useLayoutEffect(() => () => stores.forEach((store) => store.clear()), [stores]);
  return props.children;
}
