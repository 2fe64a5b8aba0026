import { keptForms } from '#core/data/keptForms.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { hasStatus, isDefinitiveError, isPassing } from '#core/data/refusals.ts';
import { createResource } from '#core/data/resource.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { writeAllNow } from '#core/page/soon.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type { AgendaService } from '../adapter/agenda.adapter.ts';
import type { AgendaSnapshot, AgendaWindow } from '../adapter/agenda.records.ts';
import type { AgendaChange, AgendaCommand, Expectation } from '../adapter/agendaCalls.records.ts';
import {
  type AgendaStoreSnapshot,
  draftKeysOf,
  formKeyOf,
  isLocked,
  isRefused,
  mayManage,
  revisionFor,
} from './store.records.ts';

export interface AgendaStoreOptions {
  service: AgendaService;
  acting: Acting;
  range: AgendaWindow;
}

/** One context's agenda in one window, kept current by hints. It takes one command at a time. */
export function createAgendaStore({ service, acting, range }: AgendaStoreOptions) {
  const formKey = formKeyOf(acting);
  const draftKeys = Object.values(draftKeysOf(formKey));
  /** What was being written is saved, and not read back yet. */
  let isSaved = false;
  /** An unconfirmed command waits under it for the next store. */
  const heldKey = `${formKey} command`;
  const keptCommand = () => keptForms.get(heldKey)?.command?.typed as AgendaCommand | undefined;
  const restored = keptCommand();
  const state = createSnapshot<AgendaStoreSnapshot>({
    status: 'loading',
    isReading: true,
    agenda: null,
    range,
    cacheDenied: false,
    wasRead: false,
    mutation: restored ? 'uncertain' : 'idle',
    isReadBack: false,
  });
  const reads = createResource<AgendaSnapshot>({
    read(assertCurrent) {
      const { start: range_start, end: range_end } = state.getSnapshot().range;
      return service.getAgenda({ ...acting, range_start, range_end }, { assertCurrent });
    },
    hints: (onHint, watch) => service.subscribeAgendaEvents(onHint, { ...acting, ...watch }),
    isPassing,
  });
  const command = createHeldCommand<AgendaCommand, unknown>({
    send: (held) =>
      held.action === 'create_event' ? service.createEvent(held) : service.manageAgenda(held),
    restored,
    onSettled({ end }) {
      if (end !== 'done') return;
      // They stay on screen until the agenda was read again. An application that ends before would bring
      // them back without their command, to be saved as something new.
      isSaved = true;
      for (const key of draftKeys) keptForms.markSaved(key, true);
    },
  });
  command.subscribe(() => {
    const { held } = command;
    if (!held) return keptForms.close(heldKey);
    keptForms.set(heldKey, { command: { typed: held, over: null } });
    void writeAllNow();
  });
  // After a restart the device's copy of it may arrive only after the agenda.
  const stopWaiting = keptForms.subscribe(() => {
    const late = keptCommand();
    if (!late || command.held || keptForms.isOpen(heldKey)) return;
    command.restore(late);
    state.patch({ mutation: 'uncertain' });
  });
  let isActive = false;
  /** Resolves once the agenda may be used again. */
  let activity = Promise.withResolvers<void>();
  /** The backend refused a command: nothing is read until the person asks. */
  let isHalted = false;
  let isDisposed = false;

  reads.subscribe(() => {
    const { value: agenda, status, refreshing, error } = reads.getSnapshot();
    const cacheDenied = error !== null && isDefinitiveError(error);
    if (status === 'ready' && !refreshing && error === null) {
      const { mutation: last } = state.getSnapshot();
      // The agenda itself says again what is allowed.
      const mutation = last === 'forbidden' ? 'idle' : last;
      const isRead = { isReading: false, wasRead: true, isReadBack: true };
      state.patch({ status, agenda, cacheDenied, mutation, ...isRead });
    } else {
      const isAwaited = error === null || (refreshing && agenda !== null);
      state.patch({
        status: isAwaited ? 'loading' : 'error',
        isReading: isAwaited || refreshing,
        agenda,
        cacheDenied,
      });
    }
  });

  /** Hints that come while the gate is shut cause one read when it opens. */
  const gateReads = () => reads.setActive(isActive && !isHalted && !command.sending);

  async function send(start: () => Promise<Outcome<unknown>>): Promise<boolean> {
    const sent = start();
    state.patch({ mutation: 'pending' });
    gateReads();
    const outcome = await sent;
    if (outcome.end === 'dropped') return false;
    state.patch({ isReadBack: false });
    if (outcome.end === 'done') {
      await reads.refresh();
      // The next screen may have begun something new meanwhile, which must not be closed.
      if (isDisposed) return false;
      isSaved = false;
      state.patch({ mutation: 'complete' });
    } else if (outcome.end === 'unknown') {
      state.patch({ mutation: 'uncertain' });
    } else if (hasStatus(400, 413)(outcome.error)) {
      state.patch({ mutation: 'invalid' });
    } else {
      isHalted = true;
      const isForbidden = hasStatus(401, 403)(outcome.error);
      if (isForbidden) reads.reset(outcome.error);
      state.patch({ mutation: isForbidden ? 'forbidden' : 'conflict', status: 'error' });
    }
    gateReads();
    return outcome.end === 'done';
  }

  /** True when the backend confirmed it; every other end is told by `mutation`. */
  async function mutate(request: AgendaChange & Expectation): Promise<boolean> {
    const { mutation } = state.getSnapshot();
    const isFree = !isLocked(mutation) && mutation !== 'conflict' && mutation !== 'forbidden';
    if (!isFree || tellOffline()) return false;
    if (!isActive || state.getSnapshot().status === 'loading') {
      // A hint or a check of the session may come in the very moment of the press, which must not be lost.
      state.patch({ mutation: 'pending' });
      await activity.promise;
      await reads.whenRead();
      state.patch({ mutation });
    }
    if (isDisposed) return false;
    // That read may have failed. The backend itself refuses what is out of date.
    const { agenda } = state.getSnapshot();
    if (!agenda) {
      state.patch({ mutation: 'invalid', isReadBack: false });
      return false;
    }
    if (!mayManage(agenda, request.action)) return false;
    if (request.expected_revision !== revisionFor(agenda, request)) {
      state.patch({ mutation: 'conflict', isReadBack: false });
      return false;
    }
    const change = {
      ...acting,
      ...request,
      // Whoever may still do it does, in whatever role they began.
      expected_write_version: agenda.write_access.version,
      mutation_id: crypto.randomUUID(),
    };
    return send(() => command.give(change));
  }

  function retry(): Promise<boolean> {
    isHalted = false;
    const reading = reads.refresh();
    gateReads();
    return reading;
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    mutate,
    retry,
    retryMutation: async () => state.getSnapshot().mutation === 'uncertain' && send(command.repeat),
    /** Forgets a finished command, once the agenda was read after it. */
    resetMutation(): boolean {
      const { mutation, status, isReadBack } = state.getSnapshot();
      const isOver = mutation === 'complete' || isRefused(mutation);
      if (!isOver || !isReadBack || status !== 'ready') return false;
      state.patch({ mutation: 'idle' });
      return true;
    },
    setRange(next: AgendaWindow) {
      state.patch({ range: next });
      reads.reset();
      void retry();
    },
    setActive(next: boolean) {
      if (next) activity.resolve();
      else if (isActive) activity = Promise.withResolvers();
      isActive = next;
      gateReads();
    },
    dispose() {
      isDisposed = true;
      if (isSaved) for (const key of draftKeys) keptForms.close(key);
      stopWaiting();
      reads.dispose();
      command.dispose();
      state.clear();
    },
  });
}

export type AgendaStore = ReturnType<typeof createAgendaStore>;
