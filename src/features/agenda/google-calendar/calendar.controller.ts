/*
 * Keeps the snapshot of one Calendar link and sends its commands through the service. A command
 * passes `accepts`, is held under `lifetimeKey` and shown as pending; then it settles through
 * `follow` or `refused`, or stays held when its outcome is unknown. Reads and sends have separate
 * trackers, so either can be retired without the other. The held commands hang on the service
 * object and outlive a controller: one created later with the same service and key starts with the
 * command left behind. `setForeground(true)` has to come first, because both trackers depend on
 * it.
 */
import { createLatest } from '#core/data/currency.ts';
import { hasStatus, isRefusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { counted } from '#core/display/format.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type {
  CalendarCommand,
  CalendarIntent,
  CalendarReceipt,
  CalendarView,
  GoogleCalendarService,
} from './calendar.records.ts';

export interface CalendarControllerSnapshot {
  /**
   * Null until a read succeeds, and again after a failed read or a 403; `accepts` then turns down
   * any new command.
   */
  view: CalendarView | null;
  /** On its way, or unconfirmed. */
  pending: CalendarCommand | null;
  /**
   * Tells the two cases of `pending` apart: with it the command is on its way, without it the
   * outcome is unconfirmed.
   */
  busy: boolean;
  loading: boolean;
  forbidden: boolean;
  /**
   * Set by the reply to `begin`; cleared once a read finds the link connected, or when a
   * cancellation or disconnection is answered.
   */
  awaitingAuthorization: boolean;
  message: string | null;
  error: string | null;
}

interface CalendarOptions {
  service: GoogleCalendarService;
  acting: Acting;
  /** Account, session and context. */
  lifetimeKey: string;
  navigateAuthorization(url: string): Promise<void>;
  onChanged(): void;
}

/** Unconfirmed commands belong to the page, so that a panel mounted anew takes them over. */
const calendarPendingRecords = new WeakMap<
  GoogleCalendarService,
  Map<string, CalendarCommand | null>
>();

export const isTransfer = ({ action }: CalendarIntent) =>
  action === 'import' || action === 'export';

/**
 * An import is recognised by its receipt, which carries the count; the others by the command. What
 * reaches the last line is `disconnect`.
 */
function messageFor({ action }: CalendarCommand, receipt: CalendarReceipt): string {
  if ('imported' in receipt) {
    return `${counted(receipt.imported, 'evento privato importato', 'eventi privati importati')}.`;
  }
  if (action === 'export') return 'Evento manuale esportato su Google.';
  if (action === 'begin') return 'Autorizzazione aperta nel browser. Al ritorno verifica lo stato.';
  if (action === 'cancel') return 'Autorizzazione annullata.';
  return 'Collegamento rimosso. Gli eventi già esportati su Google non vengono eliminati.';
}

