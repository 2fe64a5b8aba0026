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
import { useDraftFocus } from './useDraftFocus.ts';

export interface AgendaDraft extends Target {
  event: Period & Partial<AgendaEvent>;
  schedule: WeeklyAvailability | null;
  expects: Expectation;
  /** It was an edit; its event has been deleted elsewhere, or moved out of the month. */
  isOrphan?: boolean;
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

/** What is typed outlives its event: it can be saved as a new one. Null closes the draft. */
function orphanOf(state: AgendaStoreSnapshot, draft: AgendaDraft): AgendaDraft | null {
  if (draft.action !== 'update_event') return null;
  const fresh = draftOf(state, { action: 'create_event' });
  return fresh && { ...fresh, event: { ...draft.event, id: undefined }, isOrphan: true };
}

/** The one thing that is being written or deleted. */
export function useAgendaDraft(store: AgendaStore, state: AgendaStoreSnapshot) {
  const { status, mutation } = state;
  const [draft, setDraft] = useState<AgendaDraft | null>(null);
  // A command that succeeds may itself take the event away, and closes its draft.
  const isSucceeding = mutation === 'pending' || mutation === 'complete';
  if (draft && mutation === 'forbidden') setDraft(null);
  else if (draft && status === 'ready' && !isSucceeding && !draftOf(state, draft))
    setDraft(orphanOf(state, draft));
  const rememberOpener = useDraftFocus(draft !== null);

  const closeIfDone = (isDone: boolean) => isDone && setDraft(null);

  const controls: DraftControls = {
    mutationStatus: mutation,
    canSend:
      state.agenda !== null && status !== 'error' && !isLocked(mutation) && mutation !== 'conflict',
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
      rememberOpener();
      store.resetMutation();
      setDraft(draftOf(state, target));
    },
    submit(change: AgendaChange) {
      if (draft) void store.mutate({ ...change, ...draft.expects }).then(closeIfDone);
    },
  };
}

export type Drafting = ReturnType<typeof useAgendaDraft>;
