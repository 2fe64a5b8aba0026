import { useEffect, useEffectEvent, useState } from 'react';
import { isPassing } from '#core/data/refusals.ts';
import { dayMs } from '#core/data/time.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { HubSnapshot, WorkHubAction } from './savedHub.records.ts';
import { buildHubSnapshot, buildWorkFrame, restoreHubSnapshot } from './savedHub.records.ts';
import { watchOwnJobChanges } from '../announcement/ownJobChanges.controller.ts';
import type { CompanyHubReceipt, WorkHubReceipt } from './hub.records.ts';

/** What both hubs get from the shell. */
export interface HubRuntime extends ScreenRuntime {
  /** The hub is the page that the person sees. */
  active: boolean;
  canParkRef: ParkRef;
  onNavigate(path: string): void;
}

interface Options<T> {
  runtime: HubRuntime;
  view: HubSnapshot['view'];
  read(assertCurrent: () => void): Promise<T>;
  /** What the work hub offers, so that its saved copy shows the same tiles. */
  actions?: readonly WorkHubAction[];
}

const domains = { work: 'work', company: 'company-hub' } as const;

/** A hub's answer, and its saved copy for as long as there is none. */
export function useHubStore<T extends WorkHubReceipt | CompanyHubReceipt>(options: Options<T>) {
  const { runtime, view, read, actions = [] } = options;
  const { acting, presentationCache: lease, active } = runtime;
  const { context_type, context_id } = acting;
  const domain = domains[view];
  const hub = useResource({
    key: JSON.stringify(acting),
    active,
    read,
    hints: watchOwnJobChanges,
    isPassing,
  });
  useOnChange(active, () => {
    if (active && hub.value && !runtime.keepSessionView()) void hub.refresh();
  });

  const [copy, setCopy] = useState<HubSnapshot | null>(null);
  useEffect(() => {
    if (!lease) return;
    let isWanted = true;
    void lease.read({ domain, key: 'main' }).then((stored) => {
      if (isWanted && stored && 'value' in stored)
        setCopy(restoreHubSnapshot(stored.value, view, { context_type, context_id }));
    });
    const leave = lease.subscribe((event) => {
      if (event.type === 'written' || (event.type === 'removed' && event.domain !== domain)) return;
      isWanted = false;
      setCopy(null);
    });
    return () => {
      isWanted = false;
      leave();
    };
  }, [lease, domain, view, context_type, context_id]);

  const { value: answer, status, refreshing, error } = hub;
  const confirmed = refreshing || error !== null ? null : answer;
  // While it is asked for again, a copy that came late is better than the failure.
  const isGone = status === 'error' && !refreshing;
  const copyOf = useEffectEvent((read: T) =>
    buildHubSnapshot(view, read, { frame: buildWorkFrame(actions, read) }),
  );
  useEffect(() => {
    const value = confirmed && copyOf(confirmed);
    if (value) void lease?.write({ domain, key: 'main', value, ttlMs: dayMs });
    else if (isGone) void lease?.remove({ domain, key: 'main' });
  }, [lease, domain, confirmed, isGone]);

  return {
    data: answer,
    refreshing,
    refresh: hub.refresh,
    /** Nothing could be read. */
    readError: status === 'error',
    /** What is shown is older than the last attempt to read it. */
    isStale: answer !== null && error !== null,
    cachedPresentation: answer === null && !isGone ? copy : null,
  };
}
