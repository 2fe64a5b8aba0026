/*
 * Keeps the state of a company's talent list: the filters, the chosen talent, and three reads
 * through one service call, for talents, for opportunities to compare them with, and for the
 * detail of one talent. Changing filters, turning the talent page or refreshing first drops the
 * chosen talent and any noted failure, then changes what is read. A consent goes out as a held
 * command; while it is locked the list counts as loading and the handlers wrapped in `whenFree` do
 * nothing. A noted failure hides the list even if its last read succeeded.
 */
import { useState } from 'react';
import { isConflict, isRefusedRead } from '#core/data/refusals.ts';
import { useCursorPages } from '#core/hooks/useCursorPages.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { watchOwnJobChanges } from '#features/jobs/announcement/ownJobChanges.controller.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  type Cursor,
  defaultRadarFilters,
  type Participation,
  type RadarFilters,
  radarPageSize as limit,
} from './radar.records.ts';
import type { CompanyRadarRuntime } from './radarRuntime.records.ts';
import { type FocusIdentity, radarFocusIdentity } from './radarWorker.records.ts';

/** What rests on a consent is not shown beyond a read that failed. */
const isPassing = () => false;

const phaseOf = ({ status }: { status: 'idle' | 'loading' | 'ready' | 'error' }) =>
  status === 'idle' ? 'loading' : status;

