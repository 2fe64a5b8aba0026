/*
 * Shows an erasure under way as a full screen, whose title, text and buttons follow from the stage
 * in the service's snapshot. Each button calls one operation of the service, and the screen is
 * drawn again from the snapshot that results. With no stage known it offers to check or to resume.
 * A reset begun by an administrator shares the frame but not the service: it gets two callbacks
 * instead.
 */
import type { ReactNode } from 'react';
import type { ErasureStage } from '#backend/erasure/erasure.records.ts';
import type { AccountErasureSession } from '#backend/erasure/erasureSession.ts';
import { offlineText } from '#core/data/refusals.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { useStoreSnapshot } from '#core/hooks/useStoreSnapshot.ts';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { AccountErasureFailureNotice } from './AccountErasureFailureNotice.tsx';

/**
 * As a full Record it makes a new stage fail the type check until it has a label. Some labels name
 * the work that comes next, not what the stage has finished: files_deleted is shown as the removal
 * of personal data.
 */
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

/**
 * Just the two stages that end the procedure have a text here; the others fall back to the one
 * below.
 */
const explanations: Partial<Record<ErasureStage, string>> = {
  complete:
    'L’accesso e i tuoi dati e file personali sono stati rimossi. Sono stati preservati i dati condivisi e gli account delle altre persone.',
  cancelled: 'La richiesta è stata annullata prima della rimozione definitiva.',
};
const underway =
  'Durante questa procedura le altre funzioni dell’app restano sospese. Se la connessione si interrompe, puoi verificare e riprendere la stessa richiesta.';

/**
 * Stages from which cancelling is offered; from frozen on it is not. The type admits null so that
 * a stage not yet known can be looked up, but null is not in the set, so there is no cancelling
 * then either.
 */
const stoppable = new Set<ErasureStage | null>(['unconfirmed', 'requested', 'quiesced']);

interface ProcedureProps {
  service: AccountErasureSession;
  accountId: string;
  /** The backend knows of an erasure that this device does not. */
  missingReceipt: boolean;
  /**
   * Used by recover alone, and handed on as it is even when missing.
   */
  jobId: string | null | undefined;
  onLogin(): unknown;
  /**
   * Called after finish has succeeded, not when the stage merely reads as ended.
   */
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
  // Both endings lead to the same button with a different label, and that button calls finish.
  const hasEnded = stage === 'complete' || stage === 'cancelled';
  // While this is false, run calls nothing, and the offline text takes the place of the failure
  // notice.
  const isOnline = useOnline();
  // Failures are told from the snapshot.
  const run = (operate: () => Promise<void>) => void (isOnline && operate().catch(() => {}));

  // The order of the cases matters. Without a receipt on this device, recover is the sole choice,
  // whatever the stage says; once something is pending, the stage decides.
  function actions() {
    if (missingReceipt && !pending) {
      return (
        <Button
          variant="filled"
          disabled={busy}
          onClick={() => run(() => service.recover(accountId, jobId))}
        >
          Recupera il controllo della richiesta
        </Button>
      );
    }
    // If finish rejects, onFinished is skipped and the screen stays, so the same button can be
    // pressed again.
    if (hasEnded) {
      return (
        <Button
          variant="filled"
          disabled={busy}
          onClick={() => run(() => service.finish(accountId).then(() => void onFinished()))}
        >
          {stage === 'complete' ? 'Torna all’accesso' : 'Torna all’app'}
        </Button>
      );
    }
    // At quiesced without an error all three buttons show; at frozen only the first two. At
    // quiesced after a 401 just the cancelling one is left, next to the notice that offers a new
    // sign-in.
    return (
      <>
        {/* Refused as it was, until somebody signs in anew. */}
        {error?.status !== 401 && (
          <>
            <Button data-retry disabled={busy} onClick={() => run(() => service.status(accountId))}>
              Verifica stato
            </Button>
            <Button
              variant="filled"
              tone="red"
              disabled={busy}
              onClick={() => run(() => service.resume(accountId))}
            >
              Continua cancellazione
            </Button>
          </>
        )}
        {stoppable.has(stage) && (
          <Button
            variant="outline"
            disabled={busy}
            onClick={() => run(() => service.cancel(accountId))}
          >
            Annulla prima della rimozione
          </Button>
        )}
      </>
    );
  }

  // A null stage gives the title about resuming. The ?? catches both that null and a stage without
  // an explanation, so the text is never empty.
  return (
    <ProcedureScreen
      label="Cancellazione account"
      title={stage ? erasurePhaseLabels[stage] : 'Riprendi la cancellazione dell’account'}
      text={(stage && explanations[stage]) ?? underway}
    >
      {stage === 'complete' && (
        <p className="text-xs text-pretty text-muted">
          Le copie temporanee di consegna possono aggiornarsi entro circa un minuto; le copie già
          scaricate dai destinatari restano sui loro dispositivi.
        </p>
      )}
      <div className="flex flex-col gap-2">{actions()}</div>
      {busy && <output className="text-center text-muted">Operazione in corso…</output>}
      {isOnline ? (
        <AccountErasureFailureNotice failure={error} onLogin={onLogin} />
      ) : (
        <ErrorBox unasked>{offlineText}</ErrorBox>
      )}
    </ProcedureScreen>
  );
}

interface ProcedureScreenProps {
  label: string;
  title: string;
  text: string;
  children: ReactNode;
}

/**
 * Holds no logic: the children stand under the text in the order they are given.
 */
function ProcedureScreen({ label, title, text, children }: ProcedureScreenProps) {
  return (
    <main
      aria-label={label}
      data-application-startup-terminal=""
      className="grid min-h-dvh place-items-center bg-page px-4 py-8"
    >
      <Card className="flex w-full max-w-sm flex-col gap-4">
        <BrandMark className="size-10" />
        <h1 className="text-xl font-bold text-balance">{title}</h1>
        <p className="text-pretty">{text}</p>
        {children}
      </Card>
    </main>
  );
}

interface ResetProps {
  /** Reads the account again: the reset may have ended. */
  onCheck(): unknown;
  /**
   * The one way out that is offered, since the other functions stay suspended until the reset
   * ends.
   */
  onLogout(): unknown;
}

/** The erasure that an administrator has begun is not the person's to cancel or to go on with. */
export function AccountResetProcedure({ onCheck, onLogout }: ResetProps) {
  // Neither button looks at the connection or catches a failure: void drops the promise, so a
  // rejection has to be dealt with in the callback itself.
  return (
    <ProcedureScreen
      label="Reset account"
      title="Un amministratore sta azzerando il tuo account"
      text="Il profilo e i tuoi dati personali vengono rimossi, l’accesso resta. Fino alla fine le altre funzioni dell’app sono sospese; poi potrai creare un nuovo profilo."
    >
      <div className="flex flex-col gap-2">
        <Button data-retry variant="filled" onClick={() => void onCheck()}>
          Verifica stato
        </Button>
        <Button onClick={() => void onLogout()}>Esci</Button>
      </div>
    </ProcedureScreen>
  );
}
