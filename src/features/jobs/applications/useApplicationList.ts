/*
 * Reads one page of applications and, beside it, the detail of the chosen one. Both are resources
 * keyed by the context: the list key adds the page key, the detail key adds the chosen id and a
 * counter. Filtering, denial and page turns go through `leavePage`, which closes the selection
 * before the step runs. Lost access, whether reported through `deny` or found in the detail's
 * error, hides the list as well.
 */
import { useState } from 'react';
import type { Hints } from '#core/data/hintSubscription.ts';
import { isAccessLost } from '#core/data/refusals.ts';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import { useCursorPages } from '#core/hooks/useCursorPages.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey, type ScopeBinding, type ScopeRef } from '#core/identity/scope.ts';
import { useEntryState } from '#core/routing/useEntryState.ts';
import type {
  ApplicationFilters,
  ApplicationsService,
} from '../adapter/applicationCalls.records.ts';
import { applicationListDefaultFilters } from './application.records.ts';
import {
  type ApplicationPage,
  applicationPageSize,
  type JobApplication,
} from './jobApplication.records.ts';

export interface ApplicationListInputs extends ScopeBinding<ScopeRef> {
  service: ApplicationsService;
  /** Tell that somebody applied, answered, or changed an announcement. */
  notices?: NotificationEvents;
  initialApplicationId?: string | null;
}

export interface ApplicationSelection {
  phase: 'loading' | 'ready' | 'error';
  id: string;
  application: JobApplication | null;
  /** Another one whenever the detail is read anew. */
  key: string;
}

/** A page of the context's applications, and the one that is open. Key it by the context. */
export function useApplicationList(inputs: ApplicationListInputs) {
  const { accountId, scope, service, initialApplicationId: linkedId = null } = inputs;
  const origin = contextScopeKey(accountId, scope);
  const [filters, setFilters] = useEntryState<ApplicationFilters>(
    'filters',
    applicationListDefaultFilters,
  );
  const [isShutOut, shutOut] = useState(false);
  const [hasStepped, setStepped] = useState(false);
  const pages = useCursorPages<ApplicationPage['next_cursor']>('applications');
  // `count` is part of the detail key, so choosing the id that is already open still makes a new
  // key: "a" at count 0 becomes "a" at count 1.
  const [chosen, setChosen] = useState({ id: linkedId, linkedId, count: 0 });
  const choose = (id: string | null) =>
    setChosen((before) => ({ ...before, id, count: before.count + 1 }));
  // Set during render, so React renders again with the new link before going on. Storing
  // `linkedId` makes the test false next time and ends the loop. A link that goes away keeps the
  // open id, because `null ?? chosen.id` falls back to it.
  if (chosen.linkedId !== linkedId)
    setChosen({ id: linkedId ?? chosen.id, linkedId, count: chosen.count + 1 });

  const hints: Hints = (onHint, watch) =>
    inputs.notices?.subscribeNotificationEvents(onHint, { ...actingOf(inputs), ...watch }) ?? null;
  const list = useResource({
    key: origin && `${origin} ${pages.key}`,
    hints,
    read: (assertCurrent) =>
      service.applications(
        { ...actingOf(inputs), ...filters, cursor: pages.cursor, limit: applicationPageSize },
        { assertCurrent },
      ),
  });
  const detailKey = origin && chosen.id && `${origin} ${chosen.id} ${chosen.count}`;
  const detail = useResource({
    key: detailKey || null,
    hints,
    read: (assertCurrent) =>
      service.applications({ ...actingOf(inputs), application_id: chosen.id! }, { assertCurrent }),
  });

  function leavePage(step: () => void): void {
    // Lifted before `step` runs, so that the step of `deny` can set it again and have the last
    // word.
    shutOut(false);
    setStepped(true);
    choose(null);
    step();
  }

  /** The first page is read again under what is shown; any other gives way to it. */
  function refresh(): void {
    const isShown = list.value !== null || list.status === 'error';
    // On page 3, or after a denial, this starts over from the first page; on page 1 with a list or
    // an error showing, it only closes the selection and rereads in place.
    if (isDenied || !isShown || pages.page > 1) return leavePage(pages.restart);
    choose(null);
    void list.refresh();
  }

  // A resource that is idle is reported as loading, so callers have only three phases to handle.
  const phaseOf = ({ status }: typeof list) => (status === 'idle' ? 'loading' : status);
  const isDenied = isShutOut || isAccessLost(detail.error);
  // The list may still hold its rows after access is lost; they are withheld here.
  const data = isDenied ? null : list.value;
  const application = detail.value?.items[0] ?? null;
  const selected: ApplicationSelection | null = detailKey
    ? { phase: phaseOf(detail), id: chosen.id!, application, key: detailKey }
    : null;
  return {
    phase: isDenied ? 'error' : phaseOf(list),
    ...{ data, selected, filters, hasStepped, choose },
    page: pages.page,
    isReading: list.status === 'loading' || list.refreshing,
    /** Beside a list it says that this list is older than the failure. */
    hasFailed: isDenied || list.error !== null,
    refresh,
    filter: (change: Partial<ApplicationFilters>) =>
      leavePage(() => {
        setFilters({ ...filters, ...change });
        pages.restart();
      }),
    deny: () => leavePage(() => shutOut(true)),
    // The cursor comes from the rows on show, so it is undefined while there are none.
    turnTo: (page: number) => leavePage(() => pages.turnTo(page, data?.next_cursor)),
  };
}
