/*
 * Reads the skill report for one owner, keeps a saved copy beside it and offers actions that work
 * on fresh data alone. useResource supplies the fresh value, which is then handed to
 * useSecondaryPresentation; the copy that comes back is returned as `cached`. Whether the screen
 * is shown governs the reading, the saved presentation and the actions alike.
 */
import { isDefinitiveError } from '#core/data/refusals.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { NotificationHints } from '#features/network/radar/radarRuntime.records.ts';
import { useSecondaryPresentation } from '#storage/presentation/useSecondaryPresentation.ts';
import type { WorkerAnalyticsService } from '../figures/figureCalls.records.ts';
import { toSkillMatching, validateSkillMatching } from './skillMatching.records.ts';
import { savedSkills } from './savedSkills.records.ts';

export interface SkillMatchingRuntime extends ScreenRuntime {
  routeActive: boolean;
  foreground: boolean;
  isInteractive(): boolean;
  canParkRef: ParkRef;
  service: WorkerAnalyticsService;
  notificationService: NotificationHints | null;
  onEditSkills(): void;
  onExplore(search: string): void;
}

export function useSkillMatching(runtime: SkillMatchingRuntime, owner: Acting) {
  const { accountId, authGeneration, scope, service, notificationService } = runtime;
  const isShown = runtime.foreground && runtime.routeActive;
  // The key includes authGeneration, so a new generation gets a separate resource even when the
  // owner is the same.
  const report = useResource({
    key: JSON.stringify([owner, authGeneration]),
    active: isShown,
    // After a failure only the saved copy is shown, on which nothing can be pressed.
    isPassing: () => false,
    // The scope is passed on to the mapping, so a reply for another context makes the read fail
    // instead of being displayed.
    async read(assertCurrent) {
      const asked = { ...owner, opportunity_scope: 'career' } as const;
      return toSkillMatching(await service.getWorkerAnalyticsData(asked, { assertCurrent }), scope);
    },
    // A hint with a reason only says that the connection is back, not that anything changed.
    hints: (onHint, watch) =>
      notificationService?.subscribeNotificationEvents(({ reason }) => reason || onHint(), {
        ...owner,
        ...watch,
      }),
  });
  const { value: data, status } = report;

  // Coming back to the screen refreshes a report that is already there, unless the session view is
  // to be kept. Without data this does nothing and leaves the first read to the resource.
  useOnChange(isShown, () => {
    if (isShown && data && !runtime.keepSessionView()) void report.refresh();
  });
  useParkable(runtime.canParkRef, () => data !== null && (isShown || runtime.keepSessionView()));

  // `denied` is raised just for definitive errors. A passing failure, such as a lost connection,
  // leaves it false, so it does not count against the saved copy.
  const copy = useSecondaryPresentation({
    ...{ lease: runtime.presentationCache, accountId, authGeneration, scope },
    results: savedSkills,
    foreground: isShown,
    filters: {},
    response: data,
    ready: data !== null,
    denied: status === 'error' && isDefinitiveError(report.error),
    validateCanonical: (answer) => validateSkillMatching(answer, scope),
  });

  // Evaluated at the moment of the press. While only a saved copy is on screen `data` is null, so
  // editing and exploring do nothing.
  const canAct = () => isShown && data !== null && runtime.isInteractive();
  // The saved copy is validated again against the present scope before it is handed out. `idle`
  // counts as reading, so the time before the first request does not look finished.
  return {
    data,
    cached: copy && validateSkillMatching(copy.data, scope),
    isShown,
    hasFailed: status === 'error',
    isReading: status === 'idle' || status === 'loading' || report.refreshing,
    // Not guarded by canAct, since a retry is needed exactly when there is no data.
    refresh: () => void report.refresh(),
    onEdit() {
      if (canAct()) runtime.onEditSkills();
    },
    onExplore(skill: string) {
      if (canAct()) runtime.onExplore(skill);
    },
  };
}
