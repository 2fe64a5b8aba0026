import { useState } from 'react';
import { isAccessLost } from '#core/data/refusals.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { contextScopeKey, type ScopeBinding, type ScopeRef } from '#core/identity/scope.ts';
import type {
  ApplicationFilters,
  ApplicationsService,
} from '../adapter/applicationCalls.records.ts';
import { applicationListDefaultFilters } from './application.records.ts';
import {
  actingParty,
  type ApplicationPage,
  applicationPageSize,
  type JobApplication,
} from './jobApplication.records.ts';

export interface ApplicationListInputs extends ScopeBinding<ScopeRef> {
  service: ApplicationsService;
  initialApplicationId?: string | null;
}

export interface ApplicationSelection {
  phase: 'loading' | 'ready' | 'error';
  id: string;
  application: JobApplication | null;
  /** Another one whenever the detail is read anew. */
  key: string;
}

interface View {
  filters: ApplicationFilters;
  /** Of every page up to the shown one. */
  cursors: readonly ApplicationPage['next_cursor'][];
  generation: number;
  isDenied: boolean;
}

/** A page of the context's applications, and the one that is open. Key it by the context. */
export function useApplicationList(inputs: ApplicationListInputs) {
  const { accountId, scope, service, initialApplicationId: linkedId = null } = inputs;
  const origin = contextScopeKey(accountId, scope);
  const [view, setView] = useState<View>({
    filters: applicationListDefaultFilters,
    cursors: [null],
    generation: 0,
    isDenied: false,
  });
  const [chosen, setChosen] = useState({ id: linkedId, linkedId, count: 0 });
  const choose = (id: string | null) =>
    setChosen((before) => ({ ...before, id, count: before.count + 1 }));
  if (chosen.linkedId !== linkedId)
    setChosen({ id: linkedId ?? chosen.id, linkedId, count: chosen.count + 1 });

  const { filters, cursors, generation } = view;
  const list = useResource({
    key: origin && `${origin} ${generation}`,
    read: (assertCurrent) =>
      service.applications(
        { ...actingParty(inputs), ...filters, cursor: cursors.at(-1), limit: applicationPageSize },
        { assertCurrent },
      ),
  });
  const detailKey = origin && chosen.id && `${origin} ${chosen.id} ${chosen.count}`;
  const detail = useResource({
    key: detailKey || null,
    read: (assertCurrent) =>
      service.applications(
        { ...actingParty(inputs), application_id: chosen.id! },
        { assertCurrent },
      ),
  });

  function go(change: Partial<View>): void {
    setView({ ...view, isDenied: false, generation: generation + 1, ...change });
    choose(null);
  }

  /** The first page is read again under what is shown; any other gives way to it. */
  function refresh(): void {
    if (isDenied || !list.value || cursors.length > 1) return go({ cursors: [null] });
    choose(null);
    void list.refresh();
  }

  const phaseOf = ({ status }: typeof list) => (status === 'idle' ? 'loading' : status);
  const isDenied = view.isDenied || isAccessLost(detail.error);
  const data = isDenied ? null : list.value;
  const application = detail.value?.items[0] ?? null;
  const selected: ApplicationSelection | null = detailKey
    ? { phase: phaseOf(detail), id: chosen.id!, application, key: detailKey }
    : null;
  return {
    phase: isDenied ? 'error' : phaseOf(list),
    ...{ data, selected, filters, generation, choose },
    page: cursors.length,
    isReading: list.status === 'loading' || list.refreshing,
    /** Beside a list it says that this list is older than the failure. */
    hasFailed: isDenied || list.error !== null,
    refresh,
    filter: (change: Partial<ApplicationFilters>) =>
      go({ filters: { ...filters, ...change }, cursors: [null] }),
    deny: () => go({ isDenied: true, generation }),
    previous() {
      if (cursors.length > 1) go({ cursors: cursors.slice(0, -1) });
    },
    next() {
      if (data?.has_more) go({ cursors: [...cursors, data.next_cursor] });
    },
  };
}
