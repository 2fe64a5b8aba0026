/*
 * Lets the acting worker or company ask for a copy or the deletion of their data, cancel an open
 * request and download a partial copy. New requests and cancellations share one path: a `Change`
 * goes through `change` to `list.give`, and its outcome decides the toast. Downloads leave the
 * list as it is and run through `alone` instead. Both paths feed `isBusy`, so neither can be
 * started from a button while the other runs.
 */
import type { PrivacyService } from '#backend/facades/privacy.ts';
import { reflects } from '#core/data/reflects.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { exportPartialData } from '#core/native/partialExport.ts';
import { isCancelled } from '#core/native/share.ts';
import { Button } from '#ui/commands/Button.tsx';
import { DownloadIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SettingsCard } from '#features/settings/page/SettingsCard.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { type PrivacyRequest, privacyRequestStatusLabels } from './privacy.records.ts';
import { useOneAtATime } from './useOneAtATime.ts';

/** What the list shows once the command was carried out. */
type Change =
  | { request_type: 'export' | 'deletion'; status: 'requested' }
  | { id: string; status: 'cancelled' };

const fail = () =>
  toast.error('Operazione non completata. Verifica accesso e richieste, poi riprova.');

export function PrivacyRequestsPanel({
  service,
  acting,
  isOwner,
}: {
  service: PrivacyService;
  acting: Acting;
  /** Of the worker profile or company: nobody else may take a copy with them. */
  isOwner: boolean;
}) {
  // Goes with each service call in this panel, so the account this render was made for travels
  // beside the acting context.
  const guard = { expectedAccountId: acting.expected_account_id };
  const list = useResource<PrivacyRequest[], Change, { idempotent?: boolean }>({
    key: JSON.stringify(acting),
    // `requests` is optional in the reply, so a reply without it is shown as an empty list.
    read: async (assertCurrent) =>
      (await service.listRequests(acting, { ...guard, assertCurrent })).requests ?? [],
    isPassing: () => false,
    // Only a cancellation carries an `id`, so that key alone tells the two shapes of `Change`
    // apart. A new request has no id yet.
    send(wanted) {
      if ('id' in wanted) return service.cancelRequest(acting, wanted.id, guard);
      const isExport = wanted.request_type === 'export';
      // The method is picked and called in one expression, which keeps `service` as its `this`.
      // Taking the method out into a variable first would lose it.
      return service[isExport ? 'requestExport' : 'requestDeletion'](acting, guard);
    },
    // The empty object leaves `idempotent` unset, which `change` words as "Richiesta aggiornata"
    // and not as "Richiesta già presente".
    findReply: (requests, wanted) => (requests.some((one) => reflects(one, wanted)) ? {} : null),
  });
  const [isDownloading, alone] = useOneAtATime();

  // Sends nothing when `tellOffline` answers true. Afterwards 'done' gives a success toast,
  // 'dropped' stays silent, and each other end frees the list and shows the error.
  async function change(wanted: Change): Promise<void> {
    if (tellOffline()) return;
    const outcome = await list.give(wanted);
    if (outcome.end === 'done')
      toast.success(outcome.reply.idempotent ? 'Richiesta già presente' : 'Richiesta aggiornata');
    else if (outcome.end !== 'dropped') {
      // Free again also while in doubt: asked once more, the backend finds the request that it has.
      list.release();
      fail();
    }
  }

  // The work outlives a closed panel, so `isCurrent` is handed on to the export and asked again
  // before each message.
  const download = (id: string) =>
    alone(async (isCurrent) => {
      try {
        const { packet } = await service.exportData(acting, id, guard);
        await exportPartialData(packet, isCurrent);
        // The wording matches what happened: fetching the packet sends no change to the list, so
        // the row keeps its status and can be downloaded or cancelled again.
        if (isCurrent()) toast.success('Copia parziale preparata; richiesta ancora aperta');
      } catch (error) {
        // A share sheet closed by the person is no failure, and a panel that is gone has nobody to
        // tell. In both cases the toast and the refresh are skipped.
        if (!isCurrent() || isCancelled(error)) return;
        fail();
        // The request may have been closed elsewhere.
        void list.refresh();
      }
    });

  // Nothing is sent unless the dialog is answered with yes; from there it is the same path as a
  // request for a copy.
  async function askForDeletion(): Promise<void> {
    const yes = await confirm({
      title: 'Registrare una richiesta di cancellazione dei tuoi dati nel contesto attivo?',
      text: 'Non verrà eliminato nulla automaticamente.',
      confirm: 'Registra richiesta',
      tone: 'red',
    });
    if (yes) await change({ request_type: 'deletion', status: 'requested' });
  }

  const isBusy = isDownloading || list.isBusy;
  // New requests also wait for a ready list, since what is already open is unknown before that.
  // The buttons in the rows look at `isBusy` alone: their row is itself proof that the request was
  // read, so a list in error does not lock them.
  const isLocked = isBusy || list.status !== 'ready';
  return (
    <SettingsCard
      title="Diritti e dati personali"
      text="La richiesta riguarda i tuoi dati nel contesto attivo, non elimina automaticamente l’account o un’azienda. Le richieste che coinvolgono altri membri richiedono esame separato."
    >
      <p className="text-xs text-pretty text-muted">
        Il titolare del contesto può scaricare una prima copia parziale: dati di base, dati fiscali
        del lavoratore e metadati CV/Radar. Documenti, chat, accordi e altre informazioni richiedono
        una lavorazione separata. Non è l’export completo.
      </p>
      <div className="flex flex-wrap gap-2">
        <Button
          disabled={isLocked}
          onClick={() => change({ request_type: 'export', status: 'requested' })}
        >
          Richiedi copia dei dati
        </Button>
        <Button variant="outline" tone="red" disabled={isLocked} onClick={askForDeletion}>
          Richiedi cancellazione
        </Button>
      </div>
      {list.status === 'error' && (
        <ErrorBox unasked busy={list.refreshing} onRetry={list.refresh}>
          Richieste non disponibili.{' '}
        </ErrorBox>
      )}
      <ul className="divide-y divide-line border-t border-line empty:hidden">
        {list.value?.map(({ id, request_type, status }) => (
          <li key={id} className="flex flex-wrap items-center gap-2 py-3 last:pb-0">
            <div className="grow basis-48">
              <p className="font-semibold">
                {request_type === 'export' ? 'Copia dei dati' : 'Cancellazione'}
              </p>
              <p className="text-muted">
                {privacyRequestStatusLabels.get(status ?? '') ?? 'Da verificare'}
              </p>
            </div>
            {status === 'requested' && (
              <div className="flex gap-2">
                {isOwner && request_type === 'export' && (
                  <Button
                    size="sm"
                    icon={DownloadIcon}
                    disabled={isBusy}
                    onClick={() => download(id)}
                  >
                    Scarica copia parziale
                  </Button>
                )}
                <Button
                  size="sm"
                  variant="plain"
                  disabled={isBusy}
                  onClick={() => change({ id, status: 'cancelled' })}
                >
                  Annulla
                </Button>
              </div>
            )}
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}
