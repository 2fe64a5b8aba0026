import { useState } from 'react';
import { isDefinitiveError, isRefusedRead } from '#core/data/refusals.ts';
import { useCursorPages } from '#core/hooks/useCursorPages.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { JobApplicationControlProps } from '#features/jobs/applications/JobApplicationControl.tsx';
import { useSecondaryPresentation } from '#storage/presentation/useSecondaryPresentation.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type { Cursor } from '../radar/radar.records.ts';
import {
  defaultMatchFilters,
  type MatchFilters,
  type SmartMatch,
  validateMatchPage,
} from './match.records.ts';
import { matchesOf, type MatchService } from './matches.adapter.ts';
import { savedMatches } from './savedMatches.records.ts';

export interface SmartMatchesRuntime extends ScreenRuntime {
  service: MatchService;
  foreground: boolean;
  routeActive: boolean;
  canParkRef: ParkRef;
  isInteractive(): boolean;
  applicationService: JobApplicationControlProps['service'] | null;
  offerService: JobApplicationControlProps['service'] | null;
  onOpenApplication(applicationId: string): void;
}

const isPassing = () => false;

/** For a screen that is keyed by account and context. */
export function useSmartMatches(runtime: SmartMatchesRuntime) {
  const { acting, accountId, authGeneration, scope } = runtime;
  const isShown = runtime.foreground && runtime.routeActive;
  const backend = matchesOf(runtime.service, acting);
  const [filters, setFilters] = useState(defaultMatchFilters);
  /** Another `round` reads the same suggestion afresh. */
  const [chosen, setChosen] = useState<{ id: string; round: number } | null>(null);
  /** A suggestion was refused, so the page that lists it is out of date. */
  const [isRefused, setRefused] = useState(false);
  const pages = useCursorPages<Cursor>('matches');

  const list = useResource({
    key: pages.key,
    active: isShown,
    isPassing,
    read: () => backend.list(filters, pages.cursor),
  });
  function putInList({ ai_reasoning: _reasoning, ...row }: SmartMatch): void {
    list.update((page) => ({
      ...page,
      matches: page.matches.map((one) => (one.id === row.id ? row : one)),
    }));
  }

  const chosenKey = chosen && JSON.stringify(chosen);
  const detail = useResource({
    key: chosenKey,
    isPassing,
    async read(assertCurrent) {
      try {
        const match = await backend.get(chosen!.id);
        assertCurrent();
        putInList(match);
        return match;
      } catch (error) {
        assertCurrent();
        if (isRefusedRead(error)) setRefused(true);
        throw error;
      }
    },
  });
  const interest = useHeldCommand({
    key: chosenKey ?? '',
    send: ({ id }: { id: string }) => backend.interest(id),
    // It is never sent again blindly: reopening the suggestion shows whether it arrived.
    isRefusal: () => true,
    onSettled(outcome) {
      if (outcome.end === 'refused' && isRefusedRead(outcome.error)) setRefused(true);
      if (outcome.end !== 'done') return;
      detail.update(() => outcome.reply);
      putInList(outcome.reply);
    },
  });

  useOnChange(isShown, () => {
    if (!isShown) return;
    if (isRefused) refresh();
    else if (list.status === 'ready' && !runtime.keepSessionView()) void list.refresh();
    if (chosen) void detail.refresh();
  });

  const listPhase = list.status === 'idle' ? 'loading' : list.status;
  const phase = isRefused ? 'error' : listPhase;
  const data = phase === 'ready' ? list.value : null;
  const savedPresentation = useSecondaryPresentation({
    ...{ lease: runtime.presentationCache, accountId, authGeneration, scope },
    results: savedMatches,
    foreground: isShown,
    filters: { ...filters, page: pages.page },
    response: data,
    ready: data !== null,
    denied: isRefused || (phase === 'error' && isDefinitiveError(list.error)),
    validateCanonical: (answer) => validateMatchPage(answer, acting),
  });
  useParkable(runtime.canParkRef, () => data !== null && (isShown || runtime.keepSessionView()));

  const live = () => isShown && runtime.isInteractive();
  const isFree = () => live() && !interest.isLocked;
  function leavePage(turn: () => void): void {
    if (!isFree()) return;
    setChosen(null);
    setRefused(false);
    turn();
  }
  function refresh(): void {
    leavePage(() => (isRefused ? pages.restart() : pages.refresh(list)));
  }

  function failureOfChosen(): string | null {
    // Once a later read shows the interest, nothing is in doubt any more.
    if (interest.status === 'refused' && !detail.value?.own_interest) {
      return isRefusedRead(interest.error)
        ? 'Suggerimento non più disponibile con questo profilo.'
        : 'Risposta non verificata. Riapri il suggerimento per controllare l’interesse prima di riprovare.';
    }
    return detail.status === 'error'
      ? 'Suggerimento non disponibile. Consenso, visibilità o condizioni potrebbero essere cambiati.'
      : null;
  }

  return {
    ...{ phase, data, savedPresentation, filters, live, refresh, isShown },
    page: pages.page,
    isReading: phase === 'loading' || list.refreshing,
    selected: chosen && {
      id: chosen.id,
      match: detail.value,
      failure: failureOfChosen(),
      isSending: interest.isLocked,
    },
    choose(id: string) {
      if (isFree()) setChosen({ id, round: (chosen?.round ?? 0) + 1 });
    },
    close() {
      if (interest.isLocked) return;
      setChosen(null);
      // An application may have been sent from the sheet.
      if (detail.value?.can_propose && !isRefused) void list.refresh();
    },
    interest() {
      if (!isFree() || !detail.value?.can_interest || tellOffline()) return;
      void interest.give({ id: detail.value.id });
    },
    filter: (change: Partial<MatchFilters>) =>
      leavePage(() => {
        setFilters({ ...filters, ...change });
        pages.restart();
      }),
    turnTo: (page: number) => leavePage(() => pages.turnTo(page, data?.next_cursor)),
  };
}
export type SmartMatches = ReturnType<typeof useSmartMatches>;
