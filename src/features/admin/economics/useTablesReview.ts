/*
 * Joins the review controller to what the administrator types, and offers the panel its state and
 * actions. Each action goes through `run`, which clears the old status, waits for the outcome and
 * sets the new one. Commands built from the form also pass through `send`, which forgets the typed
 * text only after confirmation. A command with an unsure outcome stays in the controller as
 * `pending`, and keeps the panel working until it is settled by a retry.
 */
import { useEffect, useState } from 'react';
import { errorStatus } from '#core/data/errors.ts';
import { useController } from '#core/hooks/useController.ts';
import { useUnsavedGuard, useUnsavedPage } from '#ui/forms/useUnsavedGuard.ts';
import {
  type EconomicIntent,
  type EconomicTableBatch,
  type PreparedCreatePayload,
  readPreparedCreatePayload,
} from './batch.records.ts';
import type { CnelEconomicsService } from './economicRequests.records.ts';
import { checkEconomicLevels, levelsText } from './levels.records.ts';
import {
  createEconomicTablesReviewController,
  type EconomicTablesReviewController,
  type EconomicTablesReviewSnapshot,
  type PendingEconomicCommand,
  preparedConflict,
  type ReviewOutcome,
} from './review.controller.ts';
import { type TableReview, useTableReviews } from './useTableReviews.ts';

export interface ReviewBinding {
  service: CnelEconomicsService;
  accountId: string;
  lifetimeKey: string;
  foreground: boolean;
}

/**
 * An unsure or dropped outcome has no kind here: `run` then leaves the status null.
 */
export interface ReviewStatus {
  /** `table`: the action brought the table that is shown now. `draft`: it filled the new draft. */
  kind: 'failed' | 'done' | 'table' | 'draft';
  text: string;
}

const blankForm = {
  agreementKey: '',
  address: '',
  levels: '[]',
  pasted: '',
  verified: null as PreparedCreatePayload | null,
};

