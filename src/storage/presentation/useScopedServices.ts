import { useEffect, useLayoutEffect, useRef } from 'react';
import { useForParts } from '#core/hooks/useForParts.ts';
import { firstPage } from '#core/page/firstPage.ts';
import { setPresentationClaim } from './claims.ts';
import type { LoadCachedView } from './presentation.records.ts';
import {
  type BindingOptions,
  createScopedBinding,
  preparePages,
  rememberContext,
  type ScopedBinding,
} from './scopedBinding.ts';

interface ScopedServicesOptions extends BindingOptions {
  displayName: string;
  loadView: LoadCachedView;
}

/** Binds the services to one account in one context, with what the device keeps for it. */
export function useScopedServices(options: ScopedServicesOptions) {
  const { services, accountId, authGeneration, continuity, scope, displayName, loadView } = options;
  const { context_type, context_id, isReady } = scope;
  const binding = useForParts(
    [
      services,
      continuity,
      JSON.stringify([accountId, authGeneration]),
      JSON.stringify([context_type, context_id, isReady]),
    ],
    () => createScopedBinding(options),
  );

  const mounted = useRef<ScopedBinding | null>(null);
  useLayoutEffect(() => {
    mounted.current = binding;
    const leave = setPresentationClaim(services, binding.claim);
    return () => {
      mounted.current = null;
      leave();
      // A remount takes the same binding up again at once: its pictures are on screen.
      queueMicrotask(() => {
        if (mounted.current !== binding) binding.device?.dispose();
      });
    };
  }, [binding, services]);
  useEffect(() => {
    let end: (() => void) | undefined;
    let isWanted = true;
    // Sooner, their code and pictures would come before those of the page that opens.
    void firstPage.then(() => {
      if (isWanted) end = preparePages(binding, loadView);
    });
    return () => {
      isWanted = false;
      end?.();
    };
  }, [binding, loadView]);
  useEffect(() => rememberContext(binding, displayName), [binding, displayName]);

  return {
    services: binding.services,
    cache: binding.device?.cache ?? null,
    images: binding.device?.images ?? null,
  };
}
