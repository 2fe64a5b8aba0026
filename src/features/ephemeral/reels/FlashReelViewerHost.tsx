/*
 * Opens the Reel viewer on a window event, so a page needs no reference to it. The request held in
 * state is what opens it; closing the viewer or a change of pathname clears that request. A second
 * listener keeps the cached Reel lists in step with Reels that are published or withdrawn, whether
 * or not the viewer is open.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Suspense, useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { onWindowEvent, type WindowEvents } from '#core/page/windowEvents.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import { cachedRows } from '../lists/cachedRows.controller.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';

const HostedReelViewer = lazyOverlay(() => import('./HostedReelViewer.tsx'));

/** The one Reel viewer of the application. It stands beside the routes, so any page can open it. */
export function FlashReelViewerHost() {
  const { lifetimeKey } = useContentRuntime();
  const client = useQueryClient();
  const [request, setRequest] = useState<WindowEvents['openFlashReelViewer'] | null>(null);
  const close = () => setRequest(null);
  useOnChange(useLocation().pathname, close);

  // The copy gives each event its own identity. HostedReelViewer compares requests by reference,
  // so sending the same object twice still counts as a new request.
  useEffect(() => onWindowEvent('openFlashReelViewer', (asked) => setRequest({ ...asked })), []);
  useEffect(() => {
    const lists = cachedRows(client, { lifetimeKey }, 'reel');
    return onWindowEvent('flashReelLifecycleChanged', ({ action, reelId }) => {
      if (action === 'published') lists.reread();
      else lists.remove(reelId);
    });
  }, [client, lifetimeKey]);

  return (
    <Suspense>
      <HostedReelViewer open={request !== null} request={request} onClose={close} />
    </Suspense>
  );
}
