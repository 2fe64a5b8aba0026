import type { PrivacyService } from '#backend/facades/privacy.ts';
import type { IsCurrent } from '#core/data/currency.ts';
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
import { type PrivacyRequest, privacyRequestStatusLabels } from './privacy.records.ts';
import { useOneAtATime } from './useOneAtATime.ts';

const updated = 'Richiesta aggiornata';

export function PrivacyRequestsPanel({
  service,
  acting,
}: {
  service: PrivacyService;
  acting: Acting;
}) {
  const guard = { expectedAccountId: acting.expected_account_id };
  const list = useResource({
    key: JSON.stringify(acting),
    read: async (assertCurrent) =>
      (await service.listRequests(acting, { ...guard, assertCurrent })).requests ?? [],
    isPassing: () => false,
  });
  const [isBusy, alone] = useOneAtATime();

  /** `work` gives the notice, or null for none. After a failure the list tells whether it was done. */
  const run = (
    work: (isCurrent: IsCurrent) => Promise<string | null>,
    isDone: (requests: PrivacyRequest[]) => boolean = () => false,
  ) =>
    alone(async (isCurrent) => {
      const notice = await work(isCurrent).catch(() => undefined);
      const isRead = await list.refresh();
      const { value } = await list.whenRead();
      if (!isCurrent()) return;
      const isLost = notice === undefined && isRead && isDone(value ?? []);
      if (notice || isLost) toast.success(notice ?? updated);
      else if (notice === undefined)
        toast.error('Operazione non completata. Verifica accesso e richieste, poi riprova.');
    });
  const change = (
    send: () => Promise<{ idempotent?: boolean }>,
    isDone: (request: PrivacyRequest) => boolean,
  ) =>
    run(
      async () => ((await send()).idempotent ? 'Richiesta già presente' : updated),
      (requests) => requests.some(isDone),
    );
  const isWaiting = (type: string) => (request: PrivacyRequest) =>
    request.request_type === type && request.status === 'requested';
  const download = (id: string) =>
    run(async (isCurrent) => {
      const { packet } = await service.exportData(acting, id, guard);
      try {
        await exportPartialData(packet, isCurrent);
      } catch (error) {
        if (isCancelled(error)) return null;
        throw error;
      }
      return 'Copia parziale preparata; richiesta ancora aperta';
    });

  async function askForDeletion(): Promise<void> {
    const yes = await confirm({
      title: 'Registrare una richiesta di cancellazione dei tuoi dati nel contesto attivo?',
      text: 'Non verrà eliminato nulla automaticamente.',
      confirm: 'Registra richiesta',
      tone: 'red',
    });
    if (yes) await change(() => service.requestDeletion(acting, guard), isWaiting('deletion'));
  }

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
          onClick={() => change(() => service.requestExport(acting, guard), isWaiting('export'))}
        >
          Richiedi copia dei dati
        </Button>
        <Button variant="outline" tone="red" disabled={isLocked} onClick={askForDeletion}>
          Richiedi cancellazione
        </Button>
      </div>
      {list.status === 'error' && (
        <ErrorBox unasked onRetry={list.refresh}>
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
                {request_type === 'export' && (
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
                  onClick={() =>
                    change(
                      () => service.cancelRequest(acting, id, guard),
                      (request) => request.id === id && request.status === 'cancelled',
                    )
                  }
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
