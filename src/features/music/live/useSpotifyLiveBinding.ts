/*
 * Connects the latest proof of a component to a live service that is loaded late. Each render
 * hands its proof to the binding, if there is one; the effect creates the binding once the service
 * has arrived and disposes of it on unmount or when a service changes.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { firstPage } from '#core/page/firstPage.ts';
import type { LazyStore } from '#core/page/lazyStore.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import type { SpotifyOAuthService } from '../adapter/services.adapter.ts';
import type { SpotifyLiveProof } from './live.records.ts';
import { createSpotifyLiveBinding } from './liveBinding.controller.ts';
import type { SpotifyLiveService } from './liveService.controller.ts';

interface BindingOptions {
  liveService: LazyStore<SpotifyLiveService> | null;
  oauthService: SpotifyOAuthService | null;
  proof: SpotifyLiveProof;
}

/**
 * Begins after the first page, and never renders its caller again: the cards listen to the service
 * themselves.
 */
export function useSpotifyLiveBinding({ liveService, oauthService, proof }: BindingOptions): void {
  const binding = useRef<ReturnType<typeof createSpotifyLiveBinding>>(null);
  const observe = useEffectEvent(() => binding.current?.observe(proof));
  // Without a dependency list it runs after each render; `observe` does nothing while there is no
  // binding.
  useLayoutEffect(() => observe());

  useEffect(() => {
    if (!liveService) return;
    let isMounted = true;
    async function bind(): Promise<void> {
      await firstPage;
      // Code that did not arrive is asked for again at the next comeback.
      const service = await liveService?.load().catch(() => null);
      // Loading may end after the unmount, or a comeback may have started a second load: only the
      // first to arrive binds.
      if (!service || !isMounted || binding.current) return;
      binding.current = createSpotifyLiveBinding(service, oauthService);
      // The renders so far found no binding, so the present proof is handed over here instead of
      // at the next render.
      observe();
    }
    void bind();
    const stop = onComeback(bind);
    return () => {
      isMounted = false;
      stop();
      binding.current?.dispose();
      binding.current = null;
    };
  }, [liveService, oauthService]);
}
