/*
 * Connects the pull gesture to the refresh target that a screen has put into `manualRefreshRef`.
 * The hook supplies distance and state, which go straight to the indicator.
 */
import type { RefObject } from 'react';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { PullRefreshIndicator } from './PullRefreshIndicator.tsx';
import { usePullToRefresh } from './usePullToRefresh.ts';

interface ShellPullToRefreshProps
  extends Pick<ScreenRuntime, 'manualRefreshRef' | 'manualRefreshKey'> {
  mainRef: RefObject<HTMLElement | null>;
  disabled: boolean;
  isManualRefreshCurrent(): boolean;
}

/** Reloads whatever the screen on top has registered; a screen without a target stays put. */
export function ShellPullToRefresh(props: ShellPullToRefreshProps) {
  // A new key mounts `Pull` afresh, so the hook's timing and any running refresh of the former
  // page are left behind.
  return <Pull key={props.manualRefreshKey} {...props} />;
}

function Pull({
  mainRef,
  disabled,
  manualRefreshRef,
  manualRefreshKey,
  isManualRefreshCurrent,
}: ShellPullToRefreshProps) {
  // Read at each call, since the ref can change without a render. A target registered under
  // another key counts as none.
  const target = () => {
    const registered = manualRefreshRef.current;
    return registered?.key === manualRefreshKey && registered.isCurrent() ? registered : null;
  };
  const shown = usePullToRefresh({
    mainRef,
    disabled,
    isInteractive: () => isManualRefreshCurrent() && target() !== null,
    onRefresh(options) {
      sendWindowEvent('vesk:refresh');
      // Looked up again after the event; if the target has gone by now, nothing is refreshed.
      return target()?.refresh(options);
    },
  });
  return <PullRefreshIndicator {...shown} />;
}