/** The panel's form and its actions. Whoever uses it is keyed by `lifetimeKey`. */
export function useTablesReview({ foreground, ...binding }: ReviewBinding) {
  const [state, controller] = useController<
    EconomicTablesReviewSnapshot,
    EconomicTablesReviewController
  >(() => createEconomicTablesReviewController(binding), binding.lifetimeKey);
  // The cleanup runs when the panel leaves the foreground, goes away or gets another controller.
  // Pausing drops a read on its way and leaves a command uncertain; coming back reads the list
  // again.
  useEffect(() => {
    if (!foreground) return;
    controller.resume();
    return controller.pause;
  }, [controller, foreground]);

  const [form, setForm] = useState(blankForm);
  const reviews = useTableReviews();
  const [status, setStatus] = useState<ReviewStatus | null>(null);
  const change = (some: Partial<typeof form>) => setForm((all) => ({ ...all, ...some }));
  const { pending, selected } = state;
  const isWaiting = state.busy || state.reading;
  // A held command counts as work even when nothing is moving, whereas `isWaiting` covers just a
  // send or a read on its way.
  const isWorking = isWaiting || pending !== null;

  function failureText(error: unknown): string {
    const code = errorStatus(error);
    // A pasted payload has an id of its own, so its conflict may also mean that the id was already
    // recorded with other data. It needs different advice from a draft typed here.
    if (code === 409 && (form.verified || pending?.prepared)) return preparedConflict;
    if (code === 409) {
      return 'La bozza o il contratto sono cambiati. Rileggi lo stato; se il contratto è cambiato, scarta la bozza, ricreala e completa una nuova revisione.';
    }
    if (code === 400) return 'Controlla i dati inseriti.';
    return pending ? 'Esito da verificare.' : 'Operazione non completata. Rileggi la bozza.';
  }

  /** The form may hold something else by now. Refused, what the command carries would be lost. */
  function takeBack({ payload }: PendingEconomicCommand): void {
    if (payload.action === 'create') fillDraft(payload);
    else if (payload.action === 'save') {
      // The payload holds checked levels, while the editor holds text, so they are serialized
      // again.
      reviews.change(payload.batch_key, { levels: levelsText(payload.levels) });
    } else reviews.change(payload.batch_key, { notes: payload.review_notes });
  }

  const fillDraft = ({ agreement_catalog_key, source_url, levels }: Draft) =>
    change({
      agreementKey: agreement_catalog_key,
      address: source_url,
      levels: levelsText(levels),
    });

  /** Tells whether it was confirmed. */
  async function run(action: () => Promise<ReviewOutcome>): Promise<boolean> {
    setStatus(null);
    try {
      // The earlier outcome must leave the screen first: the same one again would go unnoticed.
      const outcome = await Promise.resolve().then(action);
      // The command that waits for a sure outcome says so itself.
      if (outcome.end === 'dropped' || outcome.end === 'unknown') return false;
      // Dropped and unknown outcomes have already returned, so what is left here is a refusal.
      // Throwing it sends it down the same path as an error raised while the intent was built.
      if (outcome.end !== 'done') throw outcome.error;
      const table = outcome.reply;
      // The confirmation word and the tick are cleared for the table just brought, so that
      // approval is given anew on what is now shown. Notes and corrections stay.
      if (table) reviews.recheck(table.batch_key);
      setStatus({ kind: table ? 'table' : 'done', text: 'Operazione confermata.' });
      return true;
    } catch (error) {
      setStatus({ kind: 'failed', text: failureText(error) });
      return false;
    }
  }

  // Only the levels make a draft: the untouched `[]` and an emptied field do not count, nor do the
  // agreement key and address.
  const hasDraft = ![blankForm.levels, ''].includes(form.levels.trim());
  // A held command carries what was typed.
  const leave = useUnsavedPage(!pending && (hasDraft || reviews.areUnsaved));
  const askForDraft = useUnsavedGuard(hasDraft);
  const askForCorrections = useUnsavedGuard(!pending && reviews.hasCorrections(selected));
  const review = selected && reviews.of(selected);
  // Needs an open table. The revision sent is the one on screen, so that a command based on an
  // older reading can be told apart.
  const asRead = () => ({ batch_key: selected!.batch_key, expected_revision: selected!.revision });
  const decision = () => ({ ...asRead(), review_notes: review!.notes.trim() });
  const forgetPayload = () => change({ verified: null, pasted: '' });

  /** What a confirmed command carried is no longer waiting to be sent. */
  function forget(intent: EconomicIntent): void {
    // The agreement key and the address stay in the form; only the levels are emptied.
    if (intent.action === 'create') change({ levels: blankForm.levels });
    else if (intent.action === 'save') reviews.change(intent.batch_key, { levels: undefined });
    else reviews.forget(intent.batch_key);
  }

  async function send(makeIntent: () => EconomicIntent): Promise<void> {
    let intent: EconomicIntent | undefined;
    // The intent is built inside `run`, so text that does not parse ends as a failed status and
    // nothing is sent. It is kept in a variable so that `forget` clears what was really sent.
    const isDone = await run(() => controller.execute((intent = makeIntent())));
    if (isDone && intent) forget(intent);
  }

  return {
    ...state,
    form,
    change,
    /** What was typed about the open table. */
    review,
    changeReview: (some: Partial<TableReview>) => reviews.change(selected!.batch_key, some),
    status,
    leave,
    isWaiting,
    isWorking,
    isLocked: isWorking || form.verified !== null,
    list: (cursor?: string) => run(() => controller.list(cursor)),
    open(batchKey: string) {
      const read = () => void run(() => controller.preview(batchKey));
      // Another table opens without asking, since what was typed stays with the table it was typed
      // for.
      if (batchKey !== selected?.batch_key) return read();
      // To read the open table again is the way to drop one's own corrections.
      askForCorrections(() => {
        // While a command is held, the typed corrections are left in place.
        if (!pending) reviews.change(batchKey, { levels: undefined });
        read();
      });
    },
    reuse: (table: EconomicTableBatch) =>
      askForDraft(() => {
        fillDraft(table);
        setStatus({
          kind: 'draft',
          text: 'Livelli copiati. Controllali prima di creare la bozza.',
        });
      }),
    async retry() {
      if (!pending) return;
      // What was typed is put back before sending, because a refusal would let go of the command.
      // After success `forget` clears it again. A pasted command needs no such step, as its text
      // is not made from these fields.
      if (!pending.prepared) takeBack(pending);
      if (!(await run(controller.retry))) return;
      if (pending.prepared) forgetPayload();
      else forget(pending.payload);
    },
    create: () =>
      send(() => ({
        action: 'create',
        agreement_catalog_key: form.agreementKey.trim(),
        source_url: form.address.trim(),
        levels: parseLevels(form.levels),
      })),
    save: () => send(() => ({ action: 'save', ...asRead(), levels: parseLevels(review!.levels) })),
    decline: (action: 'reject' | 'discard') => send(() => ({ action, ...decision() })),
    approve: () => send(() => ({ action: 'approve', ...decision(), confirmation: 'APPROVA' })),
    // Nothing is sent here. A valid payload fills `verified`, which locks the form until it is
    // revised or confirmed; an invalid one sets it to null and leaves the pasted text to be
    // corrected.
    verifyPayload() {
      const verified = readPreparedCreatePayload(form.pasted);
      change({ verified });
      setStatus(
        verified
          ? { kind: 'done', text: 'Payload verificato localmente. Nessuna bozza è stata inviata.' }
          : {
              kind: 'failed',
              text: 'Payload non valido. Controlla campi, UUID, livelli e note di provenienza.',
            },
      );
    },
    revisePayload: () => change({ verified: null }),
    // The payload keeps its own command id, unlike one made by `send`. It is forgotten only once
    // confirmed, so a refused one remains for another try.
    async createFromPayload() {
      if (await run(() => controller.executePreparedCreate(form.verified))) forgetPayload();
    },
  };
}

/**
 * Both steps can throw: the first on text that is not JSON, the second, with status 400, on levels
 * that break a rule.
 */
const parseLevels = (typed: string) => checkEconomicLevels(JSON.parse(typed));
type Draft = Pick<EconomicTableBatch, 'agreement_catalog_key' | 'source_url' | 'levels'>;

export type TablesReview = ReturnType<typeof useTablesReview>;
