import { useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { type Location, type NavigateFunction, useLocation, useNavigate } from 'react-router';
import { loadCachedView } from '#app/boot/cachedViews.ts';
import {
  createPostDetailNavigation,
  type PostDetailNavigation,
} from '#app/links/postDetailNavigation.ts';
import type { Services } from '#backend/services.records.ts';
import { actingOf, buildPostScope } from '#core/identity/actingScope.ts';
import { type AccountRecord, type AuthState, useAuth } from '#core/identity/auth.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { ManualRefreshTarget, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import {
  type ChatRouteNavigation,
  useChatRouteNavigation,
} from '#core/routing/useChatRouteNavigation.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { useScopedServices } from '#storage/presentation/useScopedServices.ts';
import { type RouteAuthority, useRouteAuthority } from './routeAuthority.ts';
import { useHomeCopyRemoval, useHomeFeed } from './useHomeFeed.ts';
import { useSettingsMemory } from './useSettingsMemory.ts';

/** What the gate hands to the shell of one account, sign-in and context. */
export interface AppShellProps {
  services: Services;
  accountId: string;
  contexts: UserContextValue;
  isCurrentAccount(): boolean;
  /** Counts the times the page was left without anybody vouching for what stayed on screen. */
  getVisibilityEpoch(): number;
  /** The person sees the page. */
  publicForeground: boolean;
  /** The person sees the page, or the session vouches for it meanwhile. */
  foreground: boolean;
}

/** What the route table makes the screens' records from; anew at every step of the person. */
export interface Shell extends AppShellProps, ReturnType<typeof useSettingsMemory> {
  /** The services as the page got them, before they were bound to the account and context. */
  pageServices: Services;
  runtime: ScreenRuntime;
  auth: AuthState;
  user: AccountRecord;
  scope: ActiveContext;
  location: Location;
  navigate: NavigateFunction;
  authority: RouteAuthority;
  post: PostDetailNavigation;
  chat: ChatRouteNavigation;
  /** In front, with a session that is not being checked again. */
  isReady: boolean;
  isInteractive(): boolean;
  visibilityEpoch: number;
  /**
   * Another object for another session or context: kept screens are made anew. A colleague who changes
   * somebody's role ends nothing that is being written, filmed or sent.
   */
  identity: object;
  /** The same as text, for keys. */
  actingKey: string;
  /** Null while the person acts for a company. */
  ownedWorkerId: string | null;
  selfIdentities: readonly ProfileTarget[];
  ephemeralEnabled: boolean;
}

export function useShell(props: AppShellProps): Shell {
  const { accountId, contexts, isCurrentAccount, foreground } = props;
  const { activeContext: scope, workerProfile, companies } = contexts;
  const auth = useAuth();
  const { authGeneration, sessionContinuity, sessionRuntime } = auth;
  const user = auth.user!;
  const location = useLocation();
  const navigate = useNavigate();
  const queryClient = useQueryClient();
  const manualRefreshRef = useRef<ManualRefreshTarget>(null);
  const chat = useChatRouteNavigation({ accountId, scope });

  const displayName =
    scope.context_type === 'company'
      ? companies.find(({ id }) => id === scope.context_id)?.name
      : workerProfile?.full_name;
  const { services, cache, images } = useScopedServices({
    services: props.services,
    accountId,
    authGeneration,
    continuity: sessionContinuity,
    scope,
    displayName: displayName ?? '',
    loadView: loadCachedView,
  });

  const { context_type, context_id } = scope;
  const acting = useForParts([accountId, context_type, context_id], () =>
    actingOf({ accountId, scope }),
  );
  const who = [accountId, authGeneration, context_type, context_id];
  const actingKey = JSON.stringify(who);
  const identity = useForParts([actingKey, scope.isReady, sessionContinuity, services], () => ({}));

  const { key, pathname, search } = location;
  const path = pathname + search;
  const workerId = workerProfile?.id ?? null;
  const visibilityEpoch = props.getVisibilityEpoch();
  const authority = useRouteAuthority(
    [identity, workerId, key, path, foreground, visibilityEpoch],
    () =>
      foreground &&
      isCurrentAccount() &&
      isDocumentVisible() &&
      props.getVisibilityEpoch() === visibilityEpoch,
  );
  const post = useForParts([authority], () =>
    createPostDetailNavigation({
      accountId,
      authGeneration,
      scope,
      path,
      returnState: location.state,
      isCurrent: authority.isCurrent,
      claimNavigation: authority.claimNavigation,
      navigate,
      onProfile: chat.onProfile,
      queryClient,
      getScrollY: () => document.getElementById('quillorant-content')?.scrollTop ?? window.scrollY,
      ownedWorkerId: workerId,
    }),
  );

  const settings = useSettingsMemory(identity, location);
  useHomeCopyRemoval(accountId, scope, cache);
  useHomeFeed({
    scope: buildPostScope(user, scope),
    postService: services.postService,
    authority: actingKey,
    isHome: pathname === '/Home',
  });

  return {
    ...props,
    ...settings,
    services,
    pageServices: props.services,
    runtime: {
      acting,
      accountId,
      authGeneration,
      scope,
      onConfirmedProfilePolicy: contexts.onConfirmedProfilePolicy,
      manualRefreshRef,
      manualRefreshKey: JSON.stringify([...who, path, key]),
      presentationCache: cache,
      localImages: images,
      keepSessionView: () =>
        isCurrentAccount() && sessionRuntime.canKeepSessionView({ accountId, authGeneration }),
    },
    auth,
    user,
    scope,
    location,
    navigate,
    authority,
    post,
    chat,
    isReady: foreground && !auth.isResumingSession,
    isInteractive: () =>
      isCurrentAccount() && sessionContinuity?.isInteractive(authGeneration) !== false,
    visibilityEpoch,
    identity,
    actingKey,
    ownedWorkerId: context_type === 'worker' ? workerId : null,
    selfIdentities: [
      ...(workerId ? [{ context_type: 'worker', context_id: workerId } as const] : []),
      ...companies.map(({ id }) => ({ context_type: 'company', context_id: id }) as const),
    ],
    ephemeralEnabled:
      services.ephemeralEnabled && Boolean(services.storyService && services.reelService),
  };
}
