/*
 * Connects the shell's tab bar with the router. `publish` gathers the route, the cover over the
 * page, the portrait and the props into one state for the controller. In the other direction,
 * `select` turns a choice into a navigation and stores the choice in the router's state, from
 * where the next `publish` hands it back, so the controller knows which choice is being answered.
 * `phase` decides whether the page's own bar is drawn.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import { useAuth } from '#core/identity/auth.ts';
import { isRecord } from '#core/data/guards.ts';
import { requestDraftNavigation } from '#core/routing/navigationHistory.ts';
import { createFrameTask } from '#core/page/frameTask.ts';
import { isPageSeen } from '#core/page/windowEvents.ts';
import { BottomNavBar } from '../tabs/BottomNavBar.tsx';
import { createScrollIntentDetector } from '../tabs/scrollIntent.ts';
import { createEntriesFor } from '../tabs/createEntries.ts';
import type { TabBarProps } from '../tabs/tabs.ts';
import { useScrollIntentCompact } from '../tabs/useScrollIntentCompact.ts';
import { nativeTabBar } from './nativeTabBar.ts';
import { captureTabAvatar, type TabAvatarCapture } from './tabAvatar.ts';
import {
  createNativeTabBarController,
  isMainTab,
  type NativeSelection,
  type NativeTab,
} from './tabBar.controller.ts';
import { readTabBarCover, watchTabBarCover } from './tabBarCover.ts';

/**
 * Written by `select` and read by `publish`, so both must use the same key.
 */
const selectionState = '__quillorantNativeTab';

/** Where a choice on the shell's bar leads; null when this context may not go there. */
function nativeSelectionPath(
  tab: NativeTab,
  { getTabPath, createOptions }: Pick<TabBarProps, 'getTabPath' | 'createOptions'>,
): string | null {
  if (isMainTab(tab)) return getTabPath(tab);
  // A create page leads somewhere only while the current options offer it; main tabs skip this
  // check.
  return createEntriesFor(createOptions).some(({ page }) => page === tab) ? `/${tab}` : null;
}

/**
 * Feeds the shell's tab bar and follows its choices. Until that bar shows the current state, and
 * after any failure, the page draws its own.
 */
export default function NativeTabBarHost(props: TabBarProps) {
  const { requestGate } = useAuth().sessionRuntime;
  const location = useLocation();
  const navigationType = useNavigationType();
  const navigate = useNavigate();
  // Becomes `ready` once the shell has applied a visible state. `failed` is final for this mount,
  // as no new controller is made after it.
  const [phase, setPhase] = useState<'opening' | 'ready' | 'failed'>('opening');
  const avatarSource = useRef<HTMLDivElement>(null);
  const controller = useRef<ReturnType<typeof createNativeTabBarController> | null>(null);
  // The latest attempt, which may still be waiting for its image.
  const capture = useRef<TabAvatarCapture | null>(null);
  // The last capture that was ready. It keeps the old portrait on the bar while a new one loads.
  const shown = useRef<TabAvatarCapture | null>(null);
  const { compact, resetScrollIntent } = useScrollIntentCompact({
    mainRef: props.mainRef,
    navigationKey: props.navigationKey,
    enabled: phase === 'ready' && !props.isFullScreenPage,
    watch: watchInteractiveScroll,
  });

  // An effect event sees the newest props and location without making the effect that calls it
  // start over.
  const publish = useEffectEvent(() => {
    const { hard, covered, enabled, dark } = readTabBarCover(requestGate);
    if (!enabled) resetScrollIntent();
    // Forgetting both captures empties the avatar and hides the bar until a new capture is ready.
    if (hard) {
      capture.current = null;
      shown.current = null;
    } else if (avatarSource.current) {
      // Passing the previous capture lets an unchanged image keep its pixels instead of being
      // drawn again.
      capture.current = captureTabAvatar(avatarSource.current, capture.current);
      if (capture.current.ready) shown.current = capture.current;
    }
    // The full state goes out each time; the controller skips one that equals what it last sent.
    controller.current?.update({
      navigationKey: location.key,
      navigationType,
      nativeSelection: isRecord(location.state) ? location.state[selectionState] : null,
      selected: props.activePage,
      compact,
      visible: !props.isFullScreenPage && !covered && shown.current !== null,
      enabled,
      avatar: shown.current?.pixels ?? '',
      dark,
      unread: props.hasUnreadMessages === true,
      canCreateEphemeral: props.createOptions.canCreateEphemeral,
      canPublishWork: props.createOptions.canPublishWork,
    });
  });

  // False makes the controller put the bar back on its earlier tab.
  const select = useEffectEvent((tab: NativeTab, selection: NativeSelection): boolean => {
    resetScrollIntent();
    const path = nativeSelectionPath(tab, props);
    // Read again at the moment of the choice, as the page may have been covered since the last
    // `publish`.
    const { enabled } = readTabBarCover(requestGate);
    if (!enabled || path === null || props.isFullScreenPage) return false;
    props.onTabClick();
    const go = () => void navigate(path, { state: { [selectionState]: selection } });
    // A main tab may be held back for an unsaved draft, and the result tells whether the choice
    // was taken on. Create pages navigate at once.
    if (isMainTab(tab)) return requestDraftNavigation(go, path);
    go();
    return true;
  });
  const resetIntent = useEffectEvent(resetScrollIntent);

  // The effect depends on this flag rather than on `phase`, so going from `opening` to `ready`
  // does not close the lease just obtained.
  const failed = phase === 'failed';
  useEffect(() => {
    if (failed || !avatarSource.current) return;
    const frame = createFrameTask(() => publish());
    const bar = createNativeTabBarController({
      plugin: nativeTabBar,
      onSelect: (tab, selection) => select(tab, selection),
      onIntent: () => resetIntent(),
      onReady: () => setPhase('ready'),
      onFailure: () => setPhase('failed'),
    });
    controller.current = bar;
    const stopWatching = watchTabBarCover(avatarSource.current, requestGate, {
      publish: () => publish(),
      schedule: frame.schedule,
    });
    // Stops the sources of `publish` first, then clears the reference, and only then disposes the
    // controller, which gives up its lease.
    return () => {
      stopWatching();
      frame.cancel();
      controller.current = null;
      bar.dispose();
    };
  }, [failed, requestGate]);
  // Without a dependency list it runs after every render. It stands below the effect above so that
  // the controller already exists on the first run.
  useEffect(() => publish());

  // The portrait is drawn off screen because its image must be in the page to be copied. It goes
  // away after a failure, when nothing reads it.
  return (
    <>
      {!failed && (
        <div
          ref={avatarSource}
          inert
          aria-hidden
          className="pointer-events-none fixed top-0 -left-[10000px] size-7"
        >
          {props.profileAvatar}
        </div>
      )}
      {phase !== 'ready' && <BottomNavBar {...props} />}
    </>
  );
}

/** Scrolling counts only while the person can really see and touch the page. */
function watchInteractiveScroll(
  state: Omit<Parameters<typeof createScrollIntentDetector>[0], 'canInteract'>,
) {
  return createScrollIntentDetector({
    ...state,
    // `closest` also tests the element itself, so an inert page or any inert ancestor stops the
    // detection.
    canInteract: () => isPageSeen() && !state.element.closest('[inert]'),
  });
}
