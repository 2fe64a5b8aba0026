import { assertWhile, createLatest, type IsCurrent } from '#core/data/currency.ts';
import { errorStatus } from '#core/data/errors.ts';
import { createHeldCommand, dropped, type Outcome } from '#core/data/heldCommand.ts';
import { refusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  checkPreparedCreatePayload,
  type EconomicCommand,
  type EconomicIntent,
  type EconomicTableBatch,
} from './batch.records.ts';
import type { CnelEconomicsService } from './economicRequests.records.ts';

export interface PendingEconomicCommand {
  payload: EconomicCommand;
  /** It was pasted, with an id of its own. */
  prepared: boolean;
}

export interface EconomicTablesReviewSnapshot {
  batches: readonly EconomicTableBatch[] | null;
  selected: EconomicTableBatch | null;
  nextCursor: string | null;
  pending: (PendingEconomicCommand & { uncertain: boolean }) | null;
  busy: boolean;
  reading: boolean;
  error: string | null;
}

/** How a read or a command ended, with the table that it brought, if any. */
export type ReviewOutcome = Outcome<EconomicTableBatch | null>;

export const preparedConflict =
  'Comando già registrato con dati diversi oppure bozza o contratto cambiati. Reimporta il payload originale e rileggi lo stato.';

export const unknownOutcome =
  'Esito da verificare. Puoi rileggere la bozza o riprovare lo stesso comando.';

/** This function answers 4xx only for what it did not do, and a held command blocks the panel. */
const isRefusedTable = refusedWrite({ also: Array.from({ length: 100 }, (_, one) => 400 + one) });

function failureText(error: unknown, { prepared }: PendingEconomicCommand): string {
  if (!isRefusedTable(error)) return unknownOutcome;
  if (errorStatus(error) !== 409) {
    return 'Operazione rifiutata. Rileggi la bozza prima di riprovare.';
  }
  return prepared
    ? preparedConflict
    : 'La bozza o il contratto sono cambiati. Rileggi lo stato; se il contratto è cambiato, scarta e ricrea la bozza con una nuova revisione.';
}

interface Slot {
  pending: PendingEconomicCommand | null;
  owner: object | null;
}

/** An unsettled command outlives its panel: made anew under another id, it could be applied twice. */
const economicCommandSlots = new WeakMap<object, Map<string, Slot>>();

function slotOf(service: object, lifetimeKey: string): Slot {
  const slots = economicCommandSlots.get(service) ?? new Map<string, Slot>();
  const slot = slots.get(lifetimeKey) ?? { pending: null, owner: null };
  economicCommandSlots.set(service, slots.set(lifetimeKey, slot));
  return slot;
}

interface Options {
  service: CnelEconomicsService;
  accountId: string;
  /** The administrator, their sign-in and their context. */
  lifetimeKey: string;
}

/** Reads pay tables, and sends one command on them at a time. It does nothing until `resume`. */
export function createEconomicTablesReviewController({ service, accountId, lifetimeKey }: Options) {
  const slot = slotOf(service, lifetimeKey);
  const me = {};
  let isActive = false;
  const isCurrent = () => isActive && slot.owner === me;
  const reads = createLatest(isCurrent);
  const account = { expected_account_id: accountId };
  const guardOf = (isMine: IsCurrent) => ({
    assertCurrent: assertWhile(isMine, 'CNEL_LIFETIME_CHANGED'),
  });

  async function readTable(batch_key: string, isMine: IsCurrent) {
    const request = { action: 'preview', batch_key, ...account } as const;
    return (await service.manageEconomicTables(request, guardOf(isMine))).batch;
  }

  const command = createHeldCommand<PendingEconomicCommand, EconomicTableBatch>({
    isCurrent,
    restored: slot.pending,
    isRefusal: isRefusedTable,
    async send({ payload }, isMine) {
      const reply = await service.manageEconomicTables({ ...payload, ...account }, guardOf(isMine));
      // The reply to a repeated command may be the table as it was at the first time.
      return reply.already_applied ? readTable(reply.batch.batch_key, isMine) : reply.batch;
    },
    onSettled(outcome, held) {
      if (outcome.end === 'done') state.patch({ selected: outcome.reply, error: null });
      else if ('error' in outcome) state.patch({ error: failureText(outcome.error, held) });
    },
  });
  const state = createSnapshot<EconomicTablesReviewSnapshot>({
    batches: null,
    selected: null,
    nextCursor: null,
    pending: slot.pending && { ...slot.pending, uncertain: true },
    busy: false,
    reading: false,
    error: null,
  });
  command.subscribe(() => {
    const { held, status } = command.getSnapshot();
    const busy = status === 'sending';
    if (slot.owner === me) slot.pending = held;
    const pending = held && { ...held, uncertain: !busy };
    state.patch({ pending, busy, ...(busy && { error: null }) });
  });

  /** `unasked` closes no field and no button: somebody may be typing. */
  async function read(
    ask: (isMine: IsCurrent) => Promise<Partial<EconomicTablesReviewSnapshot>>,
    unasked = false,
  ): Promise<ReviewOutcome> {
    const isMine = reads.begin();
    if (!isMine()) return dropped;
    state.patch({ reading: !unasked });
    try {
      const change = await withWriteTimeout(() => ask(isMine));
      if (!isMine()) return dropped;
      state.patch({ ...change, reading: false, error: null });
      return { end: 'done', reply: change.selected ?? null };
    } catch (error) {
      if (!isMine()) return dropped;
      state.patch({ reading: false, error: 'Lettura non disponibile. Riprova esplicitamente.' });
      return { end: 'refused', error };
    }
  }

  let shownPage: string | undefined;
  const list = (cursor?: string, unasked?: boolean) =>
    read(async (isMine) => {
      const request = { action: 'list', limit: 20, ...(cursor && { cursor }), ...account } as const;
      const page = await service.manageEconomicTables(request, guardOf(isMine));
      if (isMine()) shownPage = cursor;
      return { batches: page.batches, nextCursor: page.next_cursor };
    }, unasked);

  const start = async (pending: PendingEconomicCommand): Promise<ReviewOutcome> =>
    state.getSnapshot().reading || tellOffline() ? dropped : command.give(pending);

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    list: (cursor?: string) => list(cursor),
    preview: (batchKey: string) =>
      read(async (isMine) => ({ selected: await readTable(batchKey, isMine) })),
    execute: (intent: EconomicIntent) =>
      start({ payload: { ...intent, command_id: crypto.randomUUID() }, prepared: false }),
    executePreparedCreate: (payload: unknown) =>
      start({ payload: checkPreparedCreatePayload(payload), prepared: true }),
    retry: command.repeat,
    /** Takes the slot from any earlier panel, and reads the first page, or again the one on screen. */
    resume() {
      isActive = true;
      slot.owner = me;
      void list(shownPage, state.getSnapshot().batches !== null);
    },
    /** A read on its way is dropped; a command on its way becomes uncertain. */
    pause() {
      isActive = false;
      reads.retire();
      command.lose();
      state.patch({ reading: false });
    },
    dispose() {
      isActive = false;
      command.dispose();
      state.clear();
    },
  });
}

export type EconomicTablesReviewController = ReturnType<
  typeof createEconomicTablesReviewController
>;
