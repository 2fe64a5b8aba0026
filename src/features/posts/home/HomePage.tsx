/*
 * Puts Home together: greeting, composer, strips and the feed with its two tabs. `HomePage` holds
 * everything back until the wait for the first posts is over, then `Home` mounts and builds the
 * post scope, the saved copy and the sources of the modules between posts, and hands them to
 * `HomeFeed`. The chosen tab lives in the resume store, not in React state, and `routeActive`
 * decides whether this page may change tabs or scroll.
 */
import { useReducer, useRef } from 'react';
import type { Services } from '#backend/services.records.ts';
import { buildPostScope } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { useUiResume } from '#core/routing/uiResume.tsx';
import { useHasCachedData } from '#core/hooks/useCachedData.ts';
import { useFirstPageShown } from '#core/hooks/useFirstPageShown.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { HomeComposer } from '#features/composer/editor/HomeComposer.tsx';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { HomeSpotifyCard } from '#features/music/cards/HomeSpotifyCard.tsx';
import type { SpotifyRuntime } from '#features/music/live/runtime.controller.ts';
import { TabPanel, Tabs } from '#ui/choices/Tabs.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { useFollowedAuthors } from '../author/useFollowedAuthors.ts';
import { feedQueryKey, type FeedTab } from '../feed/feedQueries.adapter.ts';
import { HomeFeed } from '../feed/HomeFeedList.tsx';
import { StripsAsLeft } from '../cached/StripsAsLeft.tsx';
import type { PostCallbacks } from '../services/postNavigation.records.ts';
import { welcome } from './home.records.ts';
import { HomeLayout } from './HomeLayout.tsx';
import { useHomeInsertSources } from './inserts/useHomeInsertSources.tsx';
import { useHomeReels } from './inserts/useHomeReels.ts';
import { useFirstPosts } from './useFirstPosts.ts';
import { useHomeCopy } from './useHomeCopy.ts';

export interface HomePageProps
  extends Pick<ScreenRuntime, 'manualRefreshRef' | 'manualRefreshKey' | 'presentationCache'> {
  user: AccountRecord;
  contexts: UserContextValue;
  services: Services;
  postCallbacks: PostCallbacks;
  /** Null where Home has no music card. */
  spotifyRuntime?: SpotifyRuntime | null;
  selfIdentities: readonly ProfileTarget[];
  activityAuthority: string;
  routeActive: boolean;
  /** Left, but still on screen while the next page gets ready. */
  presentationHeld: boolean;
  /** The workflow that the drafts observe, which `services` holds only a copy of. */
  postDraftWorkflow: Services['postWorkflow'];
  canParkRef: ParkRef;
  foreground: boolean;
  isInteractive(): boolean;
}

const tabs: readonly { value: FeedTab; label: string }[] = [
  { value: 'community', label: 'Community' },
  { value: 'following', label: 'Collegati' },
];

export default function HomePage(props: HomePageProps) {
  const { user, contexts, services, activityAuthority: authority } = props;
  // This waits for `community` whichever tab was saved, because the saved tab is read only inside
  // `Home`.
  const isAwaited = useFirstPosts({
    scope: buildPostScope(user, contexts.activeContext),
    tab: 'community',
    postService: services.postService,
    authority,
  });
  // `Home` is a component of its own so that none of its hooks, such as those for the runtime and
  // the reels, run during the wait.
  return isAwaited ? null : <Home {...props} />;
}

