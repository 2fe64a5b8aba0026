/*
 * Binds a frozen set of callbacks to one account, sign-in generation, identity scope and path.
 * Opening a post stores the origin key, the return address and the scroll position in the history
 * state. On the post's page, onClose reads that state back and restores the scroll only if the
 * origin matches its own. Changed or deleted posts are marked stale in the query cache of the same
 * scope.
 */
import type { QueryClient } from '@tanstack/react-query';
import type { NavigateFunction } from 'react-router';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { isRecord, isUuidString } from '#core/data/guards.ts';
import {
  isScrollPosition,
  postOriginKey,
  returnScrollFor,
} from '#core/routing/navigationHistory.ts';
import { type ProfileTarget, profilePath, safeReturnPath } from '#core/routing/paths.ts';
import type { ActiveContext } from '#core/identity/scope.ts';

/**
 * Opens posts and their authors from a page, and finds the way back to the same place on it. Does
 * nothing once the session, the context or the page has changed.
 */
export function createPostDetailNavigation({
  accountId,
  authGeneration,
  scope,
  path,
  returnState,
  isCurrent,
  navigate,
  onProfile,
  queryClient,
  getScrollY = () => 0,
  ownedWorkerId = null,
  claimNavigation = () => true,
}: {
  accountId: string;
  authGeneration: number;
  scope: ActiveContext;
  /** Path and query of the page that the operations are handed to. */
  path: string;
  /**
   * Comes from the history, so its shape is unknown: onClose treats anything but a record as an
   * empty state.
   */
  returnState: unknown;
  isCurrent(): boolean;
  navigate: NavigateFunction;
  onProfile?: (path: string) => void;
  queryClient: QueryClient;
  getScrollY?: () => number;
  ownedWorkerId?: string | null;
  claimNavigation?: () => boolean;
}) {
  const origin = postOriginKey(accountId, authGeneration, scope);
  // Without an origin key none of the operations does anything, even while the page is current.
  const isLive = () => origin !== null && isCurrent();
  const here = safeReturnPath({ returnTo: path }, '/Home');
  const { context_type: contextType, context_id: contextId } = scope;
  // Owning the card is not enough: the viewer must also be acting as that worker in the role of
  // owner. For anyone else the card opens at its public address.
  const isOwnWorker = (identity: ProfileTarget) =>
    contextType === 'worker' &&
    scope.role === 'owner' &&
    contextId === ownedWorkerId &&
    identity.context_type === 'worker' &&
    identity.context_id === ownedWorkerId;

  function forgetPost(postId: string) {
    if (!isLive() || !isUuidString(postId) || !contextType || !contextId) return;
    invalidateFeedScope(queryClient, { accountId, contextType, contextId }, postId);
  }

  return Object.freeze({
    origin,

    onOpenSupabaseDetail(post: { id: string }) {
      if (!isLive() || !isUuidString(post.id)) return;
      const target = `/Post?id=${post.id.toLowerCase()}`;
      // The claim comes last, so a tap that leads nowhere does not use it up.
      if (target === path || !claimNavigation()) return;
      const position = getScrollY();
      // An unusable position is stored as 0, the top of the page.
      const scrollY = isScrollPosition(position) ? position : 0;
      void navigate(target, {
        state: { postOrigin: origin, returnTo: here, from: here, scrollY },
      });
    },

    onOpenSupabaseProfile(identity: ProfileTarget) {
      const address = profilePath(identity);
      if (!isLive() || !address) return;
      if (isOwnWorker(identity)) {
        if (path === '/ProfiloLavoratore' || !claimNavigation()) return;
        void navigate('/ProfiloLavoratore', { state: { returnTo: here } });
      } else if (address !== path && onProfile && claimNavigation()) {
        onProfile(address);
      }
    },

    onSupabaseDeleted: forgetPost,
    onSupabaseUpdated: (post: { id: string }) => forgetPost(post.id),

    onClose() {
      if (!isLive()) return;
      const state = isRecord(returnState) ? returnState : {};
      const returnTo = safeReturnPath(state, '/Home');
      const left = { postOrigin: state.postOrigin, returnScrollY: state.scrollY };
      // The position counts only for the address it was recorded with. Had safeReturnPath put
      // another page in its place, that page would be scrolled to a stranger's position.
      const returnScrollY = state.returnTo === returnTo ? returnScrollFor(left, origin) : null;
      const place = returnScrollY === null ? undefined : { postOrigin: origin, returnScrollY };
      // Replacing the entry keeps the closed post from coming up again at the next step back.
      void navigate(returnTo, { replace: true, state: place });
    },
  });
}

export type PostDetailNavigation = ReturnType<typeof createPostDetailNavigation>;
