/*
 * Builds the frame around a signed-in page: header, scroll container, tab bar, side menu, back
 * swipe and pull to refresh. Two locations run through it: the presented one goes into planPage,
 * whose result decides header, padding and scrolling, while the real address decides the active
 * tab. The menu state, the main element and the menu button are held here and handed to the parts
 * that share them. Pages get their link to the frame through two contexts, one to register a
 * preview and one carrying the header's controls for the owner's profile.
 */
import { type ReactNode, Suspense, useRef } from 'react';
import { type Location, useLocation, useNavigate } from 'react-router';
import type { NavigationLink } from '#core/routing/adminLinks.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { hubPath } from '#core/routing/paths.ts';
import { OwnerChromeContext, PagePresentationContext } from '#core/page/layoutContexts.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { cx } from '#ui/cx.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { lazyOverlay, lazyView } from '#ui/lazyView.tsx';
import { activeProfile } from './activeProfile.ts';
import { ActiveProfileSelect, type SwitchContext } from './ActiveProfileSelect.tsx';
import {
  type InboxItem,
  NotificationsButton,
  UnreadSignalsDot,
} from '#ui/header/NotificationsButton.tsx';
import { OwnerProfileChrome } from '#ui/header/OwnerProfileChrome.tsx';
import { networkLabel, TopHeaderBar } from '#ui/header/TopHeaderBar.tsx';
import { planPage } from './pagePlan.ts';
import { ShellPullToRefresh } from './pull/ShellPullToRefresh.tsx';
import { EdgeSwipeBack } from './scroll/EdgeSwipeBack.tsx';
import { createOptionsFor } from './tabs/createEntries.ts';
import { type AccountActions, offersSavedAccounts } from './tabs/savedAccounts.ts';
import { TabBarSwitch } from './tabs/TabBarSwitch.tsx';
import { bottomTabOfPath, type TabName } from './tabs/tabs.ts';
import { useLayoutMenu, useNavigationRecord, usePagePresentation } from './useLayoutState.ts';
import { usePageFocus } from './usePageFocus.ts';
import { usePageScroll } from './usePageScroll.ts';
import { usePageTitle } from './usePageTitle.ts';

/**
 * Fetched only once it is rendered, which happens only when saved accounts are offered; until it
 * arrives the Suspense fallback shows the plain tab.
 */
const SavedAccountsSwitcher = lazyView(() => import('./tabs/SavedAccountsSwitcher.tsx'));
const ContextSwitcher = lazyView(
  () => import('#features/profile/owner/ContextSwitcher.tsx'),
  () => null,
);
const SideMenu = lazyOverlay(() => import('./menu/SideMenu.tsx'));

export interface SignedInLayoutProps {
  /** The location whose screen is shown while the next one is still being prepared. */
  presentationLocation?: Location | null;
  /**
   * Matched against the postOrigin in a navigation's state, so that only a post opened from this
   * origin may hand back a scroll offset.
   */
  postReturnOrigin?: string | null;
  /**
   * With an error set, the items are ignored even if data still holds some, but hasUnreadMessages
   * is read from data regardless.
   */
  notificationInbox?: {
    error: unknown;
    data: { items: readonly InboxItem[]; hasUnreadMessages?: boolean } | null;
  } | null;
  user: AccountRecord;
  contexts: UserContextValue;
  links: readonly NavigationLink[];
  /**
   * Target of the Profilo tab, and where back leads from a registered preview if there is no page
   * to return to.
   */
  ownerPath: string;
  /**
   * True while a profile switch is under way: it disables the profile select, the back swipe and
   * pull to refresh, and is passed on to the side menu.
   */
  busy: boolean;
  /**
   * An empty string means no error and renders no box.
   */
  error: string;
  onSwitchContext: SwitchContext;
  onLogout: () => unknown;
  ephemeralReady: boolean;
  /**
   * Null and undefined both count as zero.
   */
  pendingConnectionsCount?: number | null;
  /** For a shell that keeps several accounts on the device. Ours keeps one. */
  accountActions?: AccountActions | null;
  /**
   * Without a ref, pull to refresh is not mounted at all, whatever manualRefreshEnabled says.
   */
  manualRefreshRef?: ScreenRuntime['manualRefreshRef'] | null;
  manualRefreshKey?: string;
  manualRefreshEnabled?: boolean;
  isManualRefreshCurrent?: () => boolean;
  children: ReactNode;
}

