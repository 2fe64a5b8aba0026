/*
 * Translates the shell into the props or runtime that the Home, news and post detail screens take,
 * so that those screens need not know the shell's shape. Each function is a plain mapping called
 * while rendering: values are snapshots of that render, while functions passed along can be asked
 * later. Home and news also take the slot that says whether they are active or merely kept.
 */
import { isRecord } from '#core/guards.ts';
import { readPostIdFromQuery } from '#features/posts/detail/postAddress.records.ts';
import type { PostDetailRuntime } from '#features/posts/detail/PostDetailPage.tsx';
import type { HomePageProps } from '#features/posts/home/HomePage.tsx';
import type { NewsRuntime } from '#features/posts/news/NewsPage.tsx';
import type { KeptSlot } from './RetainedRoute.tsx';
import type { Shell } from './useShell.ts';

export function homeProps(shell: Shell, slot: KeptSlot): HomePageProps {
  const { runtime, post } = shell;
  // `presentationHeld` is true only while Home is still on screen without being the active route,
  // as when a conversation opened from it is being prepared.
  return {
    user: shell.user,
    contexts: shell.contexts,
    services: shell.services,
    postDraftWorkflow: shell.pageServices.postWorkflow,
    postCallbacks: post,
    selfIdentities: shell.selfIdentities,
    ephemeralReady: shell.ephemeralEnabled,
    activityAuthority: shell.rightsKey,
    routeActive: slot.active,
    presentationHeld: slot.presented && !slot.active,
    canParkRef: slot.canParkRef,
    foreground: shell.isReady,
    isInteractive: shell.isInteractive,
    presentationCache: runtime.presentationCache,
    manualRefreshRef: runtime.manualRefreshRef,
    manualRefreshKey: runtime.manualRefreshKey,
  };
}

export function newsRuntime(shell: Shell, { active, canParkRef }: KeptSlot): NewsRuntime {
  // Categories are separated by commas: `?cats=a,b` gives `a` and `b`.
  const categories = new URLSearchParams(shell.location.search).get('cats') ?? '';
  // The spread comes first so that the fields named below win over those of the same name in the
  // runtime. `ready` ignores parking, while `foreground` also needs the screen to be active.
  return {
    ...shell.runtime,
    authGeneration: shell.auth.authGeneration,
    authorityKey: shell.rightsKey,
    service: shell.services.newsService,
    initialCategories: categories.split(','),
    ready: shell.isReady,
    foreground: shell.isReady && active,
    routeActive: active,
    // Asks the shell at the moment of the call, but `active` stays as it was in the render that
    // made this function.
    isInteractive: () => active && shell.isInteractive(),
    canParkRef,
  };
}

export function postDetailRuntime(shell: Shell): PostDetailRuntime {
  const { services, post, location } = shell;
  const { postService, postWorkflow, chatService, chatSyncService } = services;
  // The state of a history entry can hold anything, so its shape is checked here and its type
  // below; whatever is not a string becomes null.
  const requestOrigin = isRecord(location.state) ? location.state.postOrigin : null;
  // Order matters: `post` overrides the runtime, and the named fields override both. Posts and
  // comments go through the same service. `resourceKey` is the key of the history entry, so
  // opening the same post again counts as a new visit.
  return {
    ...shell.runtime,
    ...post,
    authGeneration: shell.auth.authGeneration,
    user: shell.user,
    postId: readPostIdFromQuery(location.search),
    service: postService,
    commentService: postService,
    postWorkflow,
    chatService,
    chatSyncService,
    postShareAttempts: services.postShareAttempts,
    mentionService: services.mentionService,
    foreground: shell.foreground,
    visibilityEpoch: shell.visibilityEpoch,
    resourceKey: location.key,
    requestOrigin: typeof requestOrigin === 'string' ? requestOrigin : null,
    isCurrent: shell.authority.isCurrent,
  };
}
