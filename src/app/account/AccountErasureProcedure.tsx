import type { ErasureStage } from '#backend/erasure/erasure.records.ts';
import type { AccountErasureSession } from '#backend/erasure/erasureSession.ts';
import { useStoreSnapshot } from '#core/hooks/useStoreSnapshot.ts';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { AccountErasureFailureNotice } from './AccountErasureFailureNotice.tsx';

const erasurePhaseLabels: Record<ErasureStage, string> = {
  unconfirmed: 'Verifica della conferma',
  requested: 'Richiesta registrata',
  quiesced: 'Preparazione completata',
  frozen: 'Rimozione dei file personali',
  files_deleted: 'Rimozione dei dati personali',
  data_deleted: 'Chiusura dell’accesso',
  complete: 'Account eliminato',
  cancelled: 'Richiesta annullata',
};

const explanations: Partial<Record<ErasureStage, string>> = {
  complete:
    'L’accesso e i tuoi dati e file personali sono stati rimossi. Sono stati preservati i dati condivisi e gli account delle altre persone.',
  cancelled: 'La richiesta è stata annullata prima della rimozione definitiva.',
};
const underway =
  'Durante questa procedura le altre funzioni dell’app restano sospese. Se la connessione si interrompe, puoi verificare e riprendere la stessa richiesta.';

const stoppable = new Set<ErasureStage | null>(['unconfirmed', 'requested', 'quiesced']);

interface ProcedureProps {
  service: AccountErasureSession;
  accountId: string;
  /** The backend knows of an erasure that this device does not. */
  missingReceipt: boolean;
  jobId: string | null | undefined;
  onLogin(): unknown;
  onFinished(): unknown;
}

/** Stands in the application's place until the person has seen how their erasure ended. */
export function AccountErasureProcedure({
  service,
  accountId,
  missingReceipt,
  jobId,
  onLogin,
  onFinished,
}: ProcedureProps) {
  const { stage, busy, pending, error } = useStoreSnapshot(service, accountId);
  const hasEnded = stage === 'complete' || stage === 'cancelled';
  // Failures are told from the snapshot.
  const run = (operation: Promise<void>) => void operation.catch(() => {});

  function actions() {
    if (missingReceipt && !pending) {
      return (
        <Button
          variant="filled"
          disabled={busy}
          onClick={() => run(service.recover(accountId, jobId))}
        >
          Recupera il controllo della richiesta
        </Button>
      );
    }
    if (hasEnded) {
      return (
        <Button
          variant="filled"
          disabled={busy}
          onClick={() => run(service.finish(accountId).then(() => void onFinished()))}
        >
          {stage === 'complete' ? 'Torna all’accesso' : 'Torna all’app'}
        </Button>
      );
    }
    return (
      <>
        <Button disabled={busy} onClick={() => run(service.status(accountId))}>
          Verifica stato
        </Button>
        <Button
          variant="filled"
          tone="red"
          disabled={busy}
          onClick={() => run(service.resume(accountId))}
        >
          Continua cancellazione
        </Button>
        {stoppable.has(stage) && (
          <Button variant="outline" disabled={busy} onClick={() => run(service.cancel(accountId))}>
            Annulla prima della rimozione
          </Button>
        )}
      </>
    );
  }

  return (
    <main
      aria-label="Cancellazione account"
      data-application-startup-terminal=""
      className="grid min-h-dvh place-items-center bg-page px-4 py-8"
    >
      <Card className="flex w-full max-w-sm flex-col gap-4">
        <BrandMark className="size-10" />
        <h1 className="text-xl font-bold text-balance">
          {stage ? erasurePhaseLabels[stage] : 'Riprendi la cancellazione dell’account'}
        </h1>
        <p className="text-pretty">{(stage && explanations[stage]) ?? underway}</p>
        {stage === 'complete' && (
          <p className="text-xs text-pretty text-muted">
            Le copie temporanee di consegna possono aggiornarsi entro circa un minuto; le copie già
            scaricate dai destinatari restano sui loro dispositivi.
          </p>
        )}
        <div className="flex flex-col gap-2">{actions()}</div>
        {busy && <output className="text-center text-muted">Operazione in corso…</output>}
        <AccountErasureFailureNotice failure={error} onLogin={onLogin} />
      </Card>
    </main>
  );
}