/** The frame of every signed-in screen. One lives as long as an account acts in one context. */
export function SignedInLayout({
  presentationLocation = null,
  postReturnOrigin = null,
  notificationInbox = null,
  user,
  contexts,
  links,
  ownerPath,
  busy,
  error,
  onSwitchContext,
  onLogout,
  ephemeralReady,
  pendingConnectionsCount,
  accountActions = null,
  manualRefreshRef = null,
  manualRefreshKey = '',
  manualRefreshEnabled = false,
  isManualRefreshCurrent = () => false,
  children,
}: SignedInLayoutProps) {
  const navigate = useNavigate();
  const current = useLocation();
  // Use this one for whatever describes the visible page and current for whatever must react at
  // once. During a pending navigation from /Home to /Messaggi the frame still fits /Home, but the
  // tab bar already marks Messaggi.
  const location = presentationLocation ?? current;
  // This element scrolls, not the window, so the header, the scroll hooks, pull to refresh and the
  // tab bar all need it.
  const mainRef = useRef<HTMLElement>(null);
  // Given to the header bar and to the owner's controls alike, so closing the side menu focuses
  // the menu button of whichever is mounted.
  const menuButtonRef = useRef<HTMLButtonElement>(null);
  // openMenu is a single value, 'side', 'create' or null, so the two menus cannot be open
  // together.
  const { openMenu, setSideOpen, setCreateOpen, closeMenus } = useLayoutMenu();

  const { activeContext: scope } = contexts;
  const { context_type: contextType, context_id: contextId } = scope;
  // Serialising the array keeps the borders between its parts, giving for example
  // ["account-1","company","company-1"]. Joining the ids with a separator could make two scopes
  // look alike if an id contained it.
  const scopeKey = JSON.stringify([user.id, contextType, contextId]);
  // location.key differs between two visits to the same address, so a preview registered during
  // one visit is not taken for the next. The flag has to be known before planPage runs.
  const [isPreviewRegistered, presentation] = usePagePresentation(
    JSON.stringify([scopeKey, location.key, location.pathname, location.search]),
  );
  // The work tab depends on the context type and the profile tab on the owner's path. The same map
  // tells planPage which paths are tab roots and the tab bar where each tab leads, so the two
  // cannot drift apart.
  const tabPaths: Record<TabName, string> = {
    Home: '/Home',
    Lavoro: hubPath(contextType),
    Messaggi: '/Messaggi',
    Profilo: ownerPath,
  };
  // Has to stand after usePagePresentation, whose flag it takes, and before usePageScroll, which
  // takes the plan.
  const plan = planPage(location, {
    contextType,
    tabPaths: Object.values(tabPaths),
    isPreviewRegistered,
  });
  // Gets no location, because it records the address and not the page that is still presented.
  useNavigationRecord(scopeKey);
  usePageScroll({ mainRef, location, plan, scope, scopeKey, postReturnOrigin });
  // The query is part of the key and the hash is not: /Cerca?q=1 and /Cerca?q=2 count as two
  // pages, while a jump to an anchor neither moves the focus nor retitles the page.
  usePageFocus(mainRef, location.pathname + location.search);
  usePageTitle(mainRef, location.pathname + location.search);

  const { displayName, avatarAssetId } = activeProfile(contexts);

  // A missing count becomes 0 and leads to /Network; a count of 3 leads to the received requests.
  const received = pendingConnectionsCount ?? 0;
  const networkPath = received > 0 ? '/Network?view=received' : '/Network';
  // navigate may return a promise; void drops it so that click handlers return nothing.
  const go = (path: string) => void navigate(path);
  const openSideMenu = () => setSideOpen(true);
  // Shown by the header on tab roots only. The owner's profile gets ContextSwitcher in its place.
  const identityControl = (
    <ActiveProfileSelect
      contexts={contexts}
      displayName={displayName}
      disabled={busy}
      onSwitchContext={onSwitchContext}
    />
  );
  // Null, unlike an empty list, says that the signals are unknown; a failed inbox gives null
  // rather than its old items.
  const unreadDot = (
    <UnreadSignalsDot
      items={notificationInbox?.error ? null : (notificationInbox?.data?.items ?? null)}
    />
  );

  // Pages that start at the top run beneath the header, so main gives them no top padding and the
  // error box adds that space itself. An open menu or a running switch disables both gestures,
  // lest they move the page beneath. Chat pages hide main's overflow and take its full height,
  // leaving the scrolling to their content. The tab bar's nativeScopeKey includes the avatar's id,
  // so it changes with a new portrait as well as with a new scope.
  return (
    <PagePresentationContext value={presentation}>
      <div
        data-messages-shell={plan.isMessages || undefined}
        className={cx('ql-frame', plan.isCompanyHub ? 'bg-hub' : 'bg-page')}
      >
        {plan.hasHeader && (
          <TopHeaderBar
            mainRef={mainRef}
            overlay={plan.startsAtTop}
            isMenuOpen={openMenu === 'side'}
            onMenuToggle={openSideMenu}
            menuButtonRef={menuButtonRef}
            onNavigate={go}
            networkPath={networkPath}
            pendingConnectionsCount={received}
            identityControl={plan.isTabRoot && identityControl}
            notificationControl={
              <NotificationsButton onClick={() => go('/Notifiche')}>
                {unreadDot}
              </NotificationsButton>
            }
          />
        )}
        <EdgeSwipeBack
          navigate={navigate}
          fallbackPath={isPreviewRegistered ? ownerPath : '/Home'}
          disabled={!plan.hasBackControl || openMenu !== null || busy}
          onBackStart={closeMenus}
        />
        {manualRefreshRef && (
          <ShellPullToRefresh
            mainRef={mainRef}
            manualRefreshRef={manualRefreshRef}
            manualRefreshKey={manualRefreshKey}
            isManualRefreshCurrent={isManualRefreshCurrent}
            disabled={!manualRefreshEnabled || busy || openMenu !== null || plan.isFullScreen}
          />
        )}
        <main
          ref={mainRef}
          id="quillorant-content"
          data-chat-shell-content={plan.isMessages || undefined}
          className={cx(
            'min-h-0 grow outline-none',
            plan.isMessages ? 'overflow-hidden' : 'overflow-y-auto overscroll-contain',
            !plan.startsAtTop && 'pt-[calc(var(--quillorant-safe-top)+var(--app-header-height))]',
            // Pinned tabs stand below the header or the way back, for which padding makes no room here.
            plan.startsAtTop &&
              (plan.isOwnerProfile
                ? '[--ql-pinned-top:var(--quillorant-safe-top)]'
                : '[--ql-pinned-top:calc(var(--quillorant-safe-top)+var(--app-header-height))]'),
            !plan.isFullScreen && 'pb-(--ql-page-foot)',
          )}
        >
          <div className={cx('mx-auto w-full max-w-(--app-column)', plan.isMessages && 'h-full')}>
            {error && (
              <ErrorBox
                className={cx(
                  'm-3',
                  plan.startsAtTop &&
                    'mt-[calc(var(--quillorant-safe-top)+var(--app-header-height)+12px)]',
                )}
              >
                {error}
              </ErrorBox>
            )}
            <OwnerChromeContext
              value={
                plan.isOwnerProfile ? (
                  <OwnerProfileChrome
                    identityControl={
                      <Suspense>
                        <ContextSwitcher />
                      </Suspense>
                    }
                    networkLabel={networkLabel(received)}
                    pendingConnectionsCount={received}
                    onNetwork={() => go(networkPath)}
                    onNotifications={() => go('/Notifiche')}
                    notificationBadge={unreadDot}
                    menuButtonRef={menuButtonRef}
                    menuOpen={openMenu === 'side'}
                    onMenuToggle={openSideMenu}
                  />
                ) : null
              }
            >
              {children}
            </OwnerChromeContext>
          </div>
        </main>
        <TabBarSwitch
          nativeScopeKey={JSON.stringify([scopeKey, avatarAssetId])}
          mainRef={mainRef}
          navigationKey={current.key}
          activePage={bottomTabOfPath(current.pathname)}
          hasUnreadMessages={notificationInbox?.data?.hasUnreadMessages === true}
          getTabPath={(tab) => tabPaths[tab]}
          onTabClick={closeMenus}
          isFullScreenPage={plan.isFullScreen}
          isMenuOpen={openMenu === 'create'}
          setIsMenuOpen={setCreateOpen}
          createOptions={createOptionsFor(scope, ephemeralReady)}
          profileAvatar={
            <AvatarImage
              identity={{
                context_type: contextType,
                context_id: contextId,
                avatar_asset_id: avatarAssetId,
              }}
              name={displayName}
              type={contextType}
              size={28}
              className="size-full!"
              label=""
              protectNativeActions
            />
          }
          renderProfileMenu={
            offersSavedAccounts(accountActions, user.id)
              ? (tab) => (
                  <Suspense fallback={tab}>
                    <SavedAccountsSwitcher
                      key={user.id}
                      {...accountActions}
                      currentAccountId={user.id}
                      onBeforeOpen={closeMenus}
                    >
                      {tab}
                    </SavedAccountsSwitcher>
                  </Suspense>
                )
              : null
          }
        />
        <Suspense>
          <SideMenu
            open={openMenu === 'side'}
            onClose={closeMenus}
            user={user}
            contexts={contexts}
            links={links}
            ownerPath={ownerPath}
            identityLabel={displayName}
            onLogout={onLogout}
            busy={busy}
            onCloseFocus={() => menuButtonRef.current?.focus()}
          />
        </Suspense>
      </div>
    </PagePresentationContext>
  );
}