/** The link of one context with its owner's calendar. It never starts a command by itself. */
export function createGoogleCalendarController(options: CalendarOptions) {
  const { service, acting, lifetimeKey, onChanged } = options;
  const records = calendarPendingRecords.get(service) ?? new Map<string, CalendarCommand | null>();
  calendarPendingRecords.set(service, records);
  const state = createSnapshot<CalendarControllerSnapshot>({
    view: null,
    pending: records.get(lifetimeKey) ?? null,
    busy: false,
    loading: false,
    forbidden: false,
    awaitingAuthorization: false,
    message: null,
    error: null,
  });
  let isForeground = false;
  const reads = createLatest(() => isForeground);
  const sends = createLatest(() => isForeground);

  // Writes the map and the snapshot together, so they agree on what is pending. It also ends
  // `busy`, which is why `send` sets that flag after calling it.
  function hold(pending: CalendarCommand | null): void {
    records.set(lifetimeKey, pending);
    state.patch({ pending, busy: false });
  }

  async function refresh(): Promise<void> {
    const isLatest = reads.begin();
    if (!isLatest()) return;
    state.patch({ loading: true, error: null });
    try {
      const read = () => service.syncGoogleCalendar({ ...acting, action: 'status' });
      const view = (await withWriteTimeout(read)) as CalendarView;
      if (!isLatest()) return;
      const { status } = view.connection;
      // Taken after the wait, because a command may have been retried or settled while the read
      // was on its way.
      const { pending, awaitingAuthorization } = state.getSnapshot();
      state.patch({ view, loading: false, forbidden: false });
      if (awaitingAuthorization && status === 'connected')
        state.patch({ awaitingAuthorization: false, message: null });
      // A read can settle a disconnection whose reply was lost. Retiring the send keeps a late
      // reply from running `follow` and calling `onChanged` a second time.
      if (pending?.action === 'disconnect' && status === 'disconnected' && !view.events.length) {
        sends.retire();
        hold(null);
        onChanged();
      }
    } catch (failure) {
      if (!isLatest()) return;
      const error = 'Stato Calendar non disponibile. Riprova esplicitamente.';
      // Without a view no new command is accepted until a read succeeds. The pending command is
      // left as it is.
      state.patch({ view: null, loading: false, forbidden: hasStatus(403)(failure), error });
    }
  }

  async function follow(sent: CalendarCommand, receipt: CalendarReceipt): Promise<void> {
    hold(null);
    state.patch({ message: messageFor(sent, receipt) });
    // Receipts of an import or export carry no connection, so the new state has to be read.
    if (!('connection' in receipt)) {
      onChanged();
      return refresh();
    }
    // A read that began before this reply would bring the old link back.
    reads.retire();
    // The receipt doubles as the new view. `loading` is ended here because the read just retired
    // will no longer do it.
    state.patch({ view: receipt, loading: false, awaitingAuthorization: sent.action === 'begin' });
    if (sent.action === 'disconnect') onChanged();
    if (!('authorization_url' in receipt)) return;
    // A browser that fails to open does not undo the command: it is already released, and
    // `awaitingAuthorization` stays set.
    await options.navigateAuthorization(receipt.authorization_url).catch(() => {
      state.patch({
        message: null,
        error: 'Operazione confermata; verifica lo stato del collegamento.',
      });
    });
  }

  /** Nothing was changed, most often because the link did: only its new state leads on. */
  async function refused(failure: unknown): Promise<void> {
    hold(null);
    if (hasStatus(403)(failure)) return state.patch({ view: null, forbidden: true });
    await refresh();
    // `refresh` clears the error first, so one found here comes from the read itself and is not
    // overwritten.
    if (state.getSnapshot().error) return;
    state.patch({
      error: 'Operazione non eseguita. Verifica lo stato del collegamento e riprova.',
    });
  }

  // The command is held before the request leaves, so a controller created in the meantime finds
  // it. If the send is retired, neither branch releases it and it stays pending.
  async function send(held: CalendarCommand): Promise<void> {
    const isLatest = sends.begin();
    if (!isLatest()) return;
    hold(held);
    state.patch({ busy: true, error: null, message: null });
    let receipt: CalendarReceipt;
    try {
      receipt = await withWriteTimeout(() => service.syncGoogleCalendar(held));
    } catch (failure) {
      if (!isLatest()) return;
      // A refused write changed nothing and can be released. Any other failure, a timeout
      // included, leaves open whether the command took effect.
      if (isRefusedWrite(failure)) return refused(failure);
      hold(held);
      state.patch({ error: 'Esito non confermato. Rileggi lo stato prima di continuare.' });
      return;
    }
    if (isLatest()) await follow(held, receipt);
  }

  /** Only a disconnection overtakes a running command; a cancellation also ends an unconfirmed one. */
  function accepts(intent: CalendarIntent): boolean {
    const { view, pending, busy, loading } = state.getSnapshot();
    if (!view || loading) return false;
    if (intent.action === 'disconnect') return true;
    if (intent.action === 'cancel') return !busy;
    const isConnected = view.connection.status === 'connected';
    // On a configured link that is disconnected, with nothing pending, `begin` passes and `import`
    // does not. With an unconfirmed import on a connected link both are turned down, while
    // `cancel` and `disconnect` pass.
    return !pending && view.configured && (isConnected || !isTransfer(intent));
  }

  /** An answer that arrives in the background counts for nothing: its command stays unconfirmed. */
  function setForeground(next: boolean): void {
    isForeground = next;
    // Retired requests no longer reset their own flags, so both are cleared below; `pending` is
    // kept.
    reads.retire();
    sends.retire();
    state.patch({ busy: false, loading: false });
    if (next) void refresh();
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    refresh,
    setForeground,
    async command(intent: CalendarIntent) {
      // `accepts` turns down a missing view, which is what the `!` on the next line relies on.
      if (!accepts(intent) || tellOffline()) return;
      const { revision, epoch, ownership_version } = state.getSnapshot().view!.connection;
      await send({
        ...acting,
        ...intent,
        ...(isTransfer(intent) && { command_id: crypto.randomUUID() }),
        expected_revision: revision,
        expected_epoch: epoch,
        expected_ownership_version: ownership_version,
      });
    },
    /** An authorization has no id: it is cancelled and begun anew, never sent again. */
    async retry() {
      // Sends the held object unchanged, with its first `command_id` and expectations, so the
      // repeat carries the same identity as the first attempt.
      const { pending, busy } = state.getSnapshot();
      if (pending && isTransfer(pending) && !busy) await send(pending);
    },
    dispose() {
      state.clear();
      setForeground(false);
    },
  });
}

export type CalendarController = ReturnType<typeof createGoogleCalendarController>;
