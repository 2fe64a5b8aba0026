/*
 * Binds an owned-jobs controller to a component and flattens its state and commands into one
 * object. The key names everything a controller is built from, the effect starts it, and a network
 * that returns triggers a refresh when there is nothing to show. Values such as `jobs`, `opened`
 * and `busy` are derived from the state on each render, not stored.
 */
import { useEffect, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey, type ScopeRef } from '#core/identity/scope.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import type {
  OwnedJobsFilters,
  OwnedJobsService,
} from '#features/jobs/adapter/ownedJobs.records.ts';
import { createOwnedJobs } from './ownedJobs.controller.ts';
import {
  isActing,
  openedJob,
  ownedJobsDefaultFilters,
  type OwnedJobsState,
} from './ownedState.records.ts';

export interface OwnedJobsInputs {
  accountId: string;
  scope: ScopeRef;
  service: OwnedJobsService;
  /** Reads this one announcement instead of pages. */
  jobId?: string | null;
  initialScope?: OwnedJobsFilters['scope'];
  initialStatus?: OwnedJobsFilters['status'];
}

/** Rises whenever one of the objects is replaced, so that it can stand for them in a key. */
export function useIdentityCount(...objects: object[]): number {
  // With services A, A, B, A on successive renders it returns 1, 1, 2, 3: going back to A counts
  // as a replacement too. Pass the same number of objects each time, as they are compared by
  // position.
  const [seen, setSeen] = useState({ objects, count: 1 });
  if (objects.every((one, at) => one === seen.objects[at])) return seen.count;
  // Set during the render, with the new number also returned at once, so this render's key is
  // already the new one.
  setSeen({ objects, count: seen.count + 1 });
  return seen.count + 1;
}

/** Reads when it mounts and when asked, and again after an outage; it neither polls nor shares the query cache. */
export function useOwnedJobs({
  accountId,
  scope,
  service,
  jobId = null,
  initialScope = 'all',
  initialStatus = 'all',
}: OwnedJobsInputs) {
  const origin = contextScopeKey(accountId, scope);
  // A service cannot be written as JSON, so its count takes its place.
  const key = JSON.stringify([
    origin,
    jobId,
    initialScope,
    initialStatus,
    useIdentityCount(service),
  ]);
  const [state, controller] = useController<OwnedJobsState, ReturnType<typeof createOwnedJobs>>(
    () =>
      createOwnedJobs({
        service,
        jobId,
        owner: origin ? actingOf({ accountId, scope }) : null,
        initialFilters: { ...ownedJobsDefaultFilters, scope: initialScope, status: initialStatus },
      }),
    key,
  );
  useEffect(() => controller.start(), [controller]);
  // A failed refresh that still has data does not count as down.
  const isDown = state.phase === 'error' && !state.data;
  useNetworkBack(isDown, controller.refresh);

  const {
    subscribe: _subscribe,
    getSnapshot: _getSnapshot,
    dispose: _dispose,
    start: _start,
    followRights: _followRights,
    isAt,
    ...commands
  } = controller;
  // With a `jobId` the data may be a single job without a list; `jobs` is then null, not empty.
  const list = state.data && 'jobs' in state.data ? state.data : null;
  return {
    ...state,
    ...commands,
    owner: origin ? actingOf({ accountId, scope }) : null,
    jobs: list?.jobs ?? null,
    hasMore: list?.has_more ?? false,
    page: state.cursors.length,
    opened: openedJob(state),
    busy: isActing(state),
    /** Until the next read begins. */
    live: () => isAt(state.generation),
  };
}

export type OwnedJobs = ReturnType<typeof useOwnedJobs>;
