import { useEffect } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { AgendaEvent, Period, WeeklyAvailability } from '../adapter/agenda.records.ts';
import type { AgendaChange, Expectation } from '../adapter/agendaCalls.records.ts';
import { agendaMonthWindow, formatUtcMonth, newEventPeriod } from '../adapter/clock.records.ts';
import type { DraftControls } from '../editors/DraftOutcome.tsx';
import { layOverSlots, rowsOf, type SlotRow } from '../editors/slots.records.ts';
import type { AgendaStore } from '../store/agenda.controller.ts';
import {
  type AgendaStoreSnapshot,
  draftKeysOf,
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
  return {
    action,
    event_id,
    event: agenda.events.find(({ id }) => id === event_id) ?? newEventPeriod(range),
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

/** Untouched fields follow the agenda by themselves, but the slots are one field. */
function rebaseSlots(fieldsKey: string, { schedule }: AgendaDraft): void {
  const { rows, ...others } = keptForms.get(fieldsKey) ?? {};
  if (!rows || !schedule) return;
  const over = rowsOf(schedule.weekly_slots);
  const typed = layOverSlots(rows.typed as SlotRow[], rows.over as SlotRow[], over);
  keptForms.set(fieldsKey, { ...others, rows: { typed, over } });
}

/** What becomes of a draft when the agenda changes around it. */
function follow(state: AgendaStoreSnapshot, draft: AgendaDraft): AgendaDraft | null {
  const { status, mutation } = state;
  if (mutation === 'forbidden') return null;
  // A command that succeeds may itself take the event away, and closes its draft.
  const isSucceeding = mutation === 'pending' || mutation === 'complete';
  const isAllowed = status !== 'ready' || isSucceeding || draftOf(state, draft) !== null;
  return isAllowed ? draft : orphanOf(state, draft);
}

const noDraft: { draft: AgendaDraft | null } = { draft: null };
const keptDraft = (formKey: string) =>
  keptForms.get(draftKeysOf(formKey).draft)?.draft?.typed as AgendaDraft | undefined;

/** The month in which a kept draft was begun: in another its event would seem deleted. */
export const firstMonth = (formKey: string) =>
  agendaMonthWindow(keptDraft(formKey)?.event.start_date ?? new Date())!;

/**
 * The one thing that is being written or deleted. It is kept outside React: another profile, or a
 * session that is checked anew, brings another screen.
 */
export function useAgendaDraft(store: AgendaStore, state: AgendaStoreSnapshot, formKey: string) {
  const { status, mutation } = state;
  const { draft: draftKey, fields: fieldsKey } = draftKeysOf(formKey);
  const { values, change } = useKeptForm(draftKey, noDraft);
  // With the application it may have ended in the middle of the question before a deletion.
  const isLeftQuestion = values.draft?.action === 'delete_event' && !keptForms.isOpen(draftKey);
  const draft = values.draft && !isLeftQuestion ? follow(state, values.draft) : null;

  function setDraft(next: AgendaDraft | null): void {
    if (next) return change({ draft: next });
    keptForms.close(draftKey);
    keptForms.close(fieldsKey);
  }
  useEffect(() => {
    // Whose session was closed finds it again after signing in.
    if (draft !== values.draft && mutation !== 'forbidden') setDraft(draft);
  });
  // The question before a deletion would open again over whatever the person came back for.
  useEffect(
    () => () => {
      if (keptDraft(formKey)?.action === 'delete_event') keptForms.close(draftKey);
    },
    [formKey, draftKey],
  );
  const rememberOpener = useDraftFocus(draft !== null);

  const closeIfDone = (isDone: boolean) => isDone && setDraft(null);

  const controls: DraftControls = {
    fieldsKey,
    mutationStatus: mutation,
    canSend:
      state.agenda !== null && status !== 'error' && !isLocked(mutation) && mutation !== 'conflict',
    isReading: state.isReading,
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
      rebaseSlots(fieldsKey, fresh);
      // A new event is on no agenda yet, and one that was deleted elsewhere no longer.
      setDraft(draft.action === 'create_event' ? { ...draft, expects: fresh.expects } : fresh);
    },
  };

  return {
    draft,
    controls,
    canOpen:
      !draft &&
      !isLocked(mutation) &&
      mutation !== 'forbidden' &&
      status !== 'error' &&
      // Until the agenda is read again, a new draft would begin with the refusal of the last one.
      (!isRefused(mutation) || (status === 'ready' && state.isReadBack)),
    open(target: Target) {
      rememberOpener();
      store.resetMutation();
      setDraft(draftOf(state, target));
    },
    async submit(command: AgendaChange) {
      if (!draft || !(await store.mutate({ ...command, ...draft.expects }))) return;
      setDraft(null);
      const month = 'event' in command && agendaMonthWindow(command.event.start_date);
      if (month && month.start !== state.range.start)
        toast(`Evento salvato nel mese di ${formatUtcMonth(month.start)}.`);
    },
  };
}

export type Drafting = ReturnType<typeof useAgendaDraft>;
