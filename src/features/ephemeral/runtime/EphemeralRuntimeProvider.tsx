import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useReducer, useRef } from 'react';
import type { Services } from '#backend/services.records.ts';
import { useFirstPageShown } from '#core/hooks/useFirstPageShown.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { RequestGateView } from '#core/identity/auth.ts';
import { toActiveIdentity } from '#core/identity/identity.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { startEphemeralPreload } from '../lists/preload.controller.ts';
import { FlashReelViewerHost } from '../reels/FlashReelViewerHost.tsx';
import { createEphemeralRuntime, hasContent } from './ephemeralRuntime.controller.ts';
import { ephemeralScreens } from './ephemeralScreens.tsx';
import { EphemeralRuntimeContext } from './useEphemeralRuntime.ts';

interface EphemeralRuntimeProviderProps {
  services: Services;
  accountId: string;
  scope: ActiveContext;
  /** Another text for another sign-in or context. */
  actingKey: string;
  foreground: boolean;
  localImages?: LocalImageCache | null;
  /** Only in the phone's application. */
  requestGate?: RequestGateView | null;
  children: ReactNode;
}

function silencePage(): void {
  for (const media of document.querySelectorAll<HTMLMediaElement>('video, audio')) media.pause();
  sendWindowEvent('story:stop-audio-preview');
}

export function EphemeralRuntimeProvider(props: EphemeralRuntimeProviderProps) {
  const { services, accountId, scope, actingKey, foreground, localImages, requestGate } = props;
  const { networkService, notificationService, storyService, reelService } = services;
  const queryClient = useQueryClient();
  const built = useForParts(
    [actingKey, scope.isReady, networkService, notificationService, storyService, reelService],
    () => {
      const context = scope.isReady ? toActiveIdentity(scope) : null;
      const who = { accountId, role: scope.role, actingKey };
      const page = { services, foreground, localImages, screens: ephemeralScreens };
      return context && createEphemeralRuntime({ ...who, ...page, context });
    },
  );

  const mounted = useRef<typeof built>(null);
  useEffect(() => {
    mounted.current = built;
    return () => {
      mounted.current = null;
      // A remount takes the same runtime up again at once.
      queueMicrotask(() => {
        if (mounted.current !== built) built?.dispose();
      });
    };
  }, [built]);

  // Before the effects of the screens, whose first reads would fail otherwise.
  useLayoutEffect(() => {
    built?.setForeground(foreground);
    if (!foreground) silencePage();
  }, [built, foreground]);

  const [gateChanges, countGateChange] = useReducer((count: number) => count + 1, 0);
  useEffect(() => requestGate?.subscribe(countGateChange), [requestGate]);
  const epoch = useForParts<number>([foreground, gateChanges], (last = 0) => last + 1);
  const mediaEnabled = foreground && !requestGate?.isBlocked();
  const { role } = scope;
  const value = useMemo(
    () =>
      built && { ...built.actingWith(role), foreground, mediaEnabled, mediaEpoch: String(epoch) },
    [built, role, foreground, mediaEnabled, epoch],
  );

  const isFirstPageShown = useFirstPageShown();
  useEffect(() => {
    const isAwake = value?.mediaEnabled && !requestGate?.isHibernating();
    if (!isFirstPageShown || !isAwake || !value.media || !hasContent(value)) return undefined;
    return startEphemeralPreload({ runtime: value, queryClient }).stop;
  }, [isFirstPageShown, value, requestGate, queryClient]);

  return (
    <EphemeralRuntimeContext value={value}>
      {props.children}
      {value?.media && <FlashReelViewerHost key={value.lifetimeKey} />}
    </EphemeralRuntimeContext>
  );
}