function Home(props: HomePageProps) {
  const { user, contexts, routeActive, canParkRef, spotifyRuntime } = props;
  const { activeContext } = contexts;
  const page = useRef<HTMLDivElement>(null);
  const resume = useUiResume({ scope: activeContext, routeKey: '/Home' });
  // The tab is read from `resume` at each render, so a change of tab has to ask for one: the
  // handler below saves the tab first and calls this only if `saveTab` returns something truthy.
  // The counter differs each time, so React never skips the render.
  const [, renderAgain] = useReducer((turn: number) => turn + 1, 0);
  // Anything saved other than `following`, or nothing at all, opens `community`.
  const tab = resume.tab === 'following' ? 'following' : 'community';
  const { greeting, modeLabel } = welcome(contexts);
  // What stands between the posts never delays them.
  const isLive = Boolean(props.services.postService.subscribePostActivityEvents);
  const postScope = buildPostScope(user, activeContext);
  // The key must be built from the same four parts as in `homeFeedOptions`, including whether the
  // service offers activity events. With another key this would look at a different cache entry,
  // and the modules could stay inactive although posts are there.
  const hasPosts = useHasCachedData(feedQueryKey(postScope, tab, isLive, props.activityAuthority));
  const isFirstPageShown = useFirstPageShown();
  const runtime = useEphemeralRuntime();
  useFollowedAuthors(runtime);
  // `headerIds` goes to the strips and to the saved copy alike, so both start from the same
  // previews; `reels` goes to the modules between posts.
  const { headerIds, reels } = useHomeReels(runtime);
  const spotifyVisible = Boolean(spotifyRuntime);
  const makeCopy = useHomeCopy({ user, contexts, tab, runtime, headerIds, spotifyVisible });
  // `active` needs four things at once: cached posts for this tab, a first page that has been
  // shown, an active route and the foreground. With cached posts but the page in the background,
  // for example, it is false.
  const insertSources = useHomeInsertSources({
    runtime,
    reels,
    newsService: props.services.newsService,
    selfIdentities: props.selfIdentities,
    presentationCache: props.presentationCache,
    tab,
    active: hasPosts && isFirstPageShown && routeActive && props.foreground,
    isInteractive: props.isInteractive,
    onProfile: props.postCallbacks.onOpenSupabaseProfile,
  });

  // Readiness is looked up in the DOM when the function is called: some element inside the page
  // must carry `data-ui-navigation-ready=true`.
  useParkable(
    canParkRef,
    () => page.current?.querySelector('[data-ui-navigation-ready=true]') !== null,
  );

  // `HomeFeed` gets this as `onBeginAnew`. The stored position is reset in every case, before the
  // checks that may end the function early.
  function beginAnew(): void {
    // Also for whoever comes back to Home later.
    resume.saveScroll(0);
    // The element that scrolls lies outside this component, so it is searched for upwards from the
    // page's own element.
    const main = page.current?.closest('#quillorant-content');
    // Somebody already at the top, with `scrollTop` 0, sees nothing move and so gets no message;
    // nor does somebody on another page. At 900 the page jumps to 0 and the toast explains why.
    if (!routeActive || !main?.scrollTop) return;
    main.scrollTo({ top: 0 });
    toast('Ci sono molti nuovi post: ricominci dall’inizio.');
  }

  // The strips come with the runtime's media part. While either is missing this is undefined, and
  // the place for stories stays empty. The capital letter matters: JSX would take a lower-case
  // name for an HTML tag.
  const Strips = runtime?.media?.HomeEphemeralSections;
  // `key={tab}` on `HomeFeed` mounts a new list for each tab, so state kept in one, such as which
  // posts are settled, cannot leak into the other.
  return (
    <HomeLayout
      ref={page}
      greeting={greeting}
      modeLabel={modeLabel}
      header={spotifyRuntime && <HomeSpotifyCard runtime={spotifyRuntime} />}
      composer={
        <HomeComposer
          postDraftSession={props.services.postDraftSession}
          postWorkflow={props.postDraftWorkflow}
          currentUser={user}
          routeActive={routeActive}
          presentationHeld={props.presentationHeld}
        />
      }
      stories={
        Strips && (
          <StripsAsLeft accountId={user.id} scope={activeContext}>
            <Strips homePreviewIds={headerIds} />
          </StripsAsLeft>
        )
      }
    >
      <Tabs
        label="Feed"
        value={tab}
        onValueChange={(next) => routeActive && resume.saveTab(next) && renderAgain()}
        items={tabs}
      >
        <TabPanel value={tab} className="pt-3">
          <HomeFeed
            key={tab}
            user={user}
            activeContext={activeContext}
            feedMode={tab}
            services={props.services}
            postCallbacks={props.postCallbacks}
            activityAuthority={props.activityAuthority}
            presentationCache={props.presentationCache}
            makeCopy={makeCopy}
            insertSources={insertSources}
            manualRefreshRef={props.manualRefreshRef}
            manualRefreshKey={props.manualRefreshKey}
            viewActive={routeActive}
            isInteractive={props.isInteractive}
            onBeginAnew={beginAnew}
          />
        </TabPanel>
      </Tabs>
    </HomeLayout>
  );
}
