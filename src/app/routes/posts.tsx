/*
 * Maps the shell to the props of Home, the news and a single post. Home and the news are kept
 * screens, so their props include the slot's state and its `canParkRef`. The post is a plain
 * screen that reads everything about its subject from the location: the id from the query, the
 * origin from history state and the resource key from the entry.
 */
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import { spotifyRuntime } from '#app/shell/spotifyRuntime.ts';
import type { Shell } from '#app/shell/useShell.ts';
import { isRecord } from '#core/data/guards.ts';
import { ownQuery, readPostIdFromQuery } from '#features/posts/detail/postAddress.records.ts';
import type { PostDetailRuntime } from '#features/posts/detail/postDetail.records.ts';
import type { HomePageProps } from '#features/posts/home/HomePage.tsx';
import type { NewsRuntime } from '#features/posts/news/NewsList.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen, PlainScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';

export const HomePage = lazyView(() => import('#features/posts/home/HomePage.tsx'));
const News = lazyView(() => import('#features/posts/news/NewsPage.tsx'));
const PostDetailPage = lazyView(mainPages['/Post']);

/**
 * No loading text is given here, unlike for the news.
 */
export const home: KeptScreen = {
  name: 'home',
  render: (shell, slot) => <HomePage {...homeProps(shell, slot)} />,
};

export const news: KeptScreen = {
  name: 'news',
  loading: 'Caricamento notizie…',
  render: (shell, slot) => <News runtime={newsRuntime(shell, slot)} />,
};

export const post: PlainScreen = {
  render: (shell) => <PostDetailPage runtime={postDetailRuntime(shell)} />,
};

function homeProps(shell: Shell, slot: KeptSlot): HomePageProps {
  const { runtime, post } = shell;
  // Home receives the slot's state in separate flags. `presentationHeld` is true only while the
  // slot is presented without being active: presented and active gives false, presented and
  // inactive gives true. `foreground` says only that the shell is ready, so it has to be read
  // together with `routeActive`. The Spotify runtime is built only for someone with an owned
  // worker and is null otherwise.
  return {
    user: shell.user,
    contexts: shell.contexts,
    services: shell.services,
    postCallbacks: post,
    spotifyRuntime: shell.ownedWorkerId ? spotifyRuntime(shell) : null,
    selfIdentities: shell.selfIdentities,
    activityAuthority: shell.actingKey,
    routeActive: slot.active,
    presentationHeld: slot.presented && !slot.active,
    postDraftWorkflow: shell.pageServices.postWorkflow,
    canParkRef: slot.canParkRef,
    foreground: shell.isReady,
    isInteractive: shell.isInteractive,
    presentationCache: runtime.presentationCache,
    manualRefreshRef: runtime.manualRefreshRef,
    manualRefreshKey: runtime.manualRefreshKey,
  };
}

function newsRuntime(shell: Shell, { active, canParkRef }: KeptSlot): NewsRuntime {
  // `?cats=a,b` becomes `['a', 'b']`. Without `cats` the fallback is split as well, which gives a
  // list with one empty string, not an empty list.
  const categories = new URLSearchParams(shell.location.search).get('cats') ?? '';
  return {
    ...shell.runtime,
    actingKey: shell.actingKey,
    service: shell.services.newsService,
    initialCategories: categories.split(','),
    foreground: shell.isReady && active,
    canParkRef,
  };
}

function postDetailRuntime(shell: Shell): PostDetailRuntime {
  const { services, post, location } = shell;
  const { postService, postWorkflow, chatService } = services;
  // History state can hold anything, so it is tested twice: it must be a record, and below its
  // `postOrigin` must be a string. A state of `{ postOrigin: 7 }` or none at all both end as null.
  const requestOrigin = isRecord(location.state) ? location.state.postOrigin : null;
  // The spreads come first, so the fields named after them win over any of the same name in the
  // runtime or the post callbacks. Post and comments share one service, passed under two names.
  return {
    ...shell.runtime,
    ...post,
    user: shell.user,
    postId: readPostIdFromQuery(ownQuery(location.search)),
    service: postService,
    commentService: postService,
    postWorkflow,
    chatService,
    resourceKey: location.key,
    requestOrigin: typeof requestOrigin === 'string' ? requestOrigin : null,
    isCurrent: shell.authority.isCurrent,
  };
}
