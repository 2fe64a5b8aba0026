import { useState } from 'react';
import { hasStatus, isNotArrived } from '#core/data/refusals.ts';
import { reflects } from '#core/data/reflects.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { ChangeOver } from '#features/profile/owner/ownerEditor.controller.ts';
import type {
  TaxMessages,
  TaxProfileReply,
  TaxProfileService,
  WorkerTaxProfile,
} from './taxProfile.records.ts';

export interface TaxRuntime
  extends Pick<ScreenRuntime, 'acting' | 'accountId' | 'scope' | 'authGeneration'> {
  taxProfileService?: TaxProfileService | null;
}

/** Without a record it deletes. */
interface TaxCommand {
  profile: WorkerTaxProfile | null;
}

/** What is stored now; null after a delete. */
interface TaxAnswer {
  stored: TaxProfileReply | null;
}

interface Refusal extends Error {
  validation?: boolean;
  validationErrors?: TaxMessages;
}

const unconfirmed = 'Salvataggio non confermato. Aggiorna i dati fiscali prima di riprovare.';
const unread = 'Dati fiscali non disponibili. Riprova senza modificare il profilo.';
const invalid =
  'Controlla partita IVA, codice fiscale e dati di recapito. I valori inseriti sono conservati.';

/** The owner's fiscal data. They live in this hook's memory alone: no cache, nothing on the device. */
export function useWorkerTaxProfile(runtime: TaxRuntime, service: TaxProfileService) {
  const { acting, authGeneration } = runtime;
  const taxes = useResource<TaxProfileReply, TaxCommand, TaxAnswer>({
    key: JSON.stringify([acting, authGeneration]),
    keptAs: `tax ${acting.expected_account_id} ${acting.context_id}`,
    read: async (assertCurrent) => (await service.get(acting, { assertCurrent }))!,
    send: async ({ profile }) => ({
      stored: await (profile ? service.save({ ...acting, profile }) : service.remove(acting)),
    }),
    // The form can mend nothing else: after any other no, only a fresh read leads on.
    isRefusal: hasStatus(400, 422),
    findReply(stored, { profile }) {
      const isDone = profile ? reflects(stored.profile, profile) : !stored.exists;
      return isDone ? { stored } : null;
    },
  });

  const { value: data, command } = taxes;
  const [isPreparing, setPreparing] = useState(false);
  const saving = taxes.saving || isPreparing;
  const refusal = command.status === 'refused' ? (command.error as Refusal) : null;
  const isUncertain = command.status === 'unknown';
  const hasFailed = taxes.error !== null && (!taxes.refreshing || !data);
  const isExplained = refusal?.validation || isNotArrived(refusal);
  const refusalText = refusal && (isExplained ? refusal.message : invalid);
  async function change(profile: WorkerTaxProfile | null): Promise<boolean> {
    const outcome = await taxes.carryOut({ profile });
    const stored = outcome.end === 'done' && outcome.reply.stored;
    // The reply holds the record, so a read that fails after it cannot bring the old one back.
    if (stored) taxes.update(() => stored);
    return outcome.end === 'done';
  }

  /** All fields go out together, and no hint has told of what another device has saved. */
  async function save(draftOver: ChangeOver<TaxProfileReply, WorkerTaxProfile>): Promise<boolean> {
    setPreparing(true);
    // Offline the command itself says so.
    const isRead = !navigator.onLine || (await taxes.refresh());
    const { value: latest } = await taxes.whenRead();
    setPreparing(false);
    const draft = isRead && latest && draftOver(latest);
    return draft ? change(draft) : false;
  }
  return {
    data,
    saving,
    loading: taxes.status === 'loading' || taxes.refreshing,
    /** Only `refresh` leads on, which also tells what became of an unconfirmed change. */
    needsRefresh: isUncertain || hasFailed,
    error: isUncertain ? unconfirmed : hasFailed ? unread : refusalText,
    /** The same object for as long as the refusal stands. */
    validationErrors: refusal?.validationErrors ?? null,
    refresh: (): Promise<unknown> => (isUncertain ? taxes.repeat() : taxes.refresh()),
    /** Null in place of a draft sends nothing. */
    save,
    remove: () => change(null),
  };
}
