/*
 * Runs the dashboard's state: it reads, sends one held command at a time and publishes both as a
 * single snapshot. Nothing happens until resume, which reads if there is no data or if a pause cut
 * a read short. A command passes through the held command, whose status changes become phase and
 * pending; success triggers a fresh read and refusal drops the data. Reads and commands are each
 * tied to a currency check, so answers that arrive too late do not overwrite newer state.
 */
import { assertWhile, createLatest, type IsCurrent } from '#core/data/currency.ts';
import { createHeldCommand } from '#core/data/heldCommand.ts';
import { isConflict, offlineText } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type {
  MarketCommand,
  MarketDashboard,
  MarketIntent,
  MarketService,
} from './market.records.ts';

export interface MarketSnapshot {
  /**
   * Commands are taken in 'ready' only. 'loading' may still carry the previous data, while 'error'
   * never does.
   */
  phase: 'idle' | 'loading' | 'ready' | 'error' | 'command';
  data: MarketDashboard | null;
  /** A command waits for a sure outcome: nothing else is read or sent. */
  pending: boolean;
  message: string | null;
}

interface Options {
  service: MarketService;
  acting: Acting;
  isInteractive(): boolean;
}

/**
 * Gives the service a check to call while it works, tied to the read or command that started it.
 */
const guardOf = (isMine: IsCurrent) => ({ assertCurrent: assertWhile(isMine, 'MARKET_RETIRED') });

/** The dashboard of one administrator in one context. It does nothing until `resume`. */
export function createMarketIntelligenceController({ service, acting, isInteractive }: Options) {
  let isShown = false;
  const isActive = () => isShown && isInteractive();
  // Tests isShown alone, so a read already under way is not dropped merely because isInteractive
  // turns false for a moment.
  const reads = createLatest(() => isShown);
  const state = createSnapshot<MarketSnapshot>({
    phase: 'idle',
    data: null,
    pending: false,
    message: null,
  });
  // The data goes too, so nobody can decide on rows that may be out of date; a successful refresh
  // is the way back.
  const fail = (message: string) => state.patch({ phase: 'error', data: null, message });

  const held = createHeldCommand<MarketCommand, unknown>({
    isCurrent: isActive,
    send: (command, isMine) => service.execute(command, guardOf(isMine)),
    // A done command says nothing about the new lists, so they are read again. An outcome that is
    // neither done nor refused changes nothing here; the subscription below handles it.
    onSettled(outcome) {
      if (outcome.end === 'done') void refresh();
      if (outcome.end !== 'refused') return;
      fail(
        isConflict(outcome.error)
          ? 'I dati sono cambiati. Aggiorna prima di decidere.'
          : 'Operazione non disponibile per questo accesso. Aggiorna e riprova.',
      );
    },
  });
  // An unknown outcome returns to 'ready' but leaves pending true, which keeps the old data
  // visible and locked. The last branch lifts pending only, since the phase is set by the refresh
  // or failure in onSettled.
  held.subscribe(() => {
    const { status } = held.getSnapshot();
    const message = 'Esito da verificare. Riprova la stessa richiesta, senza crearne un’altra.';
    if (status === 'sending') state.patch({ phase: 'command', pending: true, message: null });
    else if (status === 'unknown') state.patch({ phase: 'ready', message });
    else state.patch({ pending: false });
  });

  async function refresh(): Promise<void> {
    // While a command is held, a read could show the lists from before or after it with no way to
    // tell, so none is started.
    if (!isActive() || held.held) return;
    const isMine = reads.begin();
    state.patch({ phase: 'loading', message: null });
    try {
      const data = await withWriteTimeout(() => service.getDashboard(acting, guardOf(isMine)));
      // Tested again after the wait: a newer read or a pause may have retired this one.
      if (isMine()) state.patch({ phase: 'ready', data });
    } catch {
      if (isMine()) fail(navigator.onLine ? 'Lettura non disponibile. Riprova.' : offlineText);
    }
  }

  /** A read that a pause cut short may have been the one that shows a command's effect. */
  let isDue = false;

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    refresh,
    // The id is made once per command, and a retry repeats the held command with that same id. It
    // is spread last, so nothing in the intent can replace it.
    async command(intent: MarketIntent): Promise<void> {
      if (state.getSnapshot().phase !== 'ready') return;
      await held.give({ ...acting, ...intent, request_id: crypto.randomUUID() });
    },
    retry: held.repeat,
    resume() {
      isShown = true;
      if (isDue || !state.getSnapshot().data) void refresh();
    },
    /** A read on its way is dropped; a command on its way stays, to be sent again. */
    pause() {
      const { phase, data } = state.getSnapshot();
      isShown = false;
      // Taken from the phase before the lines below change it. The phase then falls back to
      // 'ready' if older data is there and to 'idle' if not, so the page does not stay in
      // 'loading' with no read running.
      isDue = phase === 'loading';
      reads.retire();
      held.lose();
      if (isDue) state.patch({ phase: data ? 'ready' : 'idle' });
    },
    dispose() {
      isShown = false;
      held.dispose();
      state.clear();
    },
  });
}

export type MarketController = ReturnType<typeof createMarketIntelligenceController>;
