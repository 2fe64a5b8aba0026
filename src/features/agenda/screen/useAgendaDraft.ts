import { useState } from 'react';
import type { AgendaEvent, Period, WeeklyAvailability } from '../adapter/agenda.records.ts';
import type { AgendaChange, Expectation } from '../adapter/agendaCalls.records.ts';
import type { DraftControls } from '../editors/DraftOutcome.tsx';
import type { AgendaStore } from '../store/agenda.controller.ts';
import {
  type AgendaStoreSnapshot,
  isLocked,
  isRefused,
  mayManage,
  revisionFor,
  type Target,
} from '../store/store.records.ts';

export interface AgendaDraft extends Target {
  event: Period & Partial<AgendaEvent>;
  schedule: WeeklyAvailability | null;
  expects: Expectation;
}

/** A draft on the agenda as it was read last; null when that does not allow it. */
function draftOf({ agenda, range }: AgendaStoreSnapshot, target: Target): AgendaDraft | null {
  const { action, event_id } = target;
  const revision = agenda && mayManage(agenda, action) ? revisionFor(agenda, target) : null;
  if (!agenda || revision === null) return null;
  const firstDay = range.start.slice(0, 10);
  const blank = { start_date: `${firstDay}T09:00:00Z`, end_date: `${firstDay}T10:00:00Z` };
  return {
    action,
    event_id,
    event: agenda.events.find(({ id }) => id === event_id) ?? blank,
    schedule: agenda.schedule,
    expects: { expected_revision: revision, expected_write_version: agenda.write_access.version },
  };
}

/** The one thing that is being written or deleted. */
export function useAgendaDraft(store: AgendaStore, state: AgendaStoreSnapshot) {
  const { status, mutation } = state;
  const [draft, setDraft] = useState<AgendaDraft | null>(null);
  const isOutdated = draft !== null && status === 'ready' && !draftOf(state, draft);
  if (draft && (isOutdated || mutation === 'forbidden')) setDraft(null);

  const closeIfDone = (isDone: boolean) => isDone && setDraft(null);

  const controls: DraftControls = {
    mutationStatus: mutation,
    canSend: status === 'ready' && !isLocked(mutation) && mutation !== 'conflict',
    isReading: status === 'loading',
    isReloaded: status === 'ready' && state.isReadBack,
    onCancel() {
      if (isLocked(mutation)) return;
      setDraft(null);
      if (!store.resetMutation() && isRefused(mutation)) void store.retry();
    },
    onRetry: () => void store.retryMutation().then(closeIfDone),
    onReload: () => void store.retry(),
    onUseReloaded() {
      const fresh = draft && draftOf(state, draft);
      if (!fresh || !store.resetMutation()) return;
      setDraft(draft.action === 'delete_event' ? fresh : { ...draft, expects: fresh.expects });
    },
  };

  return {
    draft,
    controls,
    canOpen: !draft && !isLocked(mutation) && mutation !== 'forbidden' && status !== 'error',
    open(target: Target) {
      store.resetMutation();
      setDraft(draftOf(state, target));
    },
    submit(change: AgendaChange) {
      if (draft) void store.mutate({ ...change, ...draft.expects }).then(closeIfDone);
    },
  };
}

export type Drafting = ReturnType<typeof useAgendaDraft>;
