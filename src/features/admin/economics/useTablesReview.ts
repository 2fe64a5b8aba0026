import { useEffect, useState } from 'react';
import { errorStatus } from '#core/data/errors.ts';
import { useController } from '#core/hooks/useController.ts';
import { useUnsavedPage } from '#ui/forms/useUnsavedGuard.ts';
import {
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

export interface ReviewBinding {
  service: CnelEconomicsService;
  accountId: string;
  lifetimeKey: string;
  foreground: boolean;
}

export interface ReviewStatus {
  /** `table`: the action brought the table that is shown now. */
  kind: 'failed' | 'done' | 'table';
  text: string;
}

const blankReview = { notes: '', confirmation: '', acknowledged: false };
const blankForm = {
  agreementKey: '',
  address: '',
  levels: '[]',
  /** The editor's text as the backend last gave it. */
  savedLevels: '[]',
  pasted: '',
  verified: null as PreparedCreatePayload | null,
  ...blankReview,
};

/** The panel's form and its actions. Whoever uses it is keyed by `lifetimeKey`. */
export function useTablesReview({ foreground, ...binding }: ReviewBinding) {
  const [state, controller] = useController<
    EconomicTablesReviewSnapshot,
    EconomicTablesReviewController
  >(() => createEconomicTablesReviewController(binding), binding.lifetimeKey);
  useEffect(() => {
    if (!foreground) return;
    controller.resume();
    return controller.pause;
  }, [controller, foreground]);

  const [form, setForm] = useState(blankForm);
  const [status, setStatus] = useState<ReviewStatus | null>(null);
  const change = (some: Partial<typeof form>) => setForm((all) => ({ ...all, ...some }));
  const { pending, selected } = state;
  const isWaiting = state.busy || state.reading;
  const isWorking = isWaiting || pending !== null;

  function failureText(error: unknown): string {
    const code = errorStatus(error);
    if (code === 409 && (form.verified || pending?.prepared)) return preparedConflict;
    if (code === 409) {
      return 'La bozza o il contratto sono cambiati. Rileggi lo stato; se il contratto è cambiato, scarta la bozza, ricreala e completa una nuova revisione.';
    }
    if (code === 400) return 'Controlla i dati inseriti.';
    return pending ? 'Esito da verificare.' : 'Operazione non completata. Rileggi la bozza.';
  }

  /** The form may hold something else by now. Refused, what the command carries would be lost. */
  function takeBack({ payload }: PendingEconomicCommand): void {
    if ('levels' in payload) change({ levels: levelsText(payload.levels) });
    if (payload.action !== 'create') return;
    change({ agreementKey: payload.agreement_catalog_key, address: payload.source_url });
  }

  /** Notes on a draft outlive its corrections, but what was ticked held for the levels before them. */
  function fillWith({ batch_key, status: stage, levels }: EconomicTableBatch): void {
    const isSameDraft = stage === 'pending_review' && batch_key === selected?.batch_key;
    const text = levelsText(levels);
    const notes = isSameDraft ? form.notes : '';
    change({ levels: text, savedLevels: text, ...blankReview, notes });
  }

  /** Tells whether it was confirmed. */
  async function run(action: () => Promise<ReviewOutcome>): Promise<boolean> {
    setStatus(null);
    try {
      // The earlier outcome must leave the screen first: the same one again would go unnoticed.
      const outcome = await Promise.resolve().then(action);
      // The command that waits for a sure outcome says so itself.
      if (outcome.end === 'dropped' || outcome.end === 'unknown') return false;
      if (outcome.end !== 'done') throw outcome.error;
      const table = outcome.reply;
      if (table) fillWith(table);
      setStatus({ kind: table ? 'table' : 'done', text: 'Operazione confermata.' });
      return true;
    } catch (error) {
      setStatus({ kind: 'failed', text: failureText(error) });
      return false;
    }
  }

  const hasLevels = ![form.savedLevels, ''].includes(form.levels.trim());
  // A held command carries what was typed.
  const isUnsaved = !pending && (hasLevels || form.notes.trim() !== '');
  /** For every way out, and for what fills the form with another table. */
  const leave = useUnsavedPage(isUnsaved);
  const typedLevels = () => checkEconomicLevels(JSON.parse(form.levels));
  const asRead = () => ({ batch_key: selected!.batch_key, expected_revision: selected!.revision });
  const decision = () => ({ ...asRead(), review_notes: form.notes.trim() });
  const forgetPayload = () => change({ verified: null, pasted: '' });

  return {
    ...state,
    form,
    change,
    status,
    leave,
    isWaiting,
    isWorking,
    isLocked: isWorking || form.verified !== null,
    list: (cursor?: string) => run(() => controller.list(cursor)),
    open(batchKey: string) {
      const read = () => void run(() => controller.preview(batchKey));
      if (hasLevels || batchKey !== selected?.batch_key) leave(read);
      else read();
    },
    async retry() {
      if (pending && !pending.prepared) takeBack(pending);
      if ((await run(controller.retry)) && pending?.prepared) forgetPayload();
    },
    create: () =>
      run(() =>
        controller.execute({
          action: 'create',
          agreement_catalog_key: form.agreementKey.trim(),
          source_url: form.address.trim(),
          levels: typedLevels(),
        }),
      ),
    save: () =>
      run(() => controller.execute({ action: 'save', ...asRead(), levels: typedLevels() })),
    decline: (action: 'reject' | 'discard') =>
      run(() => controller.execute({ action, ...decision() })),
    approve: () =>
      run(() => controller.execute({ action: 'approve', ...decision(), confirmation: 'APPROVA' })),
    verifyPayload() {
      const verified = readPreparedCreatePayload(form.pasted);
      change({ verified, ...(verified && blankReview) });
      setStatus(
        verified
          ? { kind: 'done', text: 'Payload verificato localmente. Nessuna bozza è stata inviata.' }
          : {
              kind: 'failed',
              text: 'Payload non valido. Controlla campi, UUID, livelli e note di provenienza.',
            },
      );
    },
    revisePayload: () => change({ verified: null, ...blankReview }),
    createFromPayload: () =>
      leave(async () => {
        if (await run(() => controller.executePreparedCreate(form.verified))) forgetPayload();
      }),
  };
}

export type TablesReview = ReturnType<typeof useTablesReview>;
