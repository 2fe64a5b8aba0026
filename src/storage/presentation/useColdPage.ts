import { useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { PresentationStore } from '../cache/cache.records.ts';
import { type ColdPage, type ColdPageTarget, createColdPage } from './coldPage.ts';
import type { LoadCachedView } from './presentation.records.ts';
import { findStartCopy } from './startPage.ts';

export interface SavedScreens {
  presentationStore?: PresentationStore | null;
  projectId?: string;
}

const never = () => () => {};
const nothing = () => null;

/**
 * The saved page for `target`, which is null while none is wanted. It stays through everything that
 * asks for the same page: a session that is checked again, a context that turns out as expected.
 */
export function useColdPage(
  { presentationStore: store, projectId }: SavedScreens,
  target: ColdPageTarget | null,
  loadView: LoadCachedView,
) {
  const cold = useForParts<ColdPage | null>([JSON.stringify(target), store, projectId], (last) => {
    if (!target || !store || !projectId) return null;
    if (last?.serves(target)) return last;
    return createColdPage(store, projectId, target, { loadView, findRead: findStartCopy });
  });

  const used = useRef<ColdPage | null>(null);
  useLayoutEffect(() => {
    used.current = cold;
    // Not before it is mounted: React may render more often than that.
    void cold?.start();
    return () => {
      used.current = null;
      // A remount takes the same page up again at once.
      queueMicrotask(() => {
        if (used.current !== cold) cold?.dispose();
      });
    };
  }, [cold]);

  const page = useSyncExternalStore(cold?.subscribe ?? never, cold?.read ?? nothing);
  return { page, displayName: cold?.displayName ?? '' };
}