/** For a screen that is keyed by account and company. */
export function useCompanyRadar(runtime: CompanyRadarRuntime) {
  const { acting, service, notificationService } = runtime;
  const { routeActive = true, foreground = true } = runtime;
  const active = routeActive && foreground;
  const [filters, setFilters] = useState(defaultRadarFilters);
  // An interrupted choice stays selected but gives the detail no key, so its read does not start
  // again by itself when the screen comes back; choosing the talent again does that.
  const [chosen, setChosen] = useState<{ id: string; isInterrupted?: true } | null>(null);
  /** Something other than its own read has shown that the list is out of date. */
  const [failure, setFailure] = useState<'talent' | 'consent' | null>(null);
  const { opportunity_scope, focus } = filters;
  const onPath = { ...acting, opportunity_scope };
  const talentPages = useCursorPages<Cursor>('talents');
  const sourcePages = useCursorPages<Cursor>(opportunity_scope);

  const sources = useResource({
    key: sourcePages.key,
    active,
    isPassing,
    hints: watchOwnJobChanges,
    read: (assertCurrent) =>
      service.getCompanyRadarData(
        { ...onPath, action: 'focuses', cursor: sourcePages.cursor, limit },
        { assertCurrent },
      ),
  });
  const talents = useResource({
    key: talentPages.key,
    active,
    isPassing,
    read: (assertCurrent) =>
      service.getCompanyRadarData(
        { ...acting, ...filters, cursor: talentPages.cursor, limit },
        { assertCurrent },
      ),
    hints: (onHint, watch) =>
      runtime.comparisonOnly
        ? notificationService?.subscribeNotificationEvents(
            ({ reason }) => {
              // An event that carries a reason changes nothing here. One without it asks for a new
              // read and closes the open talent, whose detail could be out of date too.
              if (reason) return;
              onHint();
              setChosen(null);
            },
            { ...acting, ...watch },
          )
        : watchOwnJobChanges(onHint),
  });
  // The opportunities stay on screen meanwhile, so that the one just pressed keeps the focus.
  const isReading = talents.status === 'loading' || talents.refreshing;
  useOnChange(isReading, () => {
    // A new read of the talents takes the opportunities with it, unless these are being read
    // already; a job change that reaches both lists could otherwise read them twice.
    const areSourcesRead = sources.status === 'loading' || sources.refreshing;
    if (isReading && !areSourcesRead) void sources.refresh();
  });

  const detail = useResource({
    key: chosen && !chosen.isInterrupted ? chosen.id : null,
    active,
    isPassing,
    read: (assertCurrent) =>
      service
        .getCompanyRadarData({ ...onPath, worker_id: chosen!.id, focus }, { assertCurrent })
        .catch((error: unknown) => {
          // Comes before the failure is noted, so that if it throws for a read that was
          // superseded, a late refusal does not hide the list. Otherwise the error is thrown on,
          // and the detail itself fails too.
          assertCurrent();
          if (isRefusedRead(error) || isConflict(error)) setFailure('talent');
          throw error;
        }),
  });

  function leavePage(): void {
    setChosen(null);
    setFailure(null);
  }
  function show(next: RadarFilters): void {
    leavePage();
    setFilters(next);
    talentPages.restart();
  }
  function refresh(): void {
    leavePage();
    // `failure` is still the value of this render, although `leavePage` has just asked for null.
    // So a list that a failure had hidden starts again at its first page.
    if (failure) talentPages.restart();
    else talentPages.refresh(talents);
    sourcePages.refresh(sources);
  }

  const consent = useHeldCommand({
    send: (change: { participation: Participation }) =>
      service.manageRadarPreferences({ ...acting, action: 'update', ...change }),
    // It has no id to be sent again with: the next read says what holds.
    isRefusal: () => true,
    onSettled: ({ end }) => (end === 'done' ? refresh() : setFailure('consent')),
  });

  // Whether the consent arrived shows in what is read.
  useNetworkBack(failure === 'consent', refresh);
  useOnChange(active, () => {
    // Coming back after a failure reads again. Leaving while the detail is still loading marks the
    // choice as interrupted; one already loaded or failed stays as it is.
    if (active && failure) refresh();
    const isWaiting = chosen && phaseOf(detail) === 'loading';
    if (!active && isWaiting) setChosen({ ...chosen, isInterrupted: true });
  });

  const listPhase = failure ? 'error' : phaseOf(talents);
  // A locked consent outranks a noted failure, which outranks the read's own phase: with a ready
  // list and `failure` at 'talent' the phase is 'error' and `data` is null.
  const phase = consent.isLocked ? 'loading' : listPhase;
  const data = phase === 'ready' ? talents.value : null;
  const live = () => active && runtime.isInteractive?.() !== false;
  const whenFree =
    <Given extends unknown[]>(act: (...given: Given) => void) =>
    (...given: Given) => {
      if (live() && !consent.isLocked) act(...given);
    };

  useParkable(runtime.canParkRef, () => data !== null && sources.status === 'ready');

  return {
    phase,
    data,
    filters,
    live,
    page: talentPages.page,
    isReading,
    isSavingConsent: consent.isLocked,
    hasConsentFailed: failure === 'consent',
    sources: { phase: phaseOf(sources), data: sources.value, page: sourcePages.page },
    selected: chosen && {
      phase: chosen.isInterrupted ? ('interrupted' as const) : phaseOf(detail),
      worker: detail.value?.worker ?? null,
    },
    choose: whenFree((id: string) => setChosen({ id })),
    closeTalent: () => setChosen(null),
    refresh: whenFree(refresh),
    filter: whenFree((given: Partial<RadarFilters>) => {
      // Starts from the defaults, so a filter left out of `given` is reset, not kept. Another
      // scope also drops the focus, which was chosen among the opportunities of the scope before.
      const next = { ...defaultRadarFilters, ...given };
      show(next.opportunity_scope === opportunity_scope ? next : { ...next, focus: null });
    }),
    selectFocus: whenFree((next: FocusIdentity | null) =>
      show({ ...filters, focus: radarFocusIdentity(next) }),
    ),
    turnTo: whenFree((page: number) => {
      leavePage();
      talentPages.turnTo(page, data?.next_cursor);
    }),
    turnSourcesTo: (page: number) => sourcePages.turnTo(page, sources.value?.next_cursor),
    setParticipation: whenFree((participation: Participation) => {
      if (data?.can_manage && !tellOffline()) void consent.give({ participation });
    }),
  };
}
export type CompanyRadar = ReturnType<typeof useCompanyRadar>;
