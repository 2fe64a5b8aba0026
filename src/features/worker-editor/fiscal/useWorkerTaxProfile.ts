import type { Services } from '#backend/services.records.ts';
import { hasStatus } from '#core/data/refusals.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import type { TaxMessages, TaxProfileReply, WorkerTaxProfile } from './taxProfile.records.ts';

export interface TaxRuntime extends ScopeBinding {
  authGeneration: number;
  taxProfileService?: Services['taxProfileService'] | null;
}

/** Without a record it deletes. */
interface TaxCommand {
  profile: WorkerTaxProfile | null;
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
export function useWorkerTaxProfile(runtime: TaxRuntime, service: Services['taxProfileService']) {
  const { accountId, authGeneration, scope } = runtime;
  const acting = {
    context_type: 'worker',
    context_id: scope.context_id,
    expected_account_id: accountId,
  };
  const taxes = useResource<TaxProfileReply, TaxCommand, TaxProfileReply | null>({
    key: JSON.stringify([acting, authGeneration, scope.authority_version]),
    read: async (assertCurrent) => (await service.get(acting, { assertCurrent }))!,
    send: ({ profile }) =>
      profile ? service.save({ ...acting, profile }) : service.remove(acting),
    isRefusal: hasStatus(400, 422),
    isRepeatable: false,
  });

  const { value: data, command, saving } = taxes;
  const refusal = command.status === 'refused' ? (command.error as Refusal) : null;
  const isUncertain = command.status === 'unknown';
  const hasFailed = taxes.error !== null && !taxes.refreshing;
  const refusalText = refusal && (refusal.validation ? refusal.message : invalid);
  async function change(profile: WorkerTaxProfile | null): Promise<boolean> {
    const outcome = await taxes.give({ profile });
    const reply = outcome.end === 'done' && outcome.reply;
    // The reply holds the record, so a read that fails after it cannot bring the old one back.
    if (reply) taxes.update(() => reply);
    return outcome.end === 'done';
  }
  return {
    data,
    saving,
    loading: taxes.status === 'loading' || taxes.refreshing,
    /** Only `refresh` leads on. */
    needsRefresh: isUncertain || hasFailed,
    error: isUncertain ? unconfirmed : hasFailed ? unread : refusalText,
    validationErrors: refusal?.validationErrors ?? {},
    refresh: taxes.refresh,
    save: (draft: WorkerTaxProfile) => change(draft),
    remove: () => change(null),
  };
}
